// The printer of a set-up, its paper, and what else is asked of it.
#include "app/cmdprint/print_run.h"
#include "lib/widgets/widgets.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

// Finds the printer and the sheet that a set-up leads to, and lets the user change what is asked
// of the printer. The requests are kept by name in run.options, where a missing entry means the
// default: the printer's own paper, the direction of the drawing, one copy. PaperPlace is the
// common way from these requests to a sheet, used for its caption, its size and the window.
// ChangePrinterOptions builds the whole map anew when the user agrees.
constexpr const char* kMedia = "media";
constexpr const char* kOrientation = "orientation";  // not the printer's: the sheet is turned before it gets it
// The places match the list in the window: 0 follows the drawing, 1 is upright, 2 lies across.
// PaperOf relies on the last.
constexpr const char* kOrientations[] = {"", "portrait", "landscape"};
constexpr const char* kCopies = "copies";

std::string Asked(const PrintRun& run, const char* option) {
  const auto found = run.options.find(option);
  return found == run.options.end() ? std::string() : found->second;
}

// Takes the paper asked for, or else the printer's own; a name the printer doesn't have leads to
// the first. Call it only after HasPaper, since 0 is no valid place in an empty list.
std::size_t PaperPlace(const PrintRun& run) {
  const auto& papers = run.printer->papers;
  const auto asked = run.options.find(kMedia);
  const std::string& name = asked == run.options.end() ? run.printer->paper : asked->second;
  const auto paper = std::ranges::find(papers, name, &platform::PrinterPaper::name);
  return paper == papers.end() ? 0 : static_cast<std::size_t>(paper - papers.begin());
}

bool HasPaper(const PrintRun& run) { return run.printer && !run.printer->papers.empty(); }

}  // namespace

void FindPrinter(PrintRun& run) {
  std::string& name = run.PrinterName();
  const std::vector<std::string> names = platform::PrinterNames();
  // A stored printer that is gone is replaced only if exactly one is left to choose from;
  // otherwise the name becomes empty. The name is a reference into the environment, so the set-up
  // itself changes.
  if (std::ranges::find(names, name) == names.end()) name = names.size() == 1 ? names.front() : "";
  run.printer = name.empty() ? std::nullopt : platform::FindPrinter(name);
}

std::string PaperName(const PrintRun& run) {
  return HasPaper(run) ? run.printer->papers[PaperPlace(run)].caption : std::string();
}

plot::Paper PaperOf(const PrintRun& run) {
  const PX_DBHEAD& info = *run.drawing.info;
  const platform::PrinterPaper sheet = HasPaper(run) ? run.printer->papers[PaperPlace(run)] : platform::PrinterPaper();
  // A size the sheet doesn't give comes from the drawing, taken upright: 420 × 297 yields width
  // 297 and height 420. The turn for lying across follows below.
  const double width = sheet.width > 0 ? sheet.width : std::min(info.paperWidth, info.paperHeight);
  const double height = sheet.height > 0 ? sheet.height : std::max(info.paperWidth, info.paperHeight);
  const std::string asked = Asked(run, kOrientation);
  // Without a request the drawing decides; a square one counts as upright.
  const bool liesAcross = asked.empty() ? info.paperWidth > info.paperHeight : asked == kOrientations[2];
  if (!liesAcross) return {width, height, sheet.left, sheet.top, sheet.right, sheet.bottom};
  // The sides move along with the turn: left 1, top 2, right 3, bottom 4 become 4, 1, 2, 3 in the
  // same places.
  return {height, width, sheet.bottom, sheet.left, sheet.top, sheet.right};  // its right side leaves the printer first
}

void ChangePrinterOptions(PrintRun& run) {
  if (!HasPaper(run)) {
    platform::Ask(0, "用紙情報が取得できません( err = 10 )"_sj, run.PrinterName());
    return;
  }
  const platform::Printer& printer = *run.printer;
  int paper = static_cast<int>(PaperPlace(run));
  // An unknown word is not found and gives 3, which the remainder turns into 0, following the
  // drawing.
  int orientation = static_cast<int>(std::ranges::find(kOrientations, Asked(run, kOrientation)) - kOrientations) % 3;
  // An absent or unreadable number gives 0 and is raised to 1.
  int copies = std::max(1, std::atoi(Asked(run, kCopies).c_str()));

  std::vector<std::string> papers;
  for (const platform::PrinterPaper& each : printer.papers) papers.push_back(each.caption);
  std::vector<Row> rows{
      List(101, "用紙"_sj, paper, papers),
      List(102, "向き"_sj, orientation, {"図面に合わせる"_sj, "縦"_sj, "横"_sj}),
  };
  if (run.PrinterName() != platform::kPdfFile) {
    rows.push_back(Whole(103, "部数"_sj, copies, {.least = 1, .most = 999}));
  }
  // Has its full size before the rows are made, because each list writes its choice to an element
  // of it.
  std::vector<int> chosen(printer.options.size());
  for (std::size_t i = 0; i < chosen.size(); ++i) {
    const platform::PrinterOption& option = printer.options[i];
    const std::string asked = Asked(run, option.name.c_str());
    std::vector<std::string> captions;
    for (const auto& choice : option.choices) {
      // The number of captions so far is the place of the choice about to be added. The option's
      // preset counts where nothing was asked; a value that matches no choice leaves 0.
      if (choice.value == (asked.empty() ? option.preset : asked)) chosen[i] = static_cast<int>(captions.size());
      captions.push_back(choice.caption);
    }
    rows.push_back(List(110 + static_cast<int>(i), option.caption, chosen[i], captions));
  }
  rows.push_back(OkCancel());
  if (Dialog("ﾌﾟﾘﾝﾀのﾌﾟﾛﾊﾟﾃｨ"_sj, std::move(rows)).Run() != 1) return;

  // Replaces the map as a whole, so requests the present printer doesn't know disappear.
  run.options = {{kMedia, printer.papers[static_cast<std::size_t>(paper)].name},
                 {kOrientation, kOrientations[orientation]},
                 {kCopies, std::to_string(copies)}};
  for (std::size_t i = 0; i < chosen.size(); ++i) {
    const platform::PrinterOption& option = printer.options[i];
    run.options[option.name] = option.choices[static_cast<std::size_t>(chosen[i])].value;
  }
}
