// Highlights that blink: every other moment they are covered with the drawing's background.
#include <QTimer>

#include "main/server/internal.h"
#include "main/system/system.h"
#include "platform/canvas.h"

namespace {

constexpr int kBlinks = 257;  // added to a colour; twice as much is a highlight in no colour of its own

bool isCovered = false;

bool IsBlinking(int colour) { return colour > kBlinks && colour != 2 * kBlinks; }

std::vector<PX_NODE*> BlinkingElements(const PX_DB* db) {
  std::vector<PX_NODE*> nodes;
  if (db->highlighted == 0) return nodes;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, nullptr, db); node != nullptr;
       node = PXioReadElement(node, 1, nullptr, db)) {
    std::uint32_t flags = 0;
    std::int32_t colour = 0;
    PXioGetDisplayState(node, &flags, &colour);
    if ((flags & 1) != 0 && IsBlinking(colour)) nodes.push_back(node);
  }
  return nodes;
}

void Step(QTimer& timer) {
  isCovered = !isCovered;
  bool goesOn = false;
  ForEachWindow([&](CCadwinView* view, const PDBINFO& info) {
    if (BlinkingElements(info.Db()).empty()) return;
    goesOn = true;
    UpdateOverlay(view);
  });
  if (goesOn) return;
  isCovered = false;  // highlights that rest are drawn without a look at each element
  timer.stop();
}

}  // namespace

void BlinkFor(int colour) {
  static QTimer timer;
  static const auto connection = QObject::connect(&timer, &QTimer::timeout, [] { Step(timer); });
  if (IsBlinking(colour) && !timer.isActive()) timer.start(static_cast<int>(GetCadSystem().config.TIMESTEP));
}

void CoverBlinkingElements(const CCadwinView* view, platform::Canvas& canvas) {
  if (!isCovered) return;
  PX_DB* const db = CadWndInfo(view)->Db();
  const std::vector<PX_NODE*> nodes = BlinkingElements(db);
  if (nodes.empty()) return;
  PX_DRAWPARAM param = DrawParamOf(view);
  const auto styles = std::make_unique<PX_STYLES>(db->info->styles);
  const auto background = static_cast<std::int32_t>(param.background);
  styles->colours[0] = {{}, background >> 16 & 0xFF, background >> 8 & 0xFF, background & 0xFF};
  param.styles = styles.get();
  param.colourMode = 1;
  param.what = PX_DRAW_HANDLES;
  param.handles = nodes.data();
  param.count = static_cast<std::int32_t>(nodes.size());
  param.paper.on = param.margin.on = 0;
  PXioDraw(db, &param, &canvas);
}
