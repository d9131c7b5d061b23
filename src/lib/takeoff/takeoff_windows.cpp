#include "lib/takeoff/takeoff_windows.h"

#include <QTemporaryFile>

#include "lib/plot/chosen_printer.h"
#include "lib/plot/look.h"
#include "lib/shared/drawing_scale.h"
#include "lib/shared/message_boxes.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"
#include "platform/ini.h"
#include "platform/ui/file_dialog.h"

using namespace rows;

namespace {

constexpr const char* kCaption = "集計"_sj;
constexpr std::size_t kLongest = 250;

std::vector<std::string> Papers() {
  std::vector<std::string> names;
  for (const char series : {'A', 'B'}) {
    for (const char* const way : {"横"_sj, "縦"_sj}) {
      for (int size = 0; size <= 6; ++size) names.push_back(platform::Format("%c%d %s", series, size, way));
    }
  }
  names.emplace_back("その他"_sj);
  return names;
}

Row HeadingRows(TakeoffHeading& heading) {
  return Box(nullptr,
             {Check(1003, "表題"_sj, heading.isShown), Text(1004, "図面名称"_sj, heading.drawing, kLongest),
              Text(1005, "作成者"_sj, heading.author, kLongest), Text(1006, "スケール"_sj, heading.scale, kLongest),
              ComboText(1007, "用紙"_sj, heading.paper, kLongest, Papers()),
              Text(1008, "設備工事項目"_sj, heading.project, kLongest)});
}

// ---- printing ----

bool WritePages(const std::vector<PartDrawing>& pages, const plot::Paper& paper, const std::filesystem::path& file) {
  const PX_DBHEAD front = DrawingHead();
  plot::Environment environment(plot::Environment::kPrinter, front);
  const auto styles = std::make_unique<PX_STYLES>();
  const PX_DRAWPARAM look = plot::LookOf(environment, front.styles, *styles);
  plot::PdfSheet sheet(paper, "拾い出し集計"_sj);
  for (const PartDrawing& page : pages) {
    if (&page != pages.data()) sheet.NextPage();
    const PX_DBHEAD& info = *(*page).info;
    const double fitting = std::min(paper.width / info.paperWidth, paper.height / info.paperHeight);
    const plot::Placement placement{.scale = std::min(1.0, fitting)};
    plot::DrawPlaced(*page, plot::Place(look, *page, sheet.Where(), placement), sheet.Canvas());
  }
  return sheet.Write(file);
}

bool Print(const std::vector<PartDrawing>& pages, const plot::ChosenPrinter& printer, const std::string& name) {
  const PX_DBHEAD& info = *(*pages[0]).info;
  const plot::Paper paper = printer.PaperFor(info.paperWidth, info.paperHeight);
  const bool toFile = name == platform::kPdfFile;
  QTemporaryFile passing;  // to the printer
  std::filesystem::path file;
  if (toFile) {
    const std::vector<std::string> files =
        platform::AskForFiles("PDFファイルの保存"_sj, "PDFファイル (*.pdf)"_sj, platform::FileWish::Save);
    if (files.empty()) return false;
    file = platform::PathOf(files[0]);
  } else if (passing.open()) {
    file = passing.fileName().toStdString();
  }
  if (!WritePages(pages, paper, file)) {
    Warn(platform::NameOf(file) + "\nに書き込めません。"_sj, kCaption);
    return false;
  }
  if (toFile) return true;
  const platform::PrintResult sent = printer.Print(name, file, "拾い出し集計"_sj);
  if (sent.job == 0) Warn(sent.reason, kCaption);
  return sent.job != 0;
}

}  // namespace

bool EditTargets(std::vector<TakeoffTarget>& targets, const char* keepsLinesApart, int& lineTypesApart) {
  constexpr std::size_t kInColumn = 15;
  constexpr int kFirstId = 1100;
  std::vector<int> chosen;
  int isApart = lineTypesApart;
  for (const TakeoffTarget& target : targets) chosen.push_back(target.state == 1);
  std::vector<Row> columns;
  for (std::size_t first = 0; first < targets.size(); first += kInColumn) {
    std::vector<Row> column;
    for (std::size_t i = first; i < std::min(first + kInColumn, targets.size()); ++i) {
      column.push_back(Check(kFirstId + static_cast<int>(i), targets[i].name, chosen[i]));
    }
    columns.push_back(Box(nullptr, std::move(column)));
  }
  Dialog window("集計対象の設定"_sj, {Note("図面上から集計する際に対象とする項目を選択してください"_sj),
                                      Beside(std::move(columns)), Check(1003, keepsLinesApart, isApart), OkCancel()});
  window.On(1003, [&] { lineTypesApart = isApart; });  // at once, whatever becomes of the targets
  if (window.Run() != 1) return false;
  for (std::size_t i = 0; i < targets.size(); ++i) targets[i].state = chosen[i];
  return true;
}

bool EditTable(const TakeoffTable& table, std::span<const TakeoffRow> rows, TakeoffHeading& heading) {
  constexpr QSize kPicture(300, 220);
  const auto show = [&](PX_DB& picture) {
    constexpr std::size_t kSeen = 12;  // the look tells more than the number
    PartDrawing::Of(table.Draw(rows.first(std::min(rows.size(), kSeen)), heading)).Show(picture, {});
  };
  Dialog window("表作成"_sj,
                {Beside({Preview(1001, kPicture, show),
                         Box(nullptr, {List(1002, "表タイプ"_sj, heading.upwards, {"上から下へ"_sj, "下から上へ"_sj}),
                                       HeadingRows(heading)})}),
                 OkCancel()});
  return window.Run() == 1;
}

void PrintForm(const TakeoffTable& table, std::span<const TakeoffRow> rows, TakeoffHeading& heading,
               std::string& printerName, const std::filesystem::path& optionsFile) {
  constexpr const char* kOptions = "PRINTER";
  constexpr QSize kPicture(240, 340);
  platform::IniFile stored(optionsFile);
  plot::ChosenPrinter printer;
  for (const auto& [option, value] : stored.Read(kOptions)) printer.options[option] = value;
  std::string name = printerName;  // until he agrees
  printer.Find(name);
  std::vector<std::string> printers = platform::PrinterNames();
  printers.insert(printers.begin(), plot::kNoPrinter);
  std::string chosen = printer.printer ? name : plot::kNoPrinter;

  const auto hasPrinter = [&] {
    if (!printer.printer) Warn("プリンタを選択して下さい"_sj, kCaption);
    return printer.printer.has_value();
  };
  const auto changeOptions = [&] {
    if (!hasPrinter()) return;
    printer.ChangeOptions(name);
    printerName = name;
    if (!stored.Write(kOptions, {printer.options.begin(), printer.options.end()})) {
      Warn("プリンタ情報を保存することができませんでした。"_sj, kCaption);
    }
  };
  Dialog window(
      "帳票印刷"_sj,
      {Beside({Preview(1014, kPicture, [&](PX_DB& picture) { table.Pages(rows, heading).front().Show(picture, {}); }),
               Box(nullptr, {Box("プリンタ"_sj, {Beside({Choose(1002, "", chosen, printers),
                                                         Button(1001, "設定"_sj, changeOptions)})}),
                             HeadingRows(heading)})}),
       OkCancel("印刷"_sj)});
  window.On(1002, [&] {
    name = chosen == plot::kNoPrinter ? "" : chosen;
    printer.options.clear();
    printer.Find(name);
  });
  window.Accepts(hasPrinter);
  if (window.Run() != 1) return;
  printerName = name;
  Print(table.Pages(rows, heading), printer, name);
}
