/*
 * Stands between the disk and the two forms of an SXF drawing, passing each file on as one string.
 * Reading chooses the form by the contents, writing by the extension. Once a model has been read,
 * its pictures are looked up with the help of the file's path. Writing first builds the header
 * that both forms share and then hands it to the writer of the chosen one.
 */
#include "lib/exchange/sxf/sxf_file.h"

#include <cmath>
#include <ctime>

#include "lib/exchange/pictures.h"
#include "lib/exchange/sxf/step_file.h"
#include "platform/files.h"

// An entry's place is its code, counted from 1: "dashed" is 2. Moving one would change the meaning
// of the codes in files.
const std::vector<SxfLineType>& SxfLineTypes() {
  static const std::vector<SxfLineType> types{
      {"continuous", {}},
      {"dashed", {6, 1.5}},
      {"dashed spaced", {6, 6}},
      {"long dashed dotted", {12, 1.5, .25, 1.5}},
      {"long dashed double-dotted", {12, 1.5, .25, 1.5, .25, 1.5}},
      {"long dashed triplicate-dotted", {12, 1.5, .25, 1.5, .25, 1.5, .25, 1.5}},
      {"dotted", {.25, 1.5}},
      {"chain", {12, 1.5, 3.5, 1.5}},
      {"chain double dash", {12, 1.5, 3.5, 1.5, 3.5, 1.5}},
      {"dashed dotted", {6, 1.5, .25, 1.5}},
      {"double-dashed dotted", {6, 1.5, 6, 1.5, .25, 1.5}},
      {"dashed double-dotted", {6, 1.5, .25, 1.5, .25, 1.5}},
      {"double-dashed double-dotted", {6, 1.5, 6, 1.5, .25, 1.5, .25, 1.5}},
      {"dashed triplicate-dotted", {6, 1.5, .25, 1.5, .25, 1.5, .25, 1.5}},
      {"double-dashed triplicate-dotted", {6, 1.5, 6, 1.5, .25, 1.5, .25, 1.5, .25, 1.5}},
  };
  return types;
}

// Compares with a tolerance, since a width that was computed or read rarely matches to the last
// bit. 0.25 is the third entry and gives 3; 0.3 gives 0.
int CodeOfWidth(double width) {
  const auto* const known =
      std::ranges::find_if(kKnownWidths, [&](double each) { return std::fabs(each - width) < 1e-4; });
  return known != std::end(kKnownWidths) ? static_cast<int>(known - kKnownWidths) + 1 : 0;
}

bool IsP21(std::string_view name) {
  return name.size() >= 4 && platform::EqualIgnoringCase(name.substr(name.size() - 4), ".p21");
}

bool IsSxf(std::string_view name) {
  return IsP21(name) || (name.size() >= 4 && platform::EqualIgnoringCase(name.substr(name.size() - 4), ".sfc"));
}

std::optional<Model> ReadSxf(const std::filesystem::path& file, Report& report) {
  const std::optional<std::string> text = platform::ReadFile(file);
  // npos is greater than 256 too, so one comparison covers a mark that is missing and one that
  // comes too late.
  if (!text || text->find("ISO-10303-21") > 256) return std::nullopt;
  // The extension plays no part here, so a renamed file is still read in its own form.
  std::optional<Model> model =
      text->find("/*SXF") != std::string::npos ? ReadSfc(*text, report) : ReadP21(*text, report);
  if (model) FindPictures(*model, file);
  return model;
}

bool WriteSxf(const std::filesystem::path& file, const Model& model, const std::string& program, Report& report) {
  const bool isP21 = IsP21(platform::NameOf(file));
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  char time[32];
  std::strftime(time, sizeof time, "%Y-%m-%dT%H:%M:%S", &local);
  std::string header;
  // Only the instance form spells out characters beyond ASCII; the other takes the bytes as they
  // are.
  const auto quote = [&](std::string_view text) { return isP21 ? StepText(text) : "'" + std::string(text) + "'"; };
  // The arguments go in the order of the placeholders. The program stands there twice: bare, as
  // its marks are in the pattern, and then quoted. The header ends by opening the data section, so
  // the body can follow directly.
  header = platform::Format(
      "ISO-10303-21;\r\nHEADER;\r\nFILE_DESCRIPTION(('SCADEC level2 %s'),\r\n        '2;1');\r\n"
      "FILE_NAME(%s,\r\n        '%s',\r\n        (' '),\r\n        (' '),\r\n        '%s$$3.0',\r\n        %s,\r\n"
      "        ' ');\r\nFILE_SCHEMA(('ASSOCIATIVE_DRAUGHTING'));\r\nENDSEC;\r\nDATA;\r\n",
      isP21 ? "AP202_mode" : "feature_mode", quote(platform::NameOf(file.filename())).c_str(), time, program.c_str(),
      quote(program).c_str());
  // The whole text is complete in memory before WriteWhole gets to the file.
  const std::string text = isP21 ? P21Of(model, header, report) : SfcOf(model, header);
  return WriteWhole(file, text, report);
}
