// The input scale: a detail is drawn at a scale of its own inside a drawing. While its window is open, commands give
// and get the coordinates of that drawing as if it had the scale of the detail.
#include "lib/records/element_fields.h"
#include "lib/widgets/widgets.h"
#include "main/server/internal.h"
#include "main/system/expression.h"
#include "main/system/system.h"
#include "platform/number_text.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

constexpr double kLeastScale = 1e-21;

struct InputScale {
  double value = 1;
  std::weak_ptr<PX_DB> drawing;  // that it is for
  std::unique_ptr<Dialog> window;
  QPoint place;  // of the window
  bool isOpen = false;
  bool isEnabled = true;  // commands may do without it,
  bool isLocked = false;  // and let it sleep: it can't be opened, and nothing is converted
};

InputScale& TheScale() {
  static auto* const scale = new InputScale;  // its window must not outlive the desktop's connection
  return *scale;
}

double ScaleOf(const PX_DB& drawing) { return drawing.info->scale; }

// The scales to choose from, with the drawing's own among them.
std::vector<std::string> ScalesWith(double own) {
  std::vector<std::string> scales;
  const std::string ownText = platform::FormatScaleText(own);
  bool isListed = false;
  for (const std::string& scale : GetCadSystem().config.SCALE) {
    const double value = CExprCalc().Evaluate(scale);
    if (scale.empty()) break;
    if (value < own && !std::exchange(isListed, true)) scales.push_back(ownText);
    if (std::abs(value - own) >= kLeastScale) scales.push_back(scale);
  }
  if (!isListed) scales.push_back(ownText);
  return scales;
}

void Open() {
  InputScale& scale = TheScale();
  const auto inLanguage = [](const char* japanese, const char* english) {
    return GetCadSystem().config.LANGUAGE != 0 ? english : japanese;
  };
  if (scale.isLocked) {
    platform::Ask(GetMainFrameWnd(),
                  inLanguage("現在のコマンドではこの機能は利用できません"_sj,
                             "This function cannot be used by a present command."),
                  inLanguage("警告"_sj, "Warning"));
    return;
  }
  const PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  if (info == nullptr || info->Db() == nullptr) return;
  scale.drawing = info->database;
  scale.value = ScaleOf(*info->Db());
  const auto ownScale = [drawing = scale.drawing] {
    const std::shared_ptr<PX_DB> now = drawing.lock();
    return now == nullptr ? std::string() : platform::FormatScaleText(ScaleOf(*now));
  };
  scale.window = std::make_unique<Dialog>(
      inLanguage("作画スケール設定"_sj, "Drawing Scale"),
      std::vector<Row>{Beside({Note(inLanguage("図面ｽｹｰﾙ設定"_sj, "DrawScale")), Note(ownScale)}),
                       Enabled([] { return !IsPluginCmdRunning(); },
                               Combo(1001, inLanguage("作画ｽｹｰﾙ設定"_sj, "InpScale"), scale.value,
                                     ScalesWith(scale.value), {.least = kLeastScale}))});
  scale.window->On(2, CloseInputScale);
  scale.isOpen = true;
  scale.window->OpenAt(scale.place);
}

bool IsFor(const CCadwinView* view) {
  const PDBINFO* const info = CadWndInfo(view);
  return IsInputScaleActive() && info != nullptr && info->Db() != nullptr &&
         info->database == TheScale().drawing.lock();
}

// From drawing units to those that commands see; 1 for a drawing that it is not for.
double Factor(const CCadwinView* view) {
  const InputScale& scale = TheScale();
  return IsFor(view) && !scale.isLocked ? ScaleOf(*CadWndInfo(view)->Db()) / scale.value : 1;
}

// All that is measured on the drawing. Sizes in millimetres of paper stay.
void Scale(PX_ELEMENT& element, double factor) {
  if (factor == 1 || std::abs(factor) < kLeastScale) return;
  const auto point = [=](DPOINT p) { return DPOINT{p.x * factor, p.y * factor, p.z}; };
  const auto length = [=](double value) { return value * factor; };
  if (element.type == PX_TYPE_FIGURE_GROUP) {
    PX_FIGURE_GROUP& group = element.figureGroup;
    group.baseX *= factor;
    group.baseY *= factor;
    group.extent = {group.extent.left * factor, group.extent.top * factor, group.extent.right * factor,
                    group.extent.bottom * factor};
  } else if (const ElementFields* const fields = FieldsOf(element.type)) {
    ChangeFields<DPOINT>(element, fields->points, point);
    if (element.type != PX_TYPE_RASTER) ChangeFields<double>(element, fields->lengths, length);
    if (element.type == PX_TYPE_VIEWPORT) element.viewport.reference = point(element.viewport.reference);
  }
}

