#include "app/cmdelec/symbols/materials.h"

#include "lib/shared/message_boxes.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"

namespace {

constexpr std::size_t kLongest = 40;

using Fields = std::array<std::string, 4>;

// A comma is never the second half of a character.
Fields Split(std::string_view line) {
  Fields fields;
  for (std::string& field : fields) {
    const std::size_t comma = std::min(line.find(','), line.size());
    field = platform::Trimmed(line.substr(0, comma));
    field.resize(platform::WholeLength(field, kLongest));
    line.remove_prefix(std::min(comma + 1, line.size()));
  }
  return fields;
}

template <class Act>
void ForEachLine(const std::filesystem::path& file, Act act) {
  const std::string text = platform::ReadFile(file).value_or("");
  for (std::string_view rest = text; !rest.empty();) {
    const std::size_t end = std::min(rest.find('\n'), rest.size());
    const std::string_view line = platform::Trimmed(rest.substr(0, end));
    if (!line.empty() && !act(line)) return;
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
}

template <class IsWanted>
std::vector<std::string> Collect(const std::vector<Material>& rows, std::string Material::*what, IsWanted isWanted) {
  std::vector<std::string> texts;
  for (const Material& row : rows) {
    if (isWanted(row) && std::ranges::find(texts, row.*what) == texts.end()) texts.push_back(row.*what);
  }
  return texts;
}

}  // namespace

// ---- the catalogue ----

MaterialCatalogue::MaterialCatalogue(const platform::DataFolder& masters) {
  std::string maker;
  ForEachLine(masters.Find("zairyou.csv"), [&](std::string_view line) {
    const Fields fields = Split(line);
    if (fields[0] == "#$$" && fields[1] == "0") {  // switched off
      rows_.clear();
      return false;
    }
    if (fields[0] == "#$") {
      maker = fields[1] == "メーカー名"_sj ? "" : fields[1];
    } else if (!line.starts_with('#') && !maker.empty()) {
      rows_.push_back({maker, fields[0], fields[1]});
    }
    return true;
  });
  if (!rows_.empty()) rows_.insert(rows_.begin(), Material());  // for a symbol that stands for itself
}

std::vector<std::string> MaterialCatalogue::Makers() const {
  return Collect(rows_, &Material::maker, [](const Material&) { return true; });
}

std::vector<std::string> MaterialCatalogue::Products(std::string_view maker) const {
  return Collect(rows_, &Material::product, [&](const Material& row) { return row.maker == maker; });
}

std::vector<std::string> MaterialCatalogue::Standards(std::string_view maker, std::string_view product) const {
  return Collect(rows_, &Material::standard,
                 [&](const Material& row) { return row.maker == maker && row.product == product; });
}

// ---- what was chosen ----

ChosenMaterials::ChosenMaterials(const platform::DataFolder& masters, std::string_view master) : folder_(masters) {
  constexpr int kVersion = 1;
  const std::size_t dot = std::min(master.rfind('.'), master.size());
  file_ = std::string(master.substr(0, dot)) + "_zai" + std::string(master.substr(dot));
  const std::filesystem::path path = folder_.Find(file_);
  ForEachLine(path, [&](std::string_view line) {
    if (line.starts_with("$VER") && std::atoi(std::string(line.substr(4)).c_str()) != kVersion) {
      Warn(platform::Format("%s のファイルバージョンが違います"_sj, platform::NameOf(path).c_str()),
           "マスタファイル読み取りエラー"_sj);
      return false;
    }
    if (line.starts_with('#') || line.starts_with('$')) return true;
    const Fields fields = Split(line);
    choices_.push_back({fields[0], {fields[1], fields[2], fields[3]}});
    return true;
  });
}

Material ChosenMaterials::Of(std::string_view code) const {
  const auto choice = std::ranges::find(choices_, code, &Choice::code);
  return choice != choices_.end() ? choice->material : Material();
}

bool ChosenMaterials::Set(std::string_view code, const Material& material) {
  auto choice = std::ranges::find(choices_, code, &Choice::code);
  if (choice == choices_.end()) choice = choices_.insert(choice, {std::string(code), {}});
  choice->material = material;
  std::string text = "$VER1\n";
  for (const auto& [own, chosen] : choices_) {
    text += own + ',' + chosen.maker + ',' + chosen.product + ',' + chosen.standard + '\n';
  }
  platform::FileWriter writer(folder_.Own(file_));
  return writer.Write(text.data(), text.size()) && writer.Commit();
}

bool AskForMaterial(MaterialCatalogue catalogue, Material& material) {
  catalogue.Add(material);  // what it has no longer is shown, too
  Dialog window("材料詳細"_sj,
                {rows::Choose(1006, "メーカー名"_sj, material.maker, [&] { return catalogue.Makers(); }),
                 rows::Choose(1011, "品名"_sj, material.product, [&] { return catalogue.Products(material.maker); }),
                 rows::Choose(1008, "規格"_sj, material.standard,
                              [&] { return catalogue.Standards(material.maker, material.product); }),
                 rows::OkCancel()});
  return window.Run() == 1;
}
