// Files through which an outside program starts this one for a task, and hears of the result. Both sides write to the
// user's folder; an order may also lie in the program's.
#include <fstream>

#include "main/system/system.h"

namespace {

constexpr struct {
  int order;  // as "to_cad.atr" holds it
  int task;
} kTasks[] = {{1, 99}, {2, 0}, {3, 1}, {4, 2}, {5, 3}, {6, 4}, {7, 5}, {10, 10}};

void WriteEmpty(std::string_view name, int dataKind) { std::ofstream(MakeUserFile(name, dataKind), std::ios::trunc); }

}  // namespace

int ReadLinkStartMode() {
  constexpr const char* kOrderFile = "to_cad.atr";
  int order = 0;
  for (const std::filesystem::path& path :
       {MakeUserFile(kOrderFile, kSettingsData), GetInstalledFile(kOrderFile, kSettingsData)}) {
    if (std::ifstream(path) >> order) break;
  }
  for (const auto& [known, task] : kTasks) {
    if (known != order) continue;
    if (order <= 2) WriteEmpty("hiroisyuukei.csv", kElectricalData);
    return task;
  }
  return -1;
}

void TouchFromCadAtr() { WriteEmpty("from_cad.atr", kSettingsData); }
