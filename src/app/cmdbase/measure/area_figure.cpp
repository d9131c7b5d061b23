#include "app/cmdbase/measure/area_figure.h"

#include <cctype>

#include "lib/curves/curves.h"
#include "lib/shared/fonts.h"
#include "platform/number_text.h"

namespace {

// "約26.00" becomes "約104.00". A text without the area stays.
std::string WithNewArea(const std::string& text, double before, double now) {
  constexpr int kMostDecimals = 5;
  const auto isOfNumber = [&](std::size_t at) {
    return at < text.size() && (std::isdigit(static_cast<unsigned char>(text[at])) != 0 || text[at] == '.');
  };
  for (int decimals = 0; decimals <= kMostDecimals; ++decimals) {
    const std::string number = platform::FormatMeasured(before, decimals, false);
    const std::size_t at = text.find(number);
    if (at == std::string::npos || isOfNumber(at - 1) || isOfNumber(at + number.size())) continue;
    return std::string(text).replace(at, number.size(), platform::FormatMeasured(now, decimals, false));
  }
  return text;
}

double WidthOf(const ElementTree& text) {
  PX_ELEMENT record = text.Record();
  return AskAboutFonts(PX_DIC_TEXT_EXTENT, {.text = &record}).a;
}

}  // namespace

void TellNewArea(PX_NODE* element, double growth, Change& change) {
  ElementTree figure = ReadTree(element);
  if (figure.tag != kAreaFigure || !figure.data) return;
  AreaData data = std::bit_cast<AreaData>(*figure.data);
  const auto number = std::ranges::find_if(figure.members, [](const ElementTree& each) { return !each.text.empty(); });
  if (data.unit < 1 || data.unit > std::ssize(kAreaUnits) || number == figure.members.end()) return;

  const double length = kAreaUnits[data.unit - 1].length;
  const double before = data.area / length / length;
  data.area *= growth * growth;
  figure.data = DataOf(data);
  const double oldWidth = WidthOf(*number);
  number->text = WithNewArea(number->text, before, before * growth * growth);

  // Its unit stays right behind it, and at the end of a line from the right all of it.
  const double wider = WidthOf(*number) - oldWidth;
  const bool endsThere = number != figure.members.begin() &&
                         geometry::Distance(number->element.text.position, number[-1].element.line.end) > oldWidth / 2;
  const double angle = number->element.text.angle;
  const auto shift = [&](ElementTree& text, double by) {
    text.element.text.position.x += by * std::cos(angle);
    text.element.text.position.y += by * std::sin(angle);
  };
  if (endsThere) {
    shift(*number, -wider);
  } else {
    std::for_each(number + 1, figure.members.end(), [&](ElementTree& text) { shift(text, wider); });
  }
  change.Put(element, figure);
}
