// What every JWW drawing begins with.
#include "lib/exchange/jww/file.h"

namespace jww {

namespace {

// These three tables are indexed directly by the constructor: ten entries for each of the pen
// tables and 17 colours, so their lengths and its loop bounds must change together.
constexpr std::uint32_t kPens[] = {0xFFFFFF, 0xC0C000, 0x000000, 0x00C000, 0x00C0C0,
                                   0xC000C0, 0xFF0000, 0x808000, 0x8000FF, 0xC0C0C0};
constexpr PrintPen kPrintPens[] = {{0xFFFFFF, 1, 1.0}, {0xFFFF00, 1, 0.2}, {0x000000, 2, 0.3}, {0x00FF00, 3, 0.4},
                                   {0x00FFFF, 4, 0.5}, {0xFF00FF, 5, 0.5}, {0xFF0000, 6, 0.5}, {0x808000, 7, 0.5},
                                   {0x0000FF, 8, 0.5}, {0xC0C0C0, 1, 1.0}};
constexpr std::uint32_t kColours[] = {0x000000, 0x000000, 0x0000FF, 0x00FF00, 0xFF0000, 0x00FFFF,
                                      0xFF00FF, 0xFFFF00, 0xFFFFFF, 0x8000C0, 0x4080C0, 0x0080FF,
                                      0x80C080, 0xFF8000, 0xFF4080, 0xC0C0C0, 0x808080};

// Pitches past count stay 0.
struct Known {
  const char* name;
  Pattern pattern;
  std::uint32_t count;
  double pitches[10];
};
// The row is the index into both patterns and lineTypes, whose numbers start at 30, so "dashed" in
// row 2 is line type 32. Reordering rows would change the look of drawings that use these numbers.
constexpr Known kLineTypes[] = {
    {"", {0x00000000, 0, 0, 0}, 0, {}},
    {"continuous", {0xFFFFFFFF, 32, 1, 10}, 0, {}},
    {"dashed", {0xFE3FFE3F, 16, 1, 15}, 2, {6, 1.5}},
    {"dashed spaced", {0xF00FF00F, 16, 1, 24}, 2, {6, 6}},
    {"long dashed dotted", {0xFFFBBFFF, 32, 1, 15}, 4, {12, 1.5, 0.25, 1.5}},
    {"long dashed double-dotted", {0xFFEEEFFF, 32, 1, 17}, 6, {12, 1.5, 0.25, 1.5, 0.25, 1.5}},
    {"long dashed triplicate-dotted", {0xFFBBBBFF, 32, 1, 19}, 8, {12, 1.5, 0.25, 1.5, 0.25, 1.5, 0.25, 1.5}},
    {"dotted", {0x10101010, 8, 1, 7}, 2, {0.25, 1.5}},
    {"chain", {0xFFFDBFFF, 32, 1, 19}, 4, {12, 1.5, 3.5, 1.5}},
    {"chain double dash", {0xFFF6DFFF, 32, 1, 24}, 6, {12, 1.5, 3.5, 1.5, 3.5, 1.5}},
    {"dashed dotted", {0xFFE083FF, 32, 1, 9}, 4, {6, 1.5, 0.25, 1.5}},
    {"double-dashed dotted", {0xFC7FF11F, 32, 1, 17}, 6, {6, 1.5, 6, 1.5, 0.25, 1.5}},
    {"dashed double-dotted", {0xFF8421FF, 32, 1, 11}, 6, {6, 1.5, 0.25, 1.5, 0.25, 1.5}},
    {"double-dashed double-dotted", {0xF8FF888F, 32, 1, 19}, 8, {6, 1.5, 6, 1.5, 0.25, 1.5, 0.25, 1.5}},
    {"dashed triplicate-dotted", {0xFE10843F, 32, 1, 13}, 8, {6, 1.5, 0.25, 1.5, 0.25, 1.5, 0.25, 1.5}},
    {"double-dashed triplicate-dotted", {0xF9FF249F, 32, 1, 20}, 10, {6, 1.5, 6, 1.5, 0.25, 1.5, 0.25, 1.5, 0.25, 1.5}},
    {"undefined", {0xFFFFFFFF, 32, 1, 10}, 0, {}},
};

}  // namespace

// Read starts from these values too. Files before version 420 carry no colours, patterns or
// lineTypes, so what is set here stays in force for them.
Drawing::Drawing() {
  // Layer 0 of each group, and group 0 below, get state 3 to go with writeLayer and writeGroup,
  // which start at 0.
  for (Group& group : groups) group.layers[0].state = 3;
  groups[0].state = 3;
  for (int i = 0; i < 10; ++i) {
    // Replaces the default width of 18 with 1; the colours below keep 18.
    pens[i] = {kPens[i], 1};
    printPens[i] = kPrintPens[i];
  }
  for (int i = 0; i < 257; ++i) {
    // The table covers 0 to 16, 17 to 32 share one grey, and 33 to 256 are 0. The first test keeps
    // the index inside the table.
    colours[i].colour = i <= 16 ? kColours[i] : i <= 32 ? 0xC0C0C0 : 0;
    printColours[i].pen.colour = colours[i].colour;
  }
  // Fills the first 17 of 33 places; the others keep an empty name, a count of 0 and the default
  // pattern.
  for (std::size_t i = 0; i < std::size(kLineTypes); ++i) {
    const Known& known = kLineTypes[i];
    patterns[i] = known.pattern;
    lineTypes[i].name = known.name;
    lineTypes[i].count = known.count;
    // Copies all ten pitches whatever count says, which works because each row holds ten, padded
    // with zeros.
    std::copy_n(known.pitches, 10, lineTypes[i].pitches);
  }
}

}  // namespace jww
