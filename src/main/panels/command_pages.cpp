#include "main/panels/command_pages.h"

#include "main/system/csv.h"
#include "main/system/def_file.h"
#include "platform/ui/message_box.h"

std::vector<CommandPage> ReadCommandPages(const std::filesystem::path& file) {
  const CDefFile definition(file);
  if (!definition.IsLoaded()) {
    platform::Ask(0, definition.ErrorText(), "エラー"_sj, platform::Icon::Warning);
    return {};
  }
  std::vector<CommandPage> pages;
  for (const std::string& title : definition.GetChildNames("PanelInfo")) {
    CommandPage page{title, {{}}};
    for (const std::string& item : definition.GetValueList("PanelInfo/" + title + "/data", "item")) {
      if (item == "\\n") {
        page.rows.emplace_back();
        continue;
      }
      const std::vector<std::string> fields = CCsvParser(item).fields;
      if (fields.size() >= 3) page.rows.back().push_back({fields[0], std::atoi(fields[1].c_str()), fields[2]});
    }
    pages.push_back(std::move(page));
  }
  return pages;
}
