// cadscript [--moved DISTANCE] [--by-hand] FILE…: starts the real program without a display and does what a user would
// do, line by line. With a distance all of it happens that far from the origin; by hand, clicks come a little beside
// the points that they mean.
#include <QCoreApplication>
#include <QTimer>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include <sys/wait.h>
#include <unistd.h>

#include "cadscript/runner.h"
#include "main/program/program.h"

namespace {

std::filesystem::path script;
Manner manner;
int crashes = 0;  // that the script has asked for

void StartRunner() {
  QTimer::singleShot(0, [] { new Runner(script, manner, crashes); });  // lives until it ends the process
}

// Gives how the program ended, as waitpid does.
int RunProgramIn(const char* folder, const char* file) {
  const pid_t child = fork();
  if (child == 0) {
    script = std::filesystem::absolute(file);
    std::filesystem::current_path(folder);
    for (const char* place : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR", "HOME"})
      setenv(place, folder, 1);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    setenv("CUPS_SERVER", "/nowhere", 0);                        // there is no printer but the PDF file
    setenv("SANE_CONFIG_DIR", script.parent_path().c_str(), 0);  // no scanner but what stands there
    qAddPreRoutine(StartRunner);
    char name[] = "NorvoCad";
    char* arguments[] = {name, nullptr};
    RunProgram(1, arguments);
    std::fprintf(stderr, "%s: the program ended before the script\n", file);
    std::_Exit(1);
  }
  int status = 1;
  if (child > 0) waitpid(child, &status, 0);
  return status;
}

// Each script has a program and an empty user folder of its own.
int RunScript(const char* file) {
  char folder[] = "/tmp/cadscript-XXXXXX";
  if (mkdtemp(folder) == nullptr) return 1;
  int status = 0;
  for (crashes = 0;; ++crashes) {
    status = RunProgramIn(folder, file);
    if (!WIFEXITED(status) || WEXITSTATUS(status) != Runner::kCrashed) break;
  }
  std::filesystem::remove_all(folder);
  if (WIFSIGNALED(status)) std::fprintf(stderr, "%s: the program crashed, signal %d\n", file, WTERMSIG(status));
  return WIFEXITED(status) ? WEXITSTATUS(status) : 1;
}

}  // namespace

int main(int argc, char** argv) {
  int first = 1;
  for (; first < argc && argv[first][0] == '-'; ++first) {
    const std::string_view option = argv[first];
    if (option == "--by-hand") {
      manner.byHand = true;
    } else if (option == "--moved" && first + 1 < argc) {
      manner.moved = std::atof(argv[++first]);
    } else {
      first = argc;
    }
  }
  if (argc <= first) {
    std::fprintf(stderr, "cadscript [--moved DISTANCE] [--by-hand] FILE…\n");
    return 2;
  }
  int failed = 0;
  for (int i = first; i < argc; ++i) failed += RunScript(argv[i]) != 0;
  return failed == 0 ? 0 : 1;
}
