// Changes good files at random and has them read. A file that takes the reader on a new way is changed further. The
// file at hand stays on the disk when the reader fails.
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>
#include <string>
#include <vector>

#include "fuzz.h"

namespace {

// When the time is over, SIGALRM ends the whole process, so a reader that hangs leaves its file
// behind just as a crash does.
constexpr unsigned kMostSecondsEach = 5;

class Changer {
 public:
  explicit Changer(unsigned seed) : random_(seed) {}

  // Needs at least one file. The reference holds until files grows, which main does only after
  // Change has returned.
  const std::string& Pick(const std::vector<std::string>& files) { return files[Below(files.size())]; }

  std::string Change(std::string file, const std::string& other) {
    // Erasing and cutting can empty the file, and Place needs at least one byte, so emptiness is
    // checked before each change.
    for (std::size_t times = 1 + Below(4); times > 0 && !file.empty(); --times) ChangeOnce(file, other);
    return file;
  }

 private:
  std::size_t Below(std::size_t end) { return end == 0 ? 0 : random_() % end; }

  // Half of the time near the end, where the elements stand behind a large head.
  std::size_t Place(const std::string& file) {
    const std::size_t reach = Below(2) == 0 ? std::min<std::size_t>(file.size(), 4096) : file.size();
    return file.size() - 1 - Below(reach);
  }

  void ChangeOnce(std::string& file, const std::string& other) {
    static constexpr std::int32_t kNumbers[] = {0, 1, -1, 2, 16, 127, 255, 256, 0x7FFF, 0xFFFF, 0x7FFFFFFF, 1 << 31};
    static constexpr double kReals[] = {1e300, -1e300, 1e100, 1e22, -1e15, 1e9, 1e5, 0, 1e-9, 1e-300};
    const std::size_t at = Place(file);
    // Between 1 and 256 bytes, but never past the end, so the copies below stay inside the file.
    const std::size_t size = std::min(file.size() - at, 1 + Below(Below(2) == 0 ? 8 : 256));
    // 7 and 8 both reach the default, so reals are written twice as often as any other change is
    // made.
    switch (Below(9)) {
      case 0: file[at] = static_cast<char>(file[at] ^ 1 << Below(8)); break;
      case 1: file[at] = static_cast<char>(random_()); break;
      case 2: std::memcpy(&file[at], &kNumbers[Below(std::size(kNumbers))], std::min<std::size_t>(size, 4)); break;
      case 3: file.erase(at, size); break;
      case 4: file.insert(at, file.substr(Place(file), size)); break;
      case 5: file.replace(at, size, other, Below(other.size()), size); break;
      case 6: file.resize(at); break;
      default: std::memcpy(&file[at], &kReals[Below(std::size(kReals))], std::min<std::size_t>(file.size() - at, 8));
    }
  }

  std::mt19937 random_;
};

// Whether the reader went where it had never been.
bool TellsNews() {
  static std::vector<std::uint64_t> known(Ways().size());
  bool news = false;
  for (std::size_t i = 0; i < known.size(); ++i) {
    // Known bits 0101 and a run with 0110 give the new bit 0010. The loop does not stop at the
    // first find, because every word has to be remembered and cleared for the next run.
    news = news || (Ways()[i] & ~known[i]) != 0;
    known[i] |= Ways()[i];
    Ways()[i] = 0;
  }
  return news;
}

}  // namespace

int main(int count, char** arguments) {
  const int seconds = count > 1 ? std::atoi(arguments[1]) : 60;
  const unsigned seed = count > 2 ? static_cast<unsigned>(std::atoi(arguments[2])) : std::random_device()();
  // The last 0 keeps a value that the environment already has.
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  const std::string path = "/dev/shm/fuzz-" + std::to_string(getpid());
  std::printf("seed %u; a file that fails stays as %s\n", seed, path.c_str());
  // A crash would lose buffered output, and with it the seed and the path.
  std::fflush(stdout);

  const auto run = [&](const std::string& file) {
    // The temporary stream closes at the end of this statement, so the file is complete before
    // Read opens it.
    std::ofstream(path, std::ios::binary) << file;
    alarm(kMostSecondsEach);
    Read(path.c_str());
    alarm(0);
    return TellsNews();
  };
  std::vector<std::string> files;
  for (const auto& entry : std::filesystem::directory_iterator(SEEDS)) {
    std::ifstream stream(entry.path(), std::ios::binary);
    files.emplace_back(std::istreambuf_iterator<char>(stream), std::istreambuf_iterator<char>());
    // Running the seeds first makes their ways known, so only changes that lead beyond them are
    // kept.
    run(files.back());
  }
  Changer changer(seed);
  long runs = 0;
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
  for (; std::chrono::steady_clock::now() < end; ++runs) {
    std::string file = changer.Change(changer.Pick(files), changer.Pick(files));
    if (run(file)) files.push_back(std::move(file));
  }
  std::printf("%ld files read, %zu of them on new ways\n", runs, files.size());
  std::filesystem::remove(path);
}
