// "バージョン情報": which program this is, and whose.
#include <QLabel>

#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/system/system.h"
#include "main/window/window.h"

using namespace rows;

void ShowVersion() {
  constexpr int kIconSize = 48;
  const ConfigData& config = GetCadSystem().config;
  QLabel icon;
  icon.setPixmap(MainFrameWidget()->windowIcon().pixmap(kIconSize));
  std::vector<Row> texts{Note(config.TT + " " + PROGRAM_VERSION)};
  for (const std::string& text : {config.USERNAME, config.COMPANY, config.COPYRIGHT}) {
    if (!text.empty() && text != ConfigData().USERNAME)
      texts.push_back(Note(text));  // question marks until it is given
  }
  Dialog window("バージョン情報"_sj, {Beside({Own(0, icon), Box(nullptr, texts)}), OkCancel("OK", nullptr)});
  window.Run();
}
