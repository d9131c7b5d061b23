/*
 * Reads hatch patterns from text files and turns them into elements, either to fill a region or as
 * a sample at a point. ReadPatterns() gives a list in which the numbers strictly rise; a
 * HatchStyle then joins one entry with sizes and angles, and Hatch(), SampleAt() and DrawPattern()
 * work from that. Line patterns are made one family at a time, while figures are first built about
 * their origin by PatternOf(). A style only points to its PatternFile, which must outlive it, and
 * its angles are in radians.
 */
#include "app/cmdbase/area/hatch_patterns.h"

#include "lib/cadapi/cadapi.h"
#include "lib/curves/boxes.h"
#include "lib/shared/drawing_scale.h"
#include "lib/shared/geometry.h"
#include "lib/shared/settings_file.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kSubject = "ハッチング"_sj;

PX_ELEMENT LineThrough(DPOINT base, double angle, double length, const PX_ELEMENT& attributes) {
  PX_ELEMENT line = attributes;
  line.type = PX_TYPE_LINE;
  line.startMark = line.endMark = 0;  // those are for lines that the user draws himself
  line.line = {base, geometry::Moved(base, geometry::Direction(angle) * length)};
  return line;
}

int FamiliesOf(const HatchStyle& style) { return style.file->kind == PatternFile::CROSSED_LINES ? 2 : 1; }

// The elements of a figure and its cell, about its origin.
HatchPattern PatternOf(const HatchStyle& style, const PX_ELEMENT& attributes) {
  // What a file leaves open is filled in from `attributes`: this value marks an open line type or
  // width, 0xFFFF an open colour. The layer is taken from `attributes` in any case.
  constexpr std::uint8_t kOpen = 0xFF;
  ShapeParameters parameters = style.file->shape.Parameters();
  // Set after the file's own parameters are loaded, so that the sizes of the style win over those
  // in the file.
  parameters['A'] = style.sizes[0];
  parameters['B'] = style.sizes[1];
  parameters['S'] = DrawingScale();
  const DPOINT origin = style.file->shape.Position(parameters);
  // The cell begins as the single point that was 0,0 in the file and grows around the ends of the
  // frame lines. Those lines just measure the cell and are not drawn.
  HatchPattern pattern{{}, {-origin.x, -origin.y, -origin.x, -origin.y}};
  for (const ShapeMaster::Item& item : style.file->shape.Items(parameters)) {
    PX_ELEMENT element = item.element;
    KoElemOffset(&element, -origin.x, -origin.y);
    if (item.flag == ShapeMaster::kFrame) {
      for (const DPOINT corner : {element.line.start, element.line.end}) {
        pattern.cell = geometry::Around(pattern.cell, corner);
      }
      continue;
    }
    element.layer = attributes.layer;
    if (element.colour == 0xFFFF) element.colour = attributes.colour;
    if (element.type != PX_TYPE_TEXT) {
      if (element.lineType == kOpen) element.lineType = attributes.lineType;
      if (element.lineWidth == kOpen) element.lineWidth = attributes.lineWidth;
    }
    pattern.elements.push_back(element);
  }
  return pattern;
}

}  // namespace

// The path stays empty, which is enough for a preview; ReadPattern() fills it in for a pattern
// that has a file.
PatternFile PatternFrom(std::string_view text) {
  const ShapeMaster shape(text);
  return {{}, shape.Text("NAME"), shape.Number("KEY2"), shape.Number("KEY3"), shape};
}

std::optional<PatternFile> ReadPattern(const fs::path& file) {
  constexpr std::size_t kMostBytes = 1 << 20;
  const std::optional<std::string> text = platform::ReadFile(file, kMostBytes);
  if (!text) return std::nullopt;
  PatternFile pattern = PatternFrom(*text);
  // A file without a name or with another subject in KEY1 counts as no pattern.
  if (pattern.name.empty() || !platform::EqualIgnoringCase(pattern.shape.Text("KEY1"), kSubject)) return std::nullopt;
  pattern.path = file;
  return pattern;
}

platform::DataFolder PatternFolder() { return ConfiguredFolder("BUHIN").Below("HATCH"); }

