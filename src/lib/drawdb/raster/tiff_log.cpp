// What a TIFF directory holds, for the log.
#include "lib/drawdb/db/log.h"
#include "lib/drawdb/raster/tiff.h"

namespace drawdb {

namespace {

struct TagName {
  std::uint16_t tag;
  const char* name;
};

constexpr TagName kTagNames[] = {
    {254, "NewSubfileType"},
    {255, "SUBFILETYPE"},
    {256, "ImageWidth"},
    {257, "ImageLength"},
    {258, "BitperSample"},
    {259, "Compression"},
    {262, "PhotometicInterpretation "},
    {263, "Threshholding"},
    {264, "CELLWIDTH"},
    {265, "CELLLENGTH"},
    {266, "FillOrder"},
    {269, "DOCUMENTNAME"},
    {270, "IMEGEDESCRIPT"},
    {271, "SCANERMAKE"},
    {272, "SCANERMODEL"},
    {273, "STRIPOFFSET"},
    {274, "ORIENTATION"},
    {277, "SAMPLEPERPIXEL"},
    {278, "ROWSPERSTRIP"},
    {279, "STRIPBYTECOUNT"},
    {280, "MINSAMPLEVALUE"},
    {281, "MAXSAMPLEVALUE"},
    {282, "X_RESOLUTION"},
    {283, "Y_RESOLUTION"},
    {284, "PLANARCONFIG"},
    {285, "PAGENAME"},
    {286, "X_POSITION"},
    {287, "Y_POSITION"},
    {288, "FreeOffsets"},
    {289, "FreeByteCounts"},
    {290, "GRAY_UNIT"},
    {291, "GRAY_CURVE"},
    {292, "Group3Options"},
    {293, "Group4Options"},
    {296, "ResolutionUnit"},
    {297, "PageNumber"},
    {300, "COLOR_UNIT"},
    {301, "ColorResponseCurves"},
    {305, "Software"},
    {306, "DateTime"},
    {315, "Artist"},
    {316, "HostComputer"},
    {317, "Predictor"},
    {318, "WhitePoint"},
    {319, "PrimaryChromaticities"},
    {320, "ColorMap"},
};

struct TypeName {
  const char* name;
  int size;  // of one value
};

constexpr TypeName kTypes[] = {{"??", 0},        {"BYTE", 1},  {"ASCII", 1},     {"SHORT", 2},  {"LONG", 4},
                               {"RATIONAL", 8},  {"SBYTE", 1}, {"UNDEFINED", 0}, {"SSHORT", 0}, {"SLONG", 0},
                               {"SRATIONAL", 0}, {"FLOAT", 0}, {"DOUBLE", 0}};

constexpr const char* kSubject = "RSTRREAD";

void LogValue(const TiffEntry& entry, int size, bool isBigEndian) {
  if (size == 0 || size == 8) return;
  if (entry.count > static_cast<std::uint32_t>(4 / size)) return Log(kSubject, "ptr", entry.value);
  const std::string prefix = size == 1 ? "b" : size == 2 ? "w" : "dw";
  for (int i = 0; i < 4 / size; ++i) {
    const int shift = 8 * size * (isBigEndian ? 4 / size - 1 - i : i);
    const std::uint32_t mask = 0xFFFFFFFF >> (32 - 8 * size);
    Log(kSubject, prefix + std::to_string(i + 1), entry.value >> shift & mask);
  }
}

}  // namespace

void LogDirectory(const TiffPage& page, bool isBigEndian) {
  Log(kSubject, "----IFD----");
  for (const TiffEntry& entry : page.entries) {
    const auto* name = std::ranges::find(kTagNames, entry.tag, &TagName::tag);
    Log(kSubject, name != std::end(kTagNames) ? std::string("ID=") + name->name : "ID", entry.tag);
    const TypeName& type = kTypes[entry.type < std::size(kTypes) ? entry.type : 0];
    Log(kSubject, std::string("TYPE=") + type.name);
    Log(kSubject, "LEN", entry.count);
    LogValue(entry, type.size, isBigEndian);
  }
}

}  // namespace drawdb
