#include "lib/parts/shape_master.h"

#include <algorithm>
#include <cstdlib>
#include <numbers>

#include "platform/text.h"

namespace {

// ---- expressions ----

class Expression {
 public:
  Expression(std::string_view text, const ShapeParameters& parameters) : rest_(text), parameters_(parameters) {}

  double Sum() {
    double value = Product();
    for (;;) {
      if (Takes('+')) {
        value += Product();
      } else if (Takes('-')) {
        value -= Product();
      } else {
        return value;
      }
    }
  }
  bool KnewAll() const { return knewAll_; }

 private:
  double Product() {
    double value = Factor();
    for (;;) {
      if (Takes('*')) {
        value *= Factor();
      } else if (Takes('/')) {
        const double divisor = Factor();
        if (divisor != 0) value /= divisor;
      } else {
        return value;
      }
    }
  }

  double Factor() {
    if (Takes('-')) return -Operand();
    if (Takes('~')) return std::sqrt(std::fmax(Operand(), 0));
    if (Takes('^')) return std::pow(Operand(), 2);
    return Operand();
  }

  double Operand() {
    constexpr int kMostNested = 100;
    if (nested_ == kMostNested || !Takes('(')) return Number();
    ++nested_;
    const double value = Sum();
    --nested_;
    Takes(')');
    return value;
  }

  double Number() {
    if (!rest_.empty() && std::isalpha(static_cast<unsigned char>(rest_[0])) != 0) {
      const auto parameter = parameters_.find(rest_[0]);
      rest_.remove_prefix(1);
      knewAll_ &= parameter != parameters_.end();
      return knewAll_ ? parameter->second : 0;
    }
    const std::string text(rest_.substr(0, rest_.find_first_not_of("0123456789.")));
    rest_.remove_prefix(text.size());
    return std::atof(text.c_str());
  }

  bool Takes(char sign) {
    rest_.remove_prefix(std::min(rest_.find_first_not_of(' '), rest_.size()));
    if (!rest_.starts_with(sign)) return false;
    rest_.remove_prefix(1);
    return true;
  }

  std::string_view rest_;
  const ShapeParameters& parameters_;
  int nested_ = 0;
  bool knewAll_ = true;
};

// ---- drawing rows ----

struct Kind {
  std::string_view tag;
  PX_TYPE type;
};
constexpr Kind kKinds[] = {
    {"LINE", PX_TYPE_LINE},   {"CIRC", PX_TYPE_CIRCLE},     {"ARC", PX_TYPE_ARC},
    {"POINT", PX_TYPE_POINT}, {"ELLIPSE", PX_TYPE_ELLIPSE}, {"CHAR", PX_TYPE_TEXT},
};

void SetGeometry(PX_ELEMENT& element, const double (&v)[10]) {
  const DPOINT first{v[0], v[1], 0};
  const auto radians = [](double degrees) { return degrees / 180 * std::numbers::pi; };
  switch (element.type) {
    case PX_TYPE_LINE: element.line = {first, {v[2], v[3], 0}}; break;
    case PX_TYPE_CIRCLE: element.circle = {first, v[2], {}}; break;
    case PX_TYPE_ARC:
      element.arc = {.centre = first, .radius = v[2], .startAngle = radians(v[3]), .endAngle = radians(v[4])};
      break;
    case PX_TYPE_POINT: element.point.position = first; break;
    case PX_TYPE_ELLIPSE:
      element.ellipse.centre = first;
      element.ellipse.majorEnd = {v[3], v[4], 0};
      element.ellipse.ratio = v[2];
      break;
    default:
      element.text = {.alignment = 1,
                      .height = v[2],
                      .widthRatio = v[2] != 0 ? v[3] / v[2] : 1,
                      .pitch = v[4],
                      .style = PX_TEXT_HALF_WIDTH,
                      .position = first};
      platform::CopyText(element.text.font, sizeof element.text.font, "VectorFont");
  }
}

}  // namespace

