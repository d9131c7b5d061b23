#include "app/cmdraster/layer_widths.h"

#include <QListWidget>

#include "lib/cadapi/cadapi.h"
#include "lib/plot/environment.h"
#include "lib/widgets/widgets.h"
#include "platform/fonts.h"
#include "platform/ini.h"
#include "platform/modules.h"

using namespace rows;

namespace {

constexpr int kNamedLayers = 256;  // those beyond have no width of their own
constexpr const char* kSection = "LAYER";

platform::IniFile File() { return platform::IniFile(platform::UserFolder() / "vars_lay.ini"); }

// Without signs that mean something else in the file.
std::string KeyOf(const char* group, const char* name) {
  std::string key(platform::Trimmed(platform::Format("%-10s-%-20s", group, name)));
  std::ranges::replace(key, '=', '-');
  if (key.starts_with('[') || key.starts_with(';')) key.front() = '(';
  return key;
}

std::string RowOf(const LayerWidth& row) {
  const std::string width = row.width > 0 ? platform::Format("%5.3f", row.width) : plot::kOwnWidth;
  return platform::Format("%3d  %-32s  %s", row.layer + 1, row.name.c_str(), width.c_str());
}

}  // namespace

std::vector<LayerWidth> ReadLayerWidths() {
  PX_BITS<kLayers> used{};
  KoLAYER_CHK(&used);
  PX_LAYERINFO layers{};
  KoGET_DB_LAY(&layers);
  used.Set(layers.current);
  const platform::IniFile file = File();
  std::vector<LayerWidth> widths;
  for (int layer = 0; layer < kNamedLayers; ++layer) {
    if (!used.Has(layer)) continue;
    char name[257] = "";
    char group[257] = "";
    KoGetLayName(layer, name, group);
    const std::string key = KeyOf(group, name);
    widths.push_back({layer, key, std::max(0.0, file.GetReal(kSection, key, 0))});
  }
  return widths;
}

bool WriteLayerWidths(const std::vector<LayerWidth>& widths) {
  platform::IniFile file = File();
  platform::IniFile::Section values = file.Read(kSection);
  for (const LayerWidth& row : widths) {
    const auto known = std::ranges::find(values, row.name, &platform::IniFile::Section::value_type::first);
    auto& value = known != values.end() ? *known : values.emplace_back(row.name, "");
    value.second = platform::Format("%g", row.width);
  }
  return file.Write(kSection, values);
}

void ChangeLayerWidths(std::vector<LayerWidth>& widths) {
  constexpr const char* kOffered[] = {plot::kOwnWidth, "0.10", "0.20", "0.30", "0.40", "0.50", "0.60", "0.70", "0.80",
                                      "0.90",          "1.00", "1.20", "1.40", "1.60", "1.80", "2.00", "2.50", "3.00"};
  std::vector<LayerWidth> changed = widths;
  QListWidget list;
  list.setSelectionMode(QAbstractItemView::ExtendedSelection);
  list.setFont(platform::FontOf("ＭＳ ゴシック"_sj, 14));  // so that the widths stand below each other
  list.setMinimumSize(420, 300);
  for (const LayerWidth& row : changed) list.addItem(platform::ToQt(RowOf(row)));
  std::string width = plot::kOwnWidth;
  const auto apply = [&](bool toAll) {
    return [&, toAll] {
      for (int i = 0; i < list.count(); ++i) {
        if (!toAll && !list.item(i)->isSelected()) continue;
        LayerWidth& row = changed[static_cast<std::size_t>(i)];
        row.width = std::clamp(std::atof(width.c_str()), 0.0, 100.0);
        list.item(i)->setText(platform::ToQt(RowOf(row)));
      }
    };
  };
  Dialog window("レイヤと線幅"_sj,
                {Own(1001, list),
                 Beside({ComboText(1042, "線幅(mm)"_sj, width, 10, kOffered), Button(1033, "設定"_sj, apply(false)),
                         Button(1004, "すべてに設定"_sj, apply(true))}),
                 OkCancel("OK", "取消"_sj)});
  if (window.Run() == 1) widths = changed;
}
