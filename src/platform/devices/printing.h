// The printers that the desktop knows, and how a finished PDF is handed to one. All texts are code page 932.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/export.h"
#include "platform/text.h"

namespace platform {

// Ends every list of printers: a file in place of sheets. It takes paper of any size; the first is the drawing's own,
// which has no name and no size here.
inline constexpr const char* kPdfFile = "PDFファイル"_sj;

struct PrinterPaper {
  std::string name;     // as the printer calls it: "iso_a4_210x297mm"
  std::string caption;  // as people do
  double width = 0;     // millimetres, upright
  double height = 0;
  double left = 0, top = 0, right = 0, bottom = 0;  // what the printer cannot reach
};

struct PrinterOption {  // what a job may ask for besides its paper
  struct Choice {
    std::string value;
    std::string caption;
  };
  std::string name;  // "sides"
  std::string caption;
  std::vector<Choice> choices;
  std::string preset;  // the value that holds unless a job says otherwise
};

struct Printer {
  std::string port;  // where it is connected
  std::vector<PrinterPaper> papers;
  std::string paper;  // that lies in it
  std::vector<PrinterOption> options;
};

EXPORTED std::vector<std::string> PrinterNames();  // the user's own default first
EXPORTED std::optional<Printer> FindPrinter(const std::string& name);
EXPORTED bool PrintersAnswer();  // false: the last question was in vain, and nobody knows which there are

// What a job asks for: "media" and the printer's options.
using JobOptions = std::map<std::string, std::string>;

struct PrintResult {
  int job = 0;         // its number; 0: the printer did not take it
  std::string reason;  // why not
};
// The sheet keeps its size; one that lies across is turned.
EXPORTED PrintResult PrintPdf(const std::string& printer, const std::filesystem::path& file, const std::string& title,
                              const JobOptions& options);

}  // namespace platform
