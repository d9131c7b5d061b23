#include "lib/cadapi/transport.h"

#include <numbers>

ElementRules elementRules;

namespace {

bool skipGroupCheck = false;  // for the next change

bool HasMarkSizes(const PX_ELEMENT& element) {
  return element.type >= PX_TYPE_LINE && element.type <= PX_TYPE_ELLIPTIC_ARC && element.type != PX_TYPE_TEXT;
}

}  // namespace

void SetMarkSizes(PX_ELEMENT& element) {
  if (!elementRules.keepMarkSizes && HasMarkSizes(element)) element.startMarkSize = element.endMarkSize = 1;
}

void SetPageAndSpace(PX_ELEMENT& element) {
  const bool paper = KoGetSpace() == 1;
  if (elementRules.automaticPage) element.page = KoGetCurrentPage();
  if (elementRules.automaticSpace) element.paperSpace = paper;
  if (paper) element.page = 0;
}

void SetText(PX_ELEMENT& element, DPOINT position, const char* text, double angle, double pitch, double height,
             double widthRatio, int flags, int alignment) {
  element.text.position = position;
  element.text.angle = angle;
  element.text.pitch = pitch;
  element.text.height = height;
  element.text.widthRatio = widthRatio;
  element.text.alignment = static_cast<std::uint8_t>(alignment);
  element.text.style = (flags & 1) != 0 ? PX_TEXT_VERTICAL : 0;
  if (Send(KOMSG_QUERY_PANEL_MODE) == 0) element.text.style |= PX_TEXT_HALF_WIDTH;
  element.characters = text;
}

// ---- appending with the current attributes ----

namespace {

PX_ELEMENT NewElement(PX_TYPE type) {
  KO_SYS_ATR attributes{};
  Send(KOMSG_GET_CUR_ATR, 0, &attributes);
  PX_ELEMENT element{};
  element.type = type;
  element.layer = attributes.layer;
  element.colour = static_cast<std::uint16_t>(attributes.colour);
  if (type == PX_TYPE_TEXT) {
    platform::CopyText(element.text.font, platform::FieldText(attributes.text.font));
    return element;
  }
  element.lineType = static_cast<std::uint8_t>(attributes.lineType);
  element.lineWidth = static_cast<std::uint8_t>(attributes.lineWidth);
  element.startMark = static_cast<std::uint8_t>(attributes.startMark);
  element.endMark = static_cast<std::uint8_t>(attributes.endMark);
  if (!elementRules.keepMarkSizes && (type == PX_TYPE_LINE || type == PX_TYPE_ARC)) {
    element.startMarkSize = element.endMarkSize = 1;
  }
  return element;
}

PX_NODE* AppendNew(PX_ELEMENT element) {
  SetPageAndSpace(element);
  KoCalcElmInputScaleInp2Db(&element);
  return Send<PX_NODE*>(KOMSG_APD_ELEMENT_REC, 0, &element);
}

}  // namespace

PX_NODE* KoAPD_POINT(DPOINT position) {
  PX_ELEMENT element = NewElement(PX_TYPE_POINT);
  element.point.position = position;
  return AppendNew(element);
}

PX_NODE* KoAPD_LINE(DPOINT start, DPOINT end) {
  PX_ELEMENT element = NewElement(PX_TYPE_LINE);
  element.line = {start, end};
  return AppendNew(element);
}

PX_NODE* KoAPD_CIRC(DPOINT centre, double radius) {
  PX_ELEMENT element = NewElement(PX_TYPE_CIRCLE);
  if (!(radius > 0)) return nullptr;
  element.circle = {centre, radius};
  return AppendNew(element);
}

PX_NODE* KoAPD_ARC(DPOINT centre, double startAngle, double endAngle, double radius) {
  PX_ELEMENT element = NewElement(PX_TYPE_ARC);
  element.arc = {centre, radius, startAngle, endAngle};
  return AppendNew(element);
}

PX_NODE* KoAPD_CHAR(DPOINT position, const char* text, int, double angle, double pitch, double height,
                    double widthRatio, int flags, int alignment) {
  PX_ELEMENT element = NewElement(PX_TYPE_TEXT);
  SetText(element, position, text, angle, pitch, height, widthRatio, flags, alignment);
  return AppendNew(element);
}

PX_NODE* KoAPD_DIMCHAR(DPOINT position, const char* text, int, double angle, double pitch, double height,
                       double widthRatio, int flags, int alignment, int colour, const char* font) {
  PX_ELEMENT element = NewElement(PX_TYPE_TEXT);
  SetText(element, position, text, angle, pitch, height, widthRatio, flags, alignment);
  element.text.colour = static_cast<std::uint16_t>(colour);
  platform::CopyText(element.text.font, font);
  return AppendNew(element);
}

// ---- records ----

PX_NODE* KoAPD_ELEMENT(const PX_ELEMENT* element) {
  PX_ELEMENT copy = *element;
  KoCalcElmInputScaleInp2Db(&copy);
  SetMarkSizes(copy);
  const bool paper = KoGetSpace() == 1;
  if (elementRules.automaticPage) copy.page = paper ? 0 : KoGetCurrentPage();
  if (elementRules.automaticSpace) copy.paperSpace = paper;
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .record = &copy};
  return Send<PX_NODE*>(KOMSG_APD_ELEMENT, 0, &request);
}

PX_NODE* KoGET_ELEMENT(PX_NODE* element, int mode, PX_ELEMENT* record) {
  return KoGET_ELEMENTEXT(ActiveView(), element, mode, record);
}

