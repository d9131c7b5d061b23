// Taking over how an element looks: which one it is, and whether its layer comes along.
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/system/system.h"
#include "main/system/user_ini.h"
#include "main/window/window.h"
#include "platform/number_text.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

constexpr const char* kSection = "AttrSettings";

// What no drawing can hold: a list of it, empty for a sound element.
std::string Faults(const PX_ELEMENT& element) {
  std::string faults;
  const auto check = [&](const char* name, int value, int least, int most) {
    if (value < least || value > most) faults += platform::Format("%s:%d ", name, value);
  };
  check("レイヤ"_sj, element.layer, 0, kLayers - 1);
  check("色"_sj, element.colour, element.type == PX_TYPE_POINT ? 0 : 1, kColours - 1);
  if (element.type != PX_TYPE_TEXT) {  // whose record has other things there
    check("線種"_sj, element.lineType, 0, kLineTypes - 1);
    check("線幅"_sj, element.lineWidth, 0, kLineWidths - 1);
  }
  return std::string(platform::Trimmed(faults));
}

bool HasEnds(const PX_ELEMENT& element) {
  return element.type == PX_TYPE_LINE || element.type == PX_TYPE_ARC || element.type == PX_TYPE_ELLIPTIC_ARC;
}

std::string CaptionFor(const PX_ELEMENT& element) {
  constexpr const char* kNames[] = {"線分"_sj, "点"_sj, "円"_sj, "円弧"_sj, "文字"_sj, "楕円"_sj, "楕円弧"_sj};
  if (element.type < PX_TYPE_LINE || element.type > PX_TYPE_ELLIPTIC_ARC) return "属性取り込み"_sj;
  return std::string(kNames[element.type - PX_TYPE_LINE]) + "の属性を取り込みます"_sj;
}

// A line that looks as the element does.
void DrawSampleOf(const PX_ELEMENT& element, PX_DB& picture) {
  constexpr double kLength = 60;  // millimetres
  PX_ELEMENT line{};
  line.type = PX_TYPE_LINE;
  line.colour = element.colour;
  line.line = {{0, 0, 0}, {kLength, 0, 0}};
  if (element.type != PX_TYPE_TEXT && element.type != PX_TYPE_POINT) {
    line.lineType = element.lineType;
    line.lineWidth = element.lineWidth;
  }
  if (HasEnds(element)) {
    line.startMark = element.startMark;
    line.endMark = element.endMark;
  }
  PXioAppendElement(&line, &picture);
}

std::vector<Row> Facts(const PX_ELEMENT& element) {
  std::vector<Row> facts;
  const auto add = [&](const char* name, const std::string& value) {
    facts.push_back(Beside({Note(name), Note(value)}));
  };
  const auto addNumber = [&](const char* name, double value) {
    add(name, platform::FormatDoubleText(value, 15, true));
  };
  const PX_DB& drawing = *GetCurrentCadDb();
  const std::string layer = NameOfLayer(drawing, element.page, element.layer).name;
  const PX_DBHEAD* const page = PXioGetDbInfoPtr(element.page, &drawing);
  add("レイヤ"_sj, platform::Format("%d  %s", element.layer + 1, layer.c_str()));
  add("ページ"_sj, platform::Format("%dP %s  %s", element.page, element.paperSpace != 0 ? "ﾚｲｱｳﾄ"_sj : "ﾘｱﾙ"_sj,
                                    page != nullptr ? TitleOf(*page).c_str() : ""));
  addNumber("色定義"_sj, element.colour);
  if (element.type == PX_TYPE_TEXT) {
    addNumber("文字高さ"_sj, element.text.height);
    addNumber("文字縦横比"_sj, element.text.widthRatio);
    addNumber("文字間隔"_sj, element.text.pitch);
    add("フォント名"_sj, std::string(platform::FieldText(element.text.font)));
  } else if (element.type != PX_TYPE_POINT) {
    addNumber("線種定義"_sj, element.lineType);
    const double width = drawing.info->styles.widths[element.lineWidth];
    add("線幅定義"_sj, platform::Format("%d  %.2f mm", element.lineWidth, width));
  }
  if (HasEnds(element)) add("線 両 端"_sj, platform::Format("%d - %d", element.startMark, element.endMark));
  return facts;
}

}  // namespace

bool MayTakeAttributes(const PX_ELEMENT& element, bool& withLayer) {
  if (const std::string faults = Faults(element); !faults.empty()) {
    platform::Ask(GetMainFrameWnd(), "属性値("_sj + faults + ")が異常で取り込めません。"_sj, "エラー"_sj,
                  platform::Icon::Error);
    return false;
  }
  UserIni settings("LocalSettings.ini", kBaseData);
  if (settings.GetInt(kSection, "ViewDialog", 0) == 0) {
    withLayer = settings.GetInt(kSection, "SetLayer", 0) != 0;
    return true;
  }
  int takesLayer = settings.GetInt(kSection, "DlgChkLay", 1) != 0 ? 1 : 0;
  Dialog window(CaptionFor(element), {Box(nullptr, Facts(element)),
                                      Preview(0, {240, 36}, [&](PX_DB& picture) { DrawSampleOf(element, picture); }),
                                      Check(1808, "レイヤ定義"_sj, takesLayer), OkCancel()});
  if (window.Run() != 1) return false;
  settings.Set(kSection, "DlgChkLay", std::to_string(takesLayer));
  withLayer = takesLayer != 0;
  PostCommand(3311);  // the layers, once the attributes are taken
  return true;
}
