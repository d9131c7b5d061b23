// What hovers over the drawings while a command waits: the rubber band and the mark of the last input point. Views
// paint it from these lists over the picture that they keep, so nothing has to be erased.
#include <deque>

#include "main/server/internal.h"
#include "main/system/system.h"
#include "platform/canvas.h"

namespace {

// Element records with copies of their texts.
class RubberSet {
 public:
  void Add(PX_ELEMENT element) {
    if (element.characters != nullptr) element.characters = texts_.emplace_back(element.characters).c_str();
    records_.push_back(element);
  }
  std::span<const PX_ELEMENT> Records() const { return records_; }

 private:
  std::vector<PX_ELEMENT> records_;
  std::deque<std::string> texts_;  // stay where they are while it grows and moves
};

RubberSet pending;  // what the command has appended for the next showing
RubberSet shown;

struct Place {         // the drawing and the space that something belongs to; its other windows show it as well
  int documentId = 0;  // 0 is no drawing
  int spaceMode = 0;
  bool operator==(const Place&) const = default;
};
Place shownPlace;
Place inputPlace;
DPOINT inputPoint;

PX_NODE* candidate = nullptr;  // for a pick that asks
PX_DB* candidateDb = nullptr;

Place PlaceOf(const CCadwinView* view) {
  const PDBINFO* const info = CadWndInfo(view);
  return info == nullptr ? Place{} : Place{info->documentId, info->spaceMode};
}

}  // namespace

int CreateRubberDbs() { return UpdateTempDraw(nullptr, 2); }

int DeleteRubberDbs() { return UpdateTempDraw(nullptr, 2); }

bool AppendRubberElement(const PX_ELEMENT& element) {
  pending.Add(element);
  return true;
}

int UpdateTempDraw(CCadwinView* view, int mode) {
  constexpr int kShow = 0;
  constexpr int kForget = 2;
  const Place before = shownPlace;
  if (mode == kForget) {
    pending = {};
    ForgetDragged();
  }
  if (mode != kShow) HideDragged();
  shown = mode == kShow ? std::exchange(pending, {}) : RubberSet{};
  shownPlace = mode == kShow ? PlaceOf(view) : Place{};
  ForEachWindow([&](CCadwinView* other, const PDBINFO& info) {
    if (info.documentId == before.documentId || info.documentId == shownPlace.documentId) UpdateOverlay(other);
  });
  return 1;
}

namespace {

PX_DRAWPARAM PassOver(const CCadwinView* view, PX_DRAW_WHAT what, int colour) {
  PX_DRAWPARAM param = DrawParamOf(view);
  param.what = what;
  param.drawHidden = 1;
  param.colourMode = colour < 0 ? 0 : 1;
  param.overrideColour = colour;
  param.paper.on = param.margin.on = 0;
  return param;
}

void PaintRubberBand(const CCadwinView* view, PX_DB* db, platform::Canvas& canvas) {
  const std::span<const PX_ELEMENT> records =
      PlaceOf(view) == shownPlace ? shown.Records() : std::span<const PX_ELEMENT>();
  const int colour = GetCadSystem().setup.iRubberCol;
  PX_DRAWPARAM param = PassOver(view, PX_DRAW_RECORDS, colour);
  param.records = records.data();
  param.count = static_cast<std::int32_t>(records.size());
  param.sketch = 1;
  if (const auto point = ShownInputPoint(view)) param.markers[0] = {1, *point, colour};
  if (param.count != 0 || param.markers[0].on != 0) PXioDraw(db, &param, &canvas);
}

// Wider than anything beside it: what is asked about may have the colour of highlights itself.
void PaintCandidate(const CCadwinView* view, PX_DB* db, platform::Canvas& canvas) {
  constexpr double kWide = 5;  // pixels
  PX_DRAWPARAM param = PassOver(view, PX_DRAW_ELEMENT, GetCadSystem().setup.iHighlightColor);
  const std::vector<double> widths(kLayers, (kWide + 0.5) * param.drawingScale / param.zoom);
  param.widthMode = 0;
  param.layerWidths = widths.data();
  param.element = candidate;
  PXioDraw(db, &param, &canvas);
}

}  // namespace

void PaintTempDisplay(CCadwinView* view, platform::Canvas& canvas) {
  if (PlaceOf(view) == Place{}) return;
  PX_DB* const db = CadWndInfo(view)->Db();
  CoverBlinkingElements(view, canvas);
  if (PX_DB* const elements = TemporaryElementsOver(view)) {
    const PX_DRAWPARAM param = PassOver(view, PX_DRAW_ALL, -1);
    PXioDraw(elements, &param, &canvas);
  }
  PaintDragged(view, canvas);
  PaintRubberBand(view, db, canvas);
  if (candidate != nullptr && db == candidateDb) PaintCandidate(view, db, canvas);
  PaintSnapTip(view, canvas);
}

void ShowCandidate(PX_NODE* element) {
  candidate = element;
  candidateDb = GetCurrentCadDb();
  ForEachWindowOn(candidateDb, UpdateOverlay);
}

void EraseRubberBand() {
  if ((EventState().acceptMask & PEV_CALLBACK) != 0) UpdateTempDraw(GetCurrentCadWnd(), 1);
}

std::optional<DPOINT> LastInputPoint() { return inputPlace == Place{} ? std::nullopt : std::optional(inputPoint); }

std::optional<DPOINT> ShownInputPoint(const CCadwinView* view) {
  if (GetCadSystem().setup.bLastPosViewFg == 0 || inputPlace == Place{} || inputPlace != PlaceOf(view)) return {};
  return inputPoint;
}

void ShowInputPoint(DPOINT point) {
  inputPoint = point;
  inputPlace = PlaceOf(GetCurrentCadWnd());
  ForEachWindowOn(GetCurrentCadDb(), UpdateOverlay);
}
