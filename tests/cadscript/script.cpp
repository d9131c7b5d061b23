#include "cadscript/script.h"

#include <QRegularExpression>

#include <fstream>
#include <sstream>

#include "platform/text.h"

namespace {

std::string MovedNumber(std::string_view number, double by) {
  return platform::Format("%.17g", std::strtod(std::string(number).c_str(), nullptr) + by);
}

// The points of an element, which are two numbers with a comma between them. A third one is a level.
std::string MovedElement(const std::string& element, double by) {
  static const QRegularExpression kPoint(QStringLiteral(R"((?<=\s)(-?[0-9][0-9.e-]*),(-?[0-9][0-9.e-]*)(?=[\s,]|$))"));
  const QString text = QString::fromStdString(element);
  std::string moved;
  qsizetype rest = 0;
  for (auto points = kPoint.globalMatch(text); points.hasNext();) {
    const QRegularExpressionMatch point = points.next();
    moved += text.sliced(rest, point.capturedStart() - rest).toStdString();
    moved += MovedNumber(point.captured(1).toStdString(), by) + "," + MovedNumber(point.captured(2).toStdString(), by);
    rest = point.capturedEnd();
  }
  return moved + text.sliced(rest).toStdString();
}

void Move(Step& step, double by) {
  constexpr std::pair<std::string_view, std::size_t> kMouse[] = {
      {"click", 2}, {"move", 2}, {"right", 2}, {"wheel", 2}, {"drag", 4}};
  for (const auto& [name, count] : kMouse) {
    if (step.name != name) continue;
    for (std::size_t i = 0; i < std::min(count, step.words.size()); ++i) step.words[i] = MovedNumber(step.words[i], by);
  }
  std::size_t figure = std::string::npos;  // its indent; what stands further in lies about a base point of its own
  for (std::string& line : step.block) {
    const std::size_t indent = line.find_first_not_of(' ');
    if (indent > figure) continue;
    figure = line.compare(indent, 6, "figure") == 0 ? indent : std::string::npos;
    line = MovedElement(line, by);
  }
}

}  // namespace

std::vector<Step> ReadScript(const std::filesystem::path& path, double moved) {
  std::vector<Step> steps;
  std::ifstream file(path);
  std::string line;
  bool inBlock = false;
  for (int number = 1; std::getline(file, line); ++number) {
    const std::size_t begin = line.find_first_not_of(" \t");
    const bool isOfFile = inBlock && steps.back().name == "file";  // whose lines may begin with anything
    if (begin == std::string::npos || (line[begin] == '#' && !isOfFile)) continue;
    if (inBlock) {
      if (line.substr(begin) == "end") {
        inBlock = false;
      } else {
        steps.back().block.push_back(line);
      }
      continue;
    }
    Step step{number, {}, {}, {}, {}};
    std::istringstream words(line);
    words >> step.name;
    std::getline(words >> std::ws, step.rest);
    std::istringstream rest(step.rest);
    for (std::string word; rest >> word;) step.words.push_back(word);
    constexpr std::string_view kWithBlock[] = {"expect", "given", "file", "logged", "written"};
    inBlock = std::ranges::find(kWithBlock, step.name) != std::end(kWithBlock);
    steps.push_back(std::move(step));
  }
  if (moved != 0) {
    for (Step& step : steps) Move(step, moved);
  }
  return steps;
}