template <bool toInput>
std::intptr_t ScaleElement(std::intptr_t lParam) {
  const double factor = Factor(GetCurrentCadWnd());
  Scale(BlockAt<PX_ELEMENT>(lParam), toInput ? factor : 1 / factor);
  return 1;
}

template <bool toInput>
std::intptr_t ScaleElementOf(std::intptr_t lParam) {
  const auto& [view, element] = BlockAt<const KO_SCALE_BLOCK>(lParam);
  const double factor = Factor(CadWndOfId(view));
  Scale(*element, toInput ? factor : 1 / factor);
  return 1;
}

std::intptr_t Answer(std::intptr_t operation, std::intptr_t lParam) {
  InputScale& scale = TheScale();
  const CCadwinView* const view = GetCurrentCadWnd();
  switch (operation) {
    case KO_SCALE_ON:
      if (!IsInputScaleActive()) Open();
      return 1;
    case KO_SCALE_OFF:
      if (IsInputScaleActive()) CloseInputScale();
      return 1;
    case KO_SCALE_IS_ON: return IsInputScaleActive();
    case KO_SCALE_DB_TO_INPUT: BlockAt<double>(lParam) = Factor(view); return 1;
    case KO_SCALE_INPUT_TO_DB: BlockAt<double>(lParam) = 1 / Factor(view); return 1;
    case KO_SCALE_ELEMENT_TO_INPUT: return ScaleElement<true>(lParam);
    case KO_SCALE_ELEMENT_TO_DB: return ScaleElement<false>(lParam);
    case KO_SCALE_POINT_TO_INPUT: BlockAt<DPOINT>(lParam) = ToInputScale(view, BlockAt<DPOINT>(lParam)); return 1;
    case KO_SCALE_POINT_TO_DB: BlockAt<DPOINT>(lParam) = FromInputScale(view, BlockAt<DPOINT>(lParam)); return 1;
    case KO_SCALE_SUSPEND:
    case KO_SCALE_RESUME: scale.isLocked = operation == KO_SCALE_SUSPEND; return 1;
    case KO_SCALE_ELEMENT_TO_DB_OF: return ScaleElementOf<false>(lParam);
    case KO_SCALE_ELEMENT_TO_INPUT_OF: return ScaleElementOf<true>(lParam);
    case KO_SCALE_ENABLE: scale.isEnabled = lParam != 0; return 0;
  }
  return 0;
}

constexpr Handler kHandlers[] = {{KOMSG_INPUT_SCALE, Answer}};

}  // namespace

HandlerTable InputScaleHandlers() { return kHandlers; }

bool IsInputScaleActive() { return TheScale().isEnabled && TheScale().isOpen; }

void ToggleInputScale() {
  const bool isShown = IsFor(GetCurrentCadWnd());  // and not hidden with another drawing
  CloseInputScale();
  if (!isShown) Open();
}

void CloseInputScale() {
  InputScale& scale = TheScale();
  scale.value = 1;
  if (std::exchange(scale.isOpen, false)) scale.window->End(0);
}

void SyncInputScale() {
  InputScale& scale = TheScale();
  if (!scale.isOpen) return;
  if (scale.drawing.expired()) return CloseInputScale();
  const PDBINFO* const info = CadWndInfo(GetCurrentCadWnd());
  scale.window->window()->setVisible(info != nullptr && info->database == scale.drawing.lock());
  scale.window->Refresh();
}

void UnlockInputScale() {
  TheScale().isLocked = false;
  SyncInputScale();
}

bool WorkInputScale(int id, std::string_view value) { return TheScale().isOpen && TheScale().window->Work(id, value); }

DPOINT ToInputScale(const CCadwinView* view, DPOINT point) {
  const double factor = Factor(view);
  return {point.x * factor, point.y * factor, point.z};
}

DPOINT FromInputScale(const CCadwinView* view, DPOINT point) {
  const double factor = Factor(view);
  return {point.x / factor, point.y / factor, point.z};
}
