#include "lib/plot/chosen_printer.h"

#include "lib/widgets/widgets.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace plot {

namespace {

constexpr const char* kMedia = "media";
constexpr const char* kOrientation = "orientation";  // not the printer's: the sheet is turned before it gets it
constexpr const char* kOrientations[] = {"", "portrait", "landscape"};
constexpr const char* kCopies = "copies";

std::string Asked(const ChosenPrinter& chosen, const char* option) {
  const auto found = chosen.options.find(option);
  return found == chosen.options.end() ? std::string() : found->second;
}

std::size_t PaperPlace(const ChosenPrinter& chosen) {
  const auto& papers = chosen.printer->papers;
  for (const std::string& name : {Asked(chosen, kMedia), chosen.printer->paper}) {
    const auto paper = std::ranges::find(papers, name, &platform::PrinterPaper::name);
    if (paper != papers.end()) return static_cast<std::size_t>(paper - papers.begin());
  }
  return 0;
}

bool HasPaper(const ChosenPrinter& chosen) { return chosen.printer && !chosen.printer->papers.empty(); }

}  // namespace

void ChosenPrinter::Find(std::string& name) {
  if (name != platform::kPdfFile) {
    const std::vector<std::string> names = platform::PrinterNames();
    const bool isGone = std::ranges::find(names, name) == names.end() && platform::PrintersAnswer();
    if (isGone) name = names.size() == 1 ? names.front() : "";
  }
  printer = name.empty() ? std::nullopt : platform::FindPrinter(name);
  if (printer || platform::PrintersAnswer()) return;
  platform::Ask(0, "プリンタが応答しません。\n電源と接続を確かめるか、別のプリンタを選択してください。"_sj, name,
                platform::Icon::Warning);
}

std::string ChosenPrinter::PaperName() const {
  return HasPaper(*this) ? printer->papers[PaperPlace(*this)].caption : std::string();
}

Paper ChosenPrinter::PaperFor(double sheetWidth, double sheetHeight) const {
  const platform::PrinterPaper sheet = HasPaper(*this) ? printer->papers[PaperPlace(*this)] : platform::PrinterPaper();
  const double width = sheet.width > 0 ? sheet.width : std::min(sheetWidth, sheetHeight);
  const double height = sheet.height > 0 ? sheet.height : std::max(sheetWidth, sheetHeight);
  const std::string asked = Asked(*this, kOrientation);
  const bool liesAcross = asked.empty() ? sheetWidth > sheetHeight : asked == kOrientations[2];
  if (!liesAcross) return {width, height, sheet.left, sheet.top, sheet.right, sheet.bottom};
  return {height, width, sheet.bottom, sheet.left, sheet.top, sheet.right};  // its right side leaves the printer first
}

void ChosenPrinter::ChangeOptions(const std::string& name) {
  if (!HasPaper(*this)) {
    platform::Ask(0, "用紙情報が取得できません( err = 10 )"_sj, name);
    return;
  }
  int paper = static_cast<int>(PaperPlace(*this));
  int orientation = static_cast<int>(std::ranges::find(kOrientations, Asked(*this, kOrientation)) - kOrientations) % 3;
  int copies = std::max(1, std::atoi(Asked(*this, kCopies).c_str()));

  std::vector<std::string> papers;
  for (const platform::PrinterPaper& each : printer->papers) papers.push_back(each.caption);
  std::vector<Row> rows{
      List(101, "用紙"_sj, paper, papers),
      List(102, "向き"_sj, orientation, {"図面に合わせる"_sj, "縦"_sj, "横"_sj}),
  };
  if (name != platform::kPdfFile) {
    rows.push_back(Whole(103, "部数"_sj, copies, {.least = 1, .most = 999}));
  }
  std::vector<int> chosen(printer->options.size());
  for (std::size_t i = 0; i < chosen.size(); ++i) {
    const platform::PrinterOption& option = printer->options[i];
    const std::string asked = Asked(*this, option.name.c_str());
    std::vector<std::string> captions;
    for (const auto& choice : option.choices) {
      if (choice.value == (asked.empty() ? option.preset : asked)) chosen[i] = static_cast<int>(captions.size());
      captions.push_back(choice.caption);
    }
    rows.push_back(List(110 + static_cast<int>(i), option.caption, chosen[i], captions));
  }
  rows.push_back(OkCancel());
  if (Dialog("ﾌﾟﾘﾝﾀのﾌﾟﾛﾊﾟﾃｨ"_sj, std::move(rows)).Run() != 1) return;

  options = {{kMedia, printer->papers[static_cast<std::size_t>(paper)].name},
             {kOrientation, kOrientations[orientation]},
             {kCopies, std::to_string(copies)}};
  for (std::size_t i = 0; i < chosen.size(); ++i) {
    const platform::PrinterOption& option = printer->options[i];
    options[option.name] = option.choices[static_cast<std::size_t>(chosen[i])].value;
  }
}

platform::PrintResult ChosenPrinter::Print(const std::string& name, const std::filesystem::path& file,
                                           const std::string& title) const {
  platform::JobOptions asked = options;
  asked.erase(kOrientation);
  if (HasPaper(*this)) asked[kMedia] = printer->papers[PaperPlace(*this)].name;
  return platform::PrintPdf(name, file, title, asked);
}

}  // namespace plot