std::vector<PatternFile> ReadPatterns() {
  constexpr std::size_t kMostPatterns = 400;
  const platform::DataFolder folder = PatternFolder();
  std::vector<PatternFile> patterns;
  for (const std::string& name : folder.Files(".hpt")) {
    std::optional<PatternFile> pattern = ReadPattern(folder.Find(name));
    if (pattern && patterns.size() < kMostPatterns) patterns.push_back(std::move(*pattern));
  }
  // Stable, so that files with equal numbers keep the order in which the folder gave them.
  std::ranges::stable_sort(patterns, {}, &PatternFile::number);
  for (std::size_t i = 1; i < patterns.size(); ++i) {  // a file from elsewhere may have the number of another one
    // Numbers 1, 3, 3, 4 become 1, 3, 4, 5, so a search by number finds one pattern. The shape
    // still has the old KEY3, by which SaveList() notices the change.
    patterns[i].number = std::max(patterns[i].number, patterns[i - 1].number + 1);
  }
  return patterns;
}

HatchStyle OwnStyle(const PatternFile& file) {
  constexpr double kSlant = std::numbers::pi / 4;
  ShapeParameters sizes = file.shape.Parameters();
  // Figures lie level; lines run at 45 degrees and a second family at 135.
  return {&file, {sizes['A'], sizes['B']}, {file.IsFigure() ? 0 : kSlant, 3 * kSlant}};
}

std::vector<PX_ELEMENT> SampleAt(DPOINT base, const HatchStyle& style, const PX_ELEMENT& attributes) {
  constexpr double kLength = 999.9;
  std::vector<PX_ELEMENT> sample;
  if (style.file->IsFigure()) {
    sample = PatternOf(style, attributes).elements;
    for (PX_ELEMENT& element : sample) {
      // Turned about 0,0 before it is moved to the base; the other way round it would swing away
      // from the point.
      KoElemRotScl(&element, {}, style.angles[0], 1);
      KoElemOffset(&element, base.x, base.y);
    }
  } else {
    for (int i = 0; i < FamiliesOf(style); ++i) {
      sample.push_back(LineThrough(base, style.angles[i], kLength, attributes));
    }
  }
  return sample;
}

bool Hatch(const Region& region, DPOINT base, const HatchStyle& style, const PX_ELEMENT& attributes,
           const HatchOutput& output) {
  if (style.file->IsFigure()) {
    return HatchWithPattern(region, PatternOf(style, attributes), base, style.angles[0], output);
  }
  for (int i = 0; i < FamiliesOf(style); ++i) {
    // The line tells the base, the direction and the attributes; the gap is passed apart from it.
    // When the first family is stopped, the second is not begun.
    if (!HatchWithLines(region, LineThrough(base, style.angles[i], 1, attributes), style.sizes[i], output))
      return false;
  }
  return true;
}

void DrawPattern(const HatchStyle& style, PX_DB& drawing, PX_ELEMENT attributes) {
  constexpr int kUsualColour = 4;
  constexpr double kCells = 2.5;
  constexpr double kLines = 6;
  const double cell =
      FamiliesOf(style) == 1 && !style.file->IsFigure() ? style.sizes[0] : std::fmax(style.sizes[0], style.sizes[1]);
  // The square grows with the pattern. Crossed lines with gaps of 10 and 20 get a side of 20 * 6 =
  // 120, a figure of 10 by 20 one of 20 * 2.5 = 50.
  const double size = cell * (style.file->IsFigure() ? kCells : kLines);
  if (attributes.colour == 0) attributes.colour = kUsualColour;
  PX_ELEMENT sides[4]{};
  const DPOINT corners[] = {{0, 0, 0}, {size, 0, 0}, {size, size, 0}, {0, size, 0}};
  for (std::size_t i = 0; i < 4; ++i) {
    sides[i].colour = attributes.colour;
    sides[i].type = PX_TYPE_LINE;
    sides[i].line = {corners[i], corners[(i + 1) % 4]};
  }
  const auto add = [&](const PX_ELEMENT& element) { rows::Draw(drawing, element); };
  std::ranges::for_each(sides, add);
  constexpr int kMostSteps = 2000;  // a file may ask for any number
  int steps = 0;
  // The sides serve twice, as the drawn border and as the region to fill. Past the limit the
  // filling ends, and what was drawn until then remains.
  Hatch(Region(sides), {size / 2, size / 2, 0}, style, attributes,
        {.take = add, .isStopped = [&] { return ++steps > kMostSteps; }});
}
