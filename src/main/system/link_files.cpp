// Files through which an outside program starts this one for a task, and hears of the result. Both sides write to the
// user's folder; an order may also lie in the program's.
#include <fstream>

#include "main/system/system.h"

namespace {

struct LinkTask {
  int order;  // as "to_cad.atr" holds it
  int task;
  LinkMode mode;
  int command = 0;
};

constexpr LinkTask kTasks[] = {
    {1, 99, LinkMode::Drawing},       {2, 0, LinkMode::Drawing},        {3, 1, LinkMode::Command, 20027},
    {4, 2, LinkMode::Command, 21220}, {5, 3, LinkMode::Command, 21221}, {6, 4, LinkMode::Command, 21222},
    {7, 5, LinkMode::Command, 21223}, {10, 10, LinkMode::Beside},
};

void WriteEmpty(std::string_view name, int dataKind) { std::ofstream(MakeUserFile(name, dataKind), std::ios::trunc); }

}  // namespace

int ReadLinkStartMode() {
  constexpr const char* kOrderFile = "to_cad.atr";
  int order = 0;
  for (const std::filesystem::path& path :
       {MakeUserFile(kOrderFile, kSettingsData), GetInstalledFile(kOrderFile, kSettingsData)}) {
    if (std::ifstream(path) >> order) break;
  }
  const auto* const task = std::ranges::find(kTasks, order, &LinkTask::order);
  if (task == std::end(kTasks)) return -1;
  if (task->mode == LinkMode::Drawing) WriteEmpty("hiroisyuukei.csv", kElectricalData);
  return task->task;
}

LinkMode LinkModeOf(int task) {
  const auto* const known = std::ranges::find(kTasks, task, &LinkTask::task);
  return known == std::end(kTasks) ? LinkMode::None : known->mode;
}

int LinkCommandOf(int task) {
  const auto* const known = std::ranges::find(kTasks, task, &LinkTask::task);
  return known == std::end(kTasks) ? 0 : known->command;
}

void TouchFromCadAtr() { WriteEmpty("from_cad.atr", kSettingsData); }