namespace {

double Turned(double angle) {  // into [0, 2π)
  const double turned = std::atan2(std::sin(angle), std::cos(angle));
  return turned < 0 ? turned + 2 * std::numbers::pi : turned;
}

// Commands always see an arc that runs from its start angle to its end angle.
template <class Arc>
void Straighten(Arc& arc) {
  const double start = Turned(arc.startAngle);
  const double end = Turned(arc.endAngle);
  arc.startAngle = arc.reversed == 1 ? end : start;
  arc.endAngle = arc.reversed == 1 ? start : end;
  if (arc.reversed == 1) arc.reversed = 0;
}

}  // namespace

PX_NODE* KoGET_ELEMENTEXT(platform::WindowId view, PX_NODE* element, int mode, PX_ELEMENT* record) {
  PX_ELEMENT read{};
  KO_ELEMENT_REQUEST request{.view = view, .element = element, .mode = mode, .record = &read};
  const auto found = Send<PX_NODE*>(KOMSG_GET_ELEMENT, 0, &request);
  KoCalcElmInputScaleDb2Inp(&read);
  if (read.type == PX_TYPE_ARC) Straighten(read.arc);
  if (read.type == PX_TYPE_ELLIPTIC_ARC) Straighten(read.ellipse);
  *record = read;
  return found;
}

PX_NODE* KoGET_MEMOELEMENT(PX_NODE* element, int mode, PX_ELEMENT* record) {
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = element, .mode = mode, .record = record};
  return Send<PX_NODE*>(KOMSG_GET_MEMOELEMENT, 0, &request);
}

int KoCHG_ELEMENT(PX_NODE* element, int word, const PX_ELEMENT* record) {
  const bool checked = !std::exchange(skipGroupCheck, false);
  return checked && KoGET_GHEADINDEX(element) != nullptr ? 0 : VtCHG_ELEMENT_EXT(element, word, record);
}

int VtCHG_ELEMENT_EXT(PX_NODE* element, int word, const PX_ELEMENT* record) {
  if (element == nullptr) return 0;
  PX_ELEMENT copy = *record;
  KoCalcElmInputScaleInp2Db(&copy);
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = element, .word = word, .record = &copy};
  return Send(KOMSG_CHG_ELEMENT, 0, &request);
}

int KoCHG_GCHKOFF() {
  skipGroupCheck = true;
  return 1;
}

PX_NODE* KoINS_ELEMENT(PX_NODE* place, const PX_ELEMENT* element) {
  PX_ELEMENT copy = *element;
  KoCalcElmInputScaleInp2Db(&copy);
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = place, .record = &copy};
  return Send<PX_NODE*>(KOMSG_INS_ELEMENT, 0, &request);
}

PX_NODE* KoINS_MEMBER(PX_NODE* group, PX_NODE* place, const PX_ELEMENT* element) {
  PX_ELEMENT copy = *element;
  KoCalcElmInputScaleInp2Db(&copy);
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = group, .member = place, .record = &copy};
  return Send<PX_NODE*>(KOMSG_INS_MEMBER, 0, &request);
}

int KoDEL_MEMBER(PX_NODE* element) {
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = element};
  return Send(KOMSG_DEL_MEMBER, 0, &request);
}

int KoDEL_ELEMENT(PX_NODE* element, int word) {
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = element, .word = word};
  return Send(KOMSG_DEL_ELEMENT, 0, &request);
}

int KoDEL_ALL() { return Send(KOMSG_DEL_ALL); }

int KoTermSclFg(int on) {
  elementRules.keepMarkSizes = on != 0;
  return 1;
}

// ---- extents ----

namespace {

int Extent(DRECT* rectangle, PX_NODE* element, PX_ELEMENT* record) {
  *rectangle = {};
  KO_ELEMENT_REQUEST request{.view = ActiveView(), .element = element, .record = record, .rectangle = rectangle};
  const int answer = Send(KOMSG_CALC_ELEMRECT, 0, &request);
  ConvertCorners(*rectangle, KoCalcPosInputScaleDb2Inp);
  return answer;
}

}  // namespace

int KoCalcElemRect(DRECT* rectangle, const PX_ELEMENT* element) {
  if (HasMembers(element->type) || element->type == PX_TYPE_SYMBOL) return KoCalcElemRectIdx(rectangle, element->node);
  PX_ELEMENT copy = *element;
  KoCalcElmInputScaleInp2Db(&copy);
  return Extent(rectangle, nullptr, &copy);
}

int KoCalcElemRectIdx(DRECT* rectangle, PX_NODE* element) {
  *rectangle = {};
  return element != nullptr ? Extent(rectangle, element, nullptr) : 0;
}

int KoCalcElemRect_ElmNoCheck(int on) { return on; }

// ---- from one element to another ----

int KoCPY_ALLATTR(PX_NODE* source, PX_NODE* target) {
  KO_PAGE_BLOCK block{.element = source, .target = target};
  return Send(KOMSG_PAGE, KOMSG_PAGE_COPY_ELMPARAM, &block);
}

int VtCopyElmParam(PX_NODE* source, PX_NODE* target) {
  KoCPY_ALLATTR(source, target);
  PX_ELEMENT from{};
  PX_ELEMENT to{};
  if (KoGET_ELEMENT(source, 0, &from) == nullptr || KoGET_ELEMENT(target, 0, &to) == nullptr) return 1;
  to.subType = from.subType;
  if (from.type == PX_TYPE_GROUP2) {
    to.type = from.type;
    std::memcpy(&to.line, &from.line, sizeof(std::uint16_t));  // a further word of such a group
  }
  VtCHG_ELEMENT_EXT(target, 0, &to);
  return 1;
}
