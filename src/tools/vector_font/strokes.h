// Characters as strokes, on their way from the sources to the grid of the vector font: the cell of a character is 24
// wide and 24 high, y runs downwards.
#pragma once

#include <QPointF>
#include <QString>

#include <cstdint>
#include <filesystem>
#include <map>
#include <vector>

inline constexpr double kGrid = 24;

using Stroke = std::vector<QPointF>;
using Glyph = std::vector<Stroke>;
using Font = std::map<char16_t, Glyph>;

Glyph ReadBrushStrokes(const std::filesystem::path& svg, char16_t character);

// Latin and Greek capitals and small letters, digits and the signs of ASCII in their full width.
void AddLetters(const std::filesystem::path& folder, Font& font);

// The signs that a table draws. They may be made from characters that the font has already.
void AddSigns(const std::filesystem::path& table, Font& font);

void FitToGrid(Glyph& glyph);  // whole numbers, no point in line between two others
