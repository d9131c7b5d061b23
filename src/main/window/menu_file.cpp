#include "main/window/menu_file.h"

#include <QMenuBar>

#include "main/server/pages.h"
#include "main/server/server.h"
#include "main/system/csv.h"
#include "main/system/system.h"
#include "main/window/definition_lines.h"
#include "main/window/main_frame.h"
#include "main/window/window.h"

namespace {

constexpr int kLabel = 99999;       // an item that only shows its text
constexpr int kAlwaysEnabled = -1;  // a mode: also without an entry in the registry
constexpr int kCascadeWindows = 1200;
constexpr int kShowViewport = 5151;  // a plug-in's; the other spaces are the program's own

// What a line says behind its keyword.
std::string_view Behind(std::string_view line, std::string_view keyword) {
  return platform::Trimmed(line.substr(keyword.size()));
}

bool ShowsViewport() {
  const PDBINFO* const document = CadWndInfo(GetCurrentCadWnd());
  return document != nullptr && document->spaceMode == kViewportSpace;
}

bool IsRegistered(int command) {
  std::string line;
  return GetCadSystem().commands.GetCmdLine(command, line) >= 0;
}

}  // namespace

int CMainMenu::Build(const std::filesystem::path& file, QMenuBar& bar) {
  if (!actions_.empty()) return 1;
  const auto lines = ReadDefinitionLines(file);
  if (!lines) return -1;

  std::vector<QMenu*> levels;  // null is the bar itself
  QMenu* created = nullptr;    // which the next BEGIN fills
  QMenu* current = nullptr;
  for (const std::string& line : *lines) {
    if (line.starts_with("POPUP")) {
      const QString caption = platform::ToQt(CCsvParser(Behind(line, "POPUP")).fields[0]);
      created = current == nullptr ? bar.addMenu(caption) : current->addMenu(caption);
      QObject::connect(created, &QMenu::aboutToShow, created, [this] { UpdateState(); });
    } else if (line.starts_with("BEGIN")) {
      levels.push_back(current);
      current = created;
    } else if (line.starts_with("END")) {
      if (levels.empty()) break;
      current = levels.back();
      levels.pop_back();
    } else if (line.starts_with("MENUITEM") && current != nullptr) {
      if (line.find("SEPARATOR") != std::string::npos) {
        current->addSeparator();
        continue;
      }
      const std::vector<std::string> fields = CCsvParser(Behind(line, "MENUITEM")).fields;
      const auto number = [&](std::size_t field) {
        return field < fields.size() ? std::atoi(fields[field].c_str()) : 0;
      };
      const int command = number(1);
      QAction* const action = current->addAction(platform::ToQt(fields[0]));
      action->setData(command);
      action->setEnabled(command != kLabel && (number(2) == kAlwaysEnabled || IsRegistered(command)));
      QObject::connect(action, &QAction::triggered, action, [command] { PostCommand(command); });
      actions_.push_back(action);
      if (command == kCascadeWindows) windowList_ = current;
    }
  }
  if (windowList_ != nullptr) {
    QObject::connect(windowList_, &QMenu::aboutToShow, windowList_, [this] { ListWindows(*windowList_); });
  }
  return 0;
}

void CMainMenu::UpdateState() {
  for (QAction* action : actions_) {
    if (action->data() == kShowViewport) {
      action->setCheckable(true);
      action->setChecked(ShowsViewport());
    }
    const OwnCommand* const command = FindOwnCommand(action->data().toInt());
    if (command == nullptr) continue;
    if (command->enabled != nullptr) action->setEnabled(command->enabled());
    if (command->checked != nullptr) {
      action->setCheckable(true);
      action->setChecked(command->checked());
    }
  }
}