std::optional<double> EvaluateShapeExpression(std::string_view text, const ShapeParameters& parameters) {
  Expression expression(text, parameters);
  const double value = expression.Sum();
  return expression.KnewAll() ? std::optional(value) : std::nullopt;
}

ShapeMaster::ShapeMaster(std::string_view text) {
  for (std::string_view rest = text; !rest.empty();) {
    std::string_view line = rest.substr(0, rest.find_first_of("\r\n\x1A"));
    rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    if (line.empty() || line[0] == ',') continue;
    Row& row = rows_.emplace_back();
    while (true) {
      const std::size_t comma = line.find(',');
      if (comma == 0 || line.empty()) break;  // what stands behind an empty field does not count
      row.emplace_back(line.substr(0, comma));
      if (row.back().starts_with('"')) row.back().resize(std::min(row.back().size(), row.back().find('"', 1)));
      if (comma == std::string_view::npos) break;
      line.remove_prefix(comma + 1);
    }
  }
}

const ShapeMaster::Row* ShapeMaster::Find(std::string_view tag) const {
  const auto row =
      std::ranges::find_if(rows_, [&](const Row& one) { return platform::EqualIgnoringCase(one[0], tag); });
  return row != rows_.end() ? &*row : nullptr;
}

std::string ShapeMaster::Text(std::string_view tag) const {
  const Row* const row = Find(tag);
  return row != nullptr && row->size() > 1 ? (*row)[1] : "";
}

int ShapeMaster::Number(std::string_view tag) const { return std::atoi(Text(tag).c_str()); }

ShapeParameters ShapeMaster::Parameters() const {
  ShapeParameters parameters;
  for (const Row& row : rows_) {
    if (row[0].size() == 1 && row[0][0] >= 'A' && row[0][0] <= 'T' && row.size() > 1) {
      parameters[row[0][0]] = std::atof(row[1].c_str());
    }
  }
  return parameters;
}

DPOINT ShapeMaster::Position(const ShapeParameters& parameters, int number) const {
  const Row* const row = Find("POS" + std::to_string(number));
  if (row == nullptr || row->size() < 3) return {};
  return {EvaluateShapeExpression((*row)[1], parameters).value_or(0),
          EvaluateShapeExpression((*row)[2], parameters).value_or(0), 0};
}

std::vector<ShapeMaster::Item> ShapeMaster::Items(const ShapeParameters& parameters) const {
  constexpr std::size_t kFirstValue = 5;
  std::vector<Item> items;
  for (const Row& row : rows_) {
    std::string_view tag = row[0];
    const bool isFixed = tag.starts_with('K');
    if (isFixed) tag.remove_prefix(1);
    const auto* const kind = std::ranges::find(kKinds, tag, &Kind::tag);
    if (kind == std::end(kKinds)) continue;
    Item item{.isFixed = isFixed};
    const auto value = [&](std::size_t i) {
      return i < row.size() ? EvaluateShapeExpression(row[i], parameters).value_or(0) : 0;
    };
    double values[10] = {};
    for (std::size_t i = kFirstValue; i < std::min(row.size(), kFirstValue + std::size(values)); ++i) {
      if (row[i].starts_with('"')) {
        item.element.characters = row[i].c_str() + 1;
      } else {
        values[i - kFirstValue] = value(i);
      }
    }
    item.element.type = kind->type;
    SetGeometry(item.element, values);
    item.element.colour = static_cast<std::uint16_t>(static_cast<int>(value(1)));
    if (kind->type != PX_TYPE_TEXT) {
      item.element.lineType = static_cast<std::uint8_t>(static_cast<int>(value(2)));
      item.element.lineWidth = static_cast<std::uint8_t>(static_cast<int>(value(3)));
    }
    item.flag = static_cast<int>(value(4));
    items.push_back(item);
  }
  return items;
}
