/*
 * Reads the pages of the command panel from a definition file and writes them back.
 * ReadCommandPageTexts gives the entries as raw text, ReadCommandPages parses that result into
 * rows of buttons, and SaveCommandPageTexts stores the raw form, so that entries which are no
 * buttons are kept.
 */
#include "main/panels/command_pages.h"

#include "main/system/csv.h"
#include "main/system/def_file.h"
#include "main/system/system.h"
#include "platform/ui/message_box.h"

namespace {

constexpr std::string_view kEntry = "item";

std::string SectionOf(const std::string& title) { return "PanelInfo/" + title + "/data"; }

bool IsRead(const CDefFile& definition) {
  if (!definition.IsLoaded()) platform::Ask(0, definition.ErrorText(), "エラー"_sj, platform::Icon::Warning);
  return definition.IsLoaded();
}

}  // namespace

std::vector<CommandPageText> ReadCommandPageTexts(const std::filesystem::path& file) {
  const CDefFile definition(file);
  if (!IsRead(definition)) return {};
  std::vector<CommandPageText> pages;
  for (const std::string& title : definition.GetChildNames("PanelInfo")) {
    pages.push_back({title, definition.GetValueList(SectionOf(title), kEntry)});
  }
  return pages;
}

bool SaveCommandPageTexts(const std::vector<CommandPageText>& pages) {
  // Starts from the present settings and replaces the entries of the given pages; a page missing
  // from the argument is not touched.
  CDefFile definition(GetUserSettingsFile("CmdPanel.def", kBaseData));
  if (!IsRead(definition)) return false;
  for (const auto& [title, entries] : pages) definition.SetValueList(SectionOf(title), kEntry, entries);
  return definition.SaveIndented(MakeUserFile("CmdPanel.def", kBaseData));
}

std::vector<CommandPage> ReadCommandPages(const std::filesystem::path& file) {
  std::vector<CommandPage> pages;
  for (const auto& [title, entries] : ReadCommandPageTexts(file)) {
    // One empty row to begin with, so that rows.back() exists before the first row break.
    CommandPage page{title, {{}}};
    for (const std::string& entry : entries) {
      if (entry == kRowBreak) {
        page.rows.emplace_back();
        continue;
      }
      const std::vector<std::string> fields = CCsvParser(entry).fields;
      // A line with fewer than three fields makes no button, and a command without digits becomes
      // 0.
      if (fields.size() >= 3) page.rows.back().push_back({fields[0], std::atoi(fields[1].c_str()), fields[2]});
    }
    pages.push_back(std::move(page));
  }
  return pages;
}
