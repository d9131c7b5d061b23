/*
 * Fits rows of text into a rectangle by measuring them, cutting them where wished and making one
 * text element per row. FillFrame turns away empty input and frames without room; Frame::Fill then
 * settles the height, the rows and the count per line, in that order, and TextAt places the rows
 * with the final height. Horizontal and vertical writing share these steps because the room is
 * kept as along_ and across_.
 */
#include "app/cmdbase/text/frame_layout.h"

#include <cmath>

#include "lib/shared/fonts.h"
#include "platform/text.h"

namespace {

constexpr double kRounding = 1e-9;  // of a length that just fits

class Frame {
 public:
  Frame(DPOINT a, DPOINT b, const FrameWish& wish);

  bool HasRoom() const { return along_ > 0 && across_ > 0; }
  FramedText Fill(std::span<const std::string> lines);

 private:
  double Length(const std::string& row, double height, double pitch) const;  // in the direction of writing
  double HeightFor(const std::string& row) const;
  double PitchFor(const std::string& row) const;
  std::vector<std::string> Cut(std::span<const std::string> lines) const;
  PX_ELEMENT TextAt(std::size_t row, const std::vector<std::string>& rows) const;

  const FrameWish& wish_;
  // vertical_, scale_ and margin_ must stay declared before the members whose initial values are
  // computed from them.
  const bool vertical_;
  const double scale_ = DrawingScale();
  const double margin_;
  DPOINT lower_;  // of the room within the margin
  DPOINT upper_;
  double along_;
  double across_;

