#include "app/jwwio/line_types.h"

#include "lib/shared/plugin_frame.h"
#include "lib/shared/settings_file.h"
#include "lib/widgets/widgets.h"
#include "platform/data_folder.h"
#include "platform/ini.h"

namespace {

constexpr const char* kFile = "JwwLtype.ini";
constexpr const char* kSection = "JwwIn";
constexpr int kCount = 64;

const platform::DataFolder& Folder() {
  static const platform::DataFolder folder("SETTEI");
  return folder;
}

// "\"DASH\",3": a name and a line type.
std::optional<jww::LineTypeRow> RowOf(const std::string& text) {
  const std::size_t comma = text.rfind(',');
  if (comma == std::string::npos || text.find(',', text.find('"', 1) + 1) != comma) return std::nullopt;
  std::string name(platform::Trimmed(std::string_view(text).substr(0, comma)));
  if (name.size() >= 2 && name.front() == '"' && name.back() == '"') name = name.substr(1, name.size() - 2);
  return jww::LineTypeRow{name, std::atoi(text.c_str() + comma + 1)};
}

}  // namespace

jww::LineTypeMap ReadLineTypes(bool isFactory) {
  const platform::IniFile file(isFactory ? Folder().Installed(kFile) : Folder().Find(kFile));
  jww::LineTypeMap rows;
  for (int code = 0; code < kCount; ++code) {
    if (const auto row = RowOf(file.Get(kSection, std::to_string(code)))) rows[code] = *row;
  }
  return rows;
}

void EditLineTypes() {
  using namespace rows;
  constexpr int kRows = 10;
  const jww::LineTypeMap factory = ReadLineTypes(true);
  jww::LineTypeMap map = ReadLineTypes();
  std::vector<int> codes;
  for (const auto& [code, row] : map) codes.push_back(code);

  // Ten of them at a time; the pickers hold what is shown.
  int first = 0, shown[kRows]{};
  const int last = std::max(static_cast<int>(codes.size()) - kRows, 0);
  const auto rowAt = [&](int i) -> jww::LineTypeRow* {
    const auto place = static_cast<std::size_t>(first + i);
    return place < codes.size() ? &map[codes[place]] : nullptr;
  };
  const auto show = [&] {
    for (int i = 0; i < kRows; ++i) shown[i] = rowAt(i) != nullptr ? std::max(rowAt(i)->lineType, 0) : 0;
  };
  std::vector<Row> list;
  for (int i = 0; i < kRows; ++i) {
    const auto caption = [=]() -> std::string {
      const jww::LineTypeRow* const row = rowAt(i);
      return row == nullptr
                 ? ""
                 : platform::Format("%2d  %s", codes[static_cast<std::size_t>(first + i)], row->name.c_str());
    };
    list.push_back(Visible([=] { return rowAt(i) != nullptr; }, Picker(1010 + i, caption, Pick::LineType, shown[i])));
  }
  list.push_back(Beside({Enabled([&] { return first > 0; }, Button(1025, "▲"_sj)),
                         Enabled([&] { return first < last; }, Button(1026, "▼"_sj)), Button(1023, "初期化"_sj)}));
  list.push_back(OkCancel());
  show();
  Dialog window("線種の設定"_sj, std::move(list));
  const auto go = [&](int way) {
    first = std::clamp(first + way, 0, last);
    show();
    window.Refresh();
  };
  for (int i = 0; i < kRows; ++i) {
    window.On(1010 + i, [&, i] {
      if (rowAt(i) != nullptr) rowAt(i)->lineType = shown[i];
    });
  }
  window.On(1025, [&] { go(-kRows); });
  window.On(1026, [&] { go(kRows); });
  window.On(1023, [&] {
    map = factory;
    go(0);
  });
  if (window.Run() != 1) return;
  const SettingsFile file(platform::Format("SETTEI/%s", kFile));
  for (const auto& [code, row] : map) {
    file.Set(kSection, std::to_string(code).c_str(), platform::Format("\"%s\",%d", row.name.c_str(), row.lineType));
  }
}

extern "C" EXPORTED void LoadJwwOption(platform::WindowId owner, platform::WindowId /*parent*/) {
  ServeOwner(owner);
  EditLineTypes();
}
