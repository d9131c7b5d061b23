#include "app/cmdarch/style_window.h"

#include "lib/shared/figures.h"
#include "lib/widgets/widgets.h"

bool AskForStyle(const std::vector<StyleRow>& rows, const std::function<std::vector<PX_ELEMENT>()>& sample) {
  std::vector<rows::Row> window{rows::Preview(1030, {200, 120}, [&](PX_DB& drawing) {
    for (const PX_ELEMENT& line : sample()) rows::Draw(drawing, line);
  })};
  for (const StyleRow& row : rows) {
    window.push_back(rows::Beside({rows::Picker(row.typeId, row.caption, rows::Pick::LineType, row.look.type),
                                   rows::Colour(row.colourId, "", row.look.colour)}));
  }
  window.push_back(rows::OkCancel());
  return Dialog("スタイル"_sj, window).Run() == 1;
}

void KeepChanged(const char* section, const std::vector<Parameter>& before, const std::vector<Parameter>& now) {
  const SettingsFile file = ArchitectureSettings();
  for (std::size_t i = 0; i < now.size(); ++i) {
    if (now[i].integer == nullptr || *now[i].integer == *before[i].integer) continue;
    file.Set(section, now[i].key, std::to_string(*now[i].integer));
  }
}