  // Of letters of height 1: how far one goes on, and how thick a row is.
  const double cell_;
  const double thickness_;
  double height_;
  double pitch_;
};

// The two corners may come in either order. A margin of 6 in a frame 10 wide leaves 10 - 12 = -2,
// which HasRoom turns down.
Frame::Frame(DPOINT a, DPOINT b, const FrameWish& wish)
    : wish_(wish),
      vertical_(wish.style.vertical != 0),
      margin_(wish.margin.value_or(0)),
      lower_{std::min(a.x, b.x) + margin_, std::min(a.y, b.y) + margin_},
      upper_{std::max(a.x, b.x) - margin_, std::max(a.y, b.y) - margin_},
      along_(vertical_ ? upper_.y - lower_.y : upper_.x - lower_.x),
      across_(vertical_ ? upper_.x - lower_.x : upper_.y - lower_.y),
      cell_(vertical_ ? 1 : wish.style.widthRatio),
      thickness_(vertical_ ? wish.style.widthRatio : 1),
      height_(wish.style.height / scale_),
      pitch_(wish.style.pitch / scale_) {}

double Frame::Length(const std::string& row, double height, double pitch) const {
  PX_ELEMENT element = NewText(wish_.style, {}, row.c_str());
  // Both are in drawing units already, so they replace what NewText has divided by the scale.
  element.text.height = height;
  element.text.pitch = pitch;
  const PX_DICPARAM extent = AskAboutFonts(PX_DIC_TEXT_EXTENT, {.text = &element});
  return vertical_ ? extent.b : extent.a;
}

// The length grows evenly with the height and with the pitch.
double Frame::HeightFor(const std::string& row) const {
  // Two measurements give the slope: with lengths 5 and 9 at heights 1 and 2 and 100 to fill, the
  // height is 1 + 95 / 4 = 24.75.
  const double once = Length(row, 1, pitch_);
  return 1 + (along_ - once) / (Length(row, 2, pitch_) - once);
}

double Frame::PitchFor(const std::string& row) const {
  // The growth is what a pitch of 1 adds: with lengths 60 and 64 and 100 to fill, the pitch is 40
  // / 4 = 10. A row that is too long gets a negative one.
  const double without = Length(row, height_, 0);
  const double growth = Length(row, height_, 1) - without;
  return growth > 0 ? (along_ - without) / growth : 0;  // a single letter has none
}

std::vector<std::string> Frame::Cut(std::span<const std::string> lines) const {
  std::vector<std::string> rows;
  for (std::string_view rest : lines) {
    double length = 0;
    rows.emplace_back();
    while (!rest.empty()) {
      const std::size_t size = platform::CharacterLength(rest);
      const double cell = cell_ * height_ * (vertical_ || size == 2 ? 1 : 0.5);
      // A row takes its first character even when that is too long, or an empty row would be left
      // before it. With 10 to fill, cells of 3 and a pitch of 0.5, the third character ends at 7 +
      // 3 = 10 and stays, while the fourth would end at 13.5 and opens a new row.
      if (!rows.back().empty() && length + cell > along_ * (1 + kRounding)) {
        rows.emplace_back();
        length = 0;
      }
      rows.back() += rest.substr(0, size);
      length += cell + pitch_;
      rest.remove_prefix(size);
    }
  }
  return rows;
}

FramedText Frame::Fill(std::span<const std::string> lines) {
  FramedText filled;
  const bool finds = height_ == 0;
  const auto lower = [this](double height) { height_ = std::min(height_, height); };
  if (finds) height_ = std::numeric_limits<double>::max();
  if (finds && wish_.perLine > 0) {
    // Five characters of ratio 0.8 with gaps of 2 in a length of 100 get (100 - 8) / (5 * 0.8) =
    // 23.
    height_ = (along_ - pitch_ * (wish_.perLine - 1)) / (wish_.perLine * cell_);
  } else if (finds) {
    for (const std::string& line : lines) lower(HeightFor(line));
  }
  filled.height = height_ * scale_;
  if (!(height_ > 0)) return filled;

  // Rows are cut once, at the height known here; when it is lowered below, they are not cut again.
  filled.rows = wish_.wraps ? Cut(lines) : std::vector(lines.begin(), lines.end());
  if (finds) {
    for (const std::string& row : filled.rows) lower(HeightFor(row));
    lower(across_ / static_cast<double>(filled.rows.size()) / thickness_);
  }
  filled.height = height_ * scale_;
  // n characters have n - 1 gaps, hence the pitch added to the length: (100 + 2) / (18.4 + 2) = 5.
  // The rounding keeps a hair less than 5 from becoming 4.
  filled.perLine = static_cast<int>((along_ + pitch_) / (cell_ * height_ + pitch_) * (1 + kRounding));
  if (filled.perLine < 1) return filled;
  // The elements point into filled.rows, which must therefore be complete by now and stay
  // unchanged.
  for (std::size_t row = 0; row < filled.rows.size(); ++row) filled.texts.push_back(TextAt(row, filled.rows));
  return filled;
}

PX_ELEMENT Frame::TextAt(std::size_t row, const std::vector<std::string>& rows) const {
  const double thickness = thickness_ * height_;
  const double count = static_cast<double>(rows.size());
  const double band = across_ / count;
  // Three rows 6 thick in a room of 30 stand at 2, 12 and 22 without a margin, each centred in its
  // band of 10; with one they stand at 0, 12 and 24, from edge to edge.
  const double first = wish_.margin ? 0 : (band - thickness) / 2;
  const double step = !wish_.margin ? band : count > 1 ? (across_ - thickness) / (count - 1) : 0;
  const double down = first + step * static_cast<double>(row);

  // The columns follow the order of FrameWish::Side, and the style's own alignment is overruled.
  constexpr int kAlignments[2][4] = {{1, 7, 4, 1}, {7, 9, 8, 7}};
  TextStyle style = wish_.style;
  style.alignment = kAlignments[vertical_][wish_.side];
  DPOINT place{upper_.x - down, upper_.y - down};
  double& start = vertical_ ? place.y : place.x;
  const double from = vertical_ ? upper_.y : lower_.x;
  const double to = vertical_ ? lower_.y : upper_.x;
  start = wish_.side == FrameWish::END ? to : wish_.side == FrameWish::CENTRE ? (from + to) / 2 : from;

  PX_ELEMENT element = NewText(style, place, rows[row].c_str());
  element.text.height = height_;
  element.text.pitch = wish_.side == FrameWish::SPREAD ? PitchFor(rows[row]) : pitch_;
  return element;
}

}  // namespace

FramedText FillFrame(DPOINT corner, DPOINT oppositeCorner, std::span<const std::string> lines, const FrameWish& wish) {
  Frame frame(corner, oppositeCorner, wish);
  // Without lines the room would be divided by zero rows.
  return !lines.empty() && frame.HasRoom() ? frame.Fill(lines) : FramedText();
}
