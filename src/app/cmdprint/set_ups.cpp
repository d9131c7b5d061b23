// Five set-ups are kept: "print2.ini" lists them, "printer1.def" and so on hold their settings, "printer1.dev" what is
// asked of their printers.
#include "app/cmdprint/print_run.h"
#include "platform/files.h"
#include "platform/modules.h"

namespace {

// Keeps the set-ups as lines of text in the user's folder. ReadSetUps has to come first, as it
// settles run.number, from which this function makes the file names for ReadSetUp and WriteSetUp:
// number 2 leads to "printer2.def". A file that can't be read counts as empty, so a first start
// goes through the same code as any other.
std::filesystem::path FileOf(const PrintRun& run, const char* extension) {
  return platform::UserFolder() / platform::Format("printer%d.%s", run.number, extension);
}

std::filesystem::path ListFile() { return platform::UserFolder() / "print2.ini"; }

bool Write(const std::filesystem::path& file, const std::string& text) {
  platform::FileWriter writer(file);
  // Commit comes only after the whole text was taken, and a failure of either is reported as
  // false.
  return writer.Write(text.data(), text.size()) && writer.Commit();
}

// Calls `use` with what stands before and behind the first "=" of each line.
template <class Use>
void ForEachValue(const std::filesystem::path& file, const Use& use) {
  const std::string text = platform::ReadFile(file).value_or("");
  for (std::size_t begin = 0; begin < text.size();) {
    const std::size_t end = std::min(text.find('\n', begin), text.size());
    const std::string_view line = platform::Trimmed(std::string_view(text).substr(begin, end - begin));
    // A line without "=" is all name and has an empty value; "a=b=c" gives "a" and "b=c".
    const std::size_t sign = std::min(line.find('='), line.size());
    use(std::string(line.substr(0, sign)), std::string(line.substr(std::min(sign + 1, line.size()))));
    begin = end + 1;
  }
}

}  // namespace

void ReadSetUps(PrintRun& run) {
  std::size_t line = 0;
  // Stays 0 when the list is missing or its number unreadable, and then a new list with number 1
  // is written. A number that is too high is left for the caller to judge.
  run.number = 0;
  ForEachValue(ListFile(), [&](const std::string&, const std::string& value) {
    if (line == 0) run.number = std::atoi(value.c_str());
    // The place of a line counts, not its name: the first holds the number, the next five the
    // set-ups. Further lines are ignored.
    if (line > 0 && line <= run.setUps.size()) {
      const std::size_t comma = std::min(value.find(','), value.size());
      run.setUps[line - 1] = {value.substr(0, comma), value.substr(std::min(comma + 1, value.size()))};
    }
    ++line;
  });
  if (run.number >= 1) return;
  run.number = 1;
  WriteSetUps(run);
}

bool WriteSetUps(PrintRun& run) {
  std::string text = platform::Format("PLOTTER NUMBER=%d\n", run.number);
  for (std::size_t i = 0; i < run.setUps.size(); ++i) {
    SetUp& setUp = run.setUps[i];
    // Changes the set-up itself and not just the text, so the window shows the same as the file.
    if (setUp.printer.empty()) setUp.printer = plot::kNoPrinter;
    text += platform::Format("PLOTTER%zu=%s,%s\n", i + 1, setUp.name.c_str(), setUp.printer.c_str());
  }
  return Write(ListFile(), text);
}

void ReadSetUp(PrintRun& run) {
  run.environment.Read(platform::ReadFile(FileOf(run, "def")).value_or(""));
  // ForEachValue only adds, so requests of the set-up used before would otherwise remain.
  run.options.clear();
  ForEachValue(FileOf(run, "dev"), [&](const std::string& name, const std::string& value) {
    if (!name.empty()) run.options[name] = value;
  });
  // Has to follow the reading of the environment, which holds the printer's name.
  run.Find(run.PrinterName());
}

bool WriteSetUp(PrintRun& run) {
  // Reaches the list file only through WriteSetUps, which therefore has to be called afterwards.
  run.setUps[static_cast<std::size_t>(run.number - 1)].printer = run.PrinterName();
  std::string options;
  for (const auto& [name, value] : run.options) options += name + '=' + value + '\n';
  return Write(FileOf(run, "def"), run.environment.Write()) && Write(FileOf(run, "dev"), options);
}
