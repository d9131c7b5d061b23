// Writes a drawing, or a part (.okcf, .VTF), from a text file: make-drawing TEXT DRAWING. What the text says about the
// drawing itself stands before its elements:
//
//   name "１階 電気設備図"     author "…"     remarks "…"
//   paper 420 297 0x13        millimetres and the paper's code
//   scale 50                  one to fifty; the elements are in millimetres of the building
//   layer 3 "壁" "壁"         number, name, short text
#include <QGuiApplication>

#include <cstdio>
#include <fstream>
#include <functional>
#include <iostream>
#include <iterator>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/text.h"
#include "tools/element_text/element_text.h"

using element_text::ReadNumber;
using element_text::Unquoted;

namespace {

using Words = std::vector<std::string>;

// at throws when a value is missing, and main reports it like other errors.
std::string Text(const Words& words, std::size_t i) { return platform::FromUtf8(Unquoted(words.at(i))); }

const std::map<std::string, std::function<void(const Words&, PX_DB&)>> kHeadLines = {
    {"name", [](const Words& w, PX_DB& db) { platform::CopyText(db.info->texts[kTextDrawingName], Text(w, 1)); }},
    {"author", [](const Words& w, PX_DB& db) { platform::CopyText(db.info->texts2[kTextAuthor], Text(w, 1)); }},
    {"remarks", [](const Words& w, PX_DB& db) { platform::CopyText(db.info->texts2[kTextRemarks], Text(w, 1)); }},
    {"paper",
     [](const Words& w, PX_DB& db) {
       db.info->paperWidth = ReadNumber(w.at(1));
       db.info->paperHeight = ReadNumber(w.at(2));
       // Base 0 lets the prefix decide: 0x13 is 19, and so is a plain 19.
       db.info->paperCode = static_cast<std::int16_t>(std::stoi(w.at(3), nullptr, 0));
     }},
    {"scale", [](const Words& w, PX_DB& db) { db.info->scale = 1 / ReadNumber(w.at(1)); }},
    {"layer",
     [](const Words& w, PX_DB& db) {
       const int layer = static_cast<int>(ReadNumber(w.at(1)));
       // Comes before the short text, so that a number refused here is never used as an index.
       if (PXioSetLayerName(0, layer, Text(w, 2).c_str(), &db) == 0) throw std::runtime_error("no such layer");
       if (w.size() > 3) platform::CopyText(db.info->layers.shortTexts[layer], Text(w, 3));
     }},
};

// Runs the head lines one after another until a word isn't in kHeadLines, then gives the rest of
// the text to ReadElements and saves. at must stay at the start of the line that ended the head,
// because that line is the first element.
void Make(const std::string& text, const char* path, PX_DB& db) {
  std::size_t at = 0;
  while (at < text.size()) {
    const std::size_t end = std::min(text.find('\n', at), text.size());
    const Words words = element_text::WordsOf(std::string_view(text).substr(at, end - at));
    if (!words.empty() && !words[0].starts_with('#')) {
      const auto line = kHeadLines.find(words[0]);
      if (line == kHeadLines.end()) break;
      line->second(words, db);
    }
    at = end + 1;
  }
  // Only now, as paper and scale may come in either order. The scale is kept as a fraction: `scale
  // 50` is 0.02, and paper 420 wide covers 420 / 0.02 = 21000 in the building.
  db.info->drawingWidth = db.info->paperWidth / db.info->scale;
  db.info->drawingHeight = db.info->paperHeight / db.info->scale;
  db.pages.display.Set(0);
  db.pages.detect.Set(0);

  std::string error;
  // at can be one past the end when the text stops with a head line that has no line break, hence
  // the limit. Line numbers in the error count from the first element, not from the start of the
  // file.
  if (!element_text::ReadElements(std::string_view(text).substr(std::min(at, text.size())), db, error)) {
    throw std::runtime_error("elements, " + error);
  }
  // The ending decides, with upper and lower case as written here.
  const bool isPart = std::string_view(path).ends_with(".okcf") || std::string_view(path).ends_with(".VTF");
  const auto save = isPart ? PXioSaveFileOfVTU : PXioSaveFileOfVTX;
  if (save(platform::FromUtf8(path).c_str(), &db, nullptr) == 0)
    throw std::runtime_error(std::string("can't write ") + path);
}

}  // namespace

int main(int count, char** arguments) {
  QGuiApplication application(count, arguments);  // the preview needs its fonts
  if (count != 3) {
    std::cerr << "make-drawing TEXT DRAWING\n";
    return 2;
  }
  std::ifstream file(arguments[1]);
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  PX_DB db;
  int result = 1;
  try {
    // A file that can't be opened reads as empty, so both cases end here.
    if (text.empty()) throw std::runtime_error("it can't be read");
    if (PXioCreateDB(&db) == 0) throw std::runtime_error("out of memory");
    Make(text, arguments[2], db);
    result = 0;
  } catch (const std::exception& wrong) {
    std::cerr << arguments[1] << ": " << wrong.what() << "\n";
  }
  PXioDeleteDB(&db);
  return result;
}
