// What one run of 印刷 works on: the set-up in use, and what of the drawing goes where on the paper.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "lib/plot/chosen_printer.h"
#include "lib/plot/environment.h"
#include "lib/plot/log.h"

struct SetUp {
  std::string name;
  std::string printer;  // as the list of set-ups shows it
};

struct PrintRun : plot::ChosenPrinter {
  explicit PrintRun(PX_DB& db) : drawing(db), environment(plot::Environment::kPrinter, *db.info) {}

  PX_DB& drawing;

  std::array<SetUp, 5> setUps;
  int number = 1;  // of the one in use, from 1 on
  plot::Environment environment;

  int fits = 1;      // the paper; otherwise the scale is given
  double ratio = 1;  // of the output to the drawing's scale
  int hasRange = 0;
  DRECT range{};
  int hasOrigin = 0;
  DPOINT origin{};  // comes to the middle of the paper
  int isCentred = 0;

  std::string& PrinterName() { return environment.Text("PLOTTER", 2); }
  plot::Paper Paper() const { return PaperFor(drawing.info->paperWidth, drawing.info->paperHeight); }
  plot::Log Log() { return plot::Log(environment); }
  std::string Caption() const { return platform::Format("ﾌﾟﾛｯﾀ出力%d"_sj, number); }
  plot::Placement Placement();
};

// ---- the files of the set-ups, in the user's folder ----

void ReadSetUps(PrintRun& run);  // names, and which is in use; the number may be one that does not exist
bool WriteSetUps(PrintRun& run);
void ReadSetUp(PrintRun& run);  // the one in use, with its printer
bool WriteSetUp(PrintRun& run);

// ---- windows ----

void ChangeSettings(PrintRun& run);
void ChooseSetUp(PrintRun& run);

enum class Wish { Leave, Range, Origin, SetUp };
Wish AskWhatToPrint(PrintRun& run);  // prints and shows previews itself

// ---- output ----

bool Print(PrintRun& run);  // says why when nothing came out
void ShowPreview(PrintRun& run);
