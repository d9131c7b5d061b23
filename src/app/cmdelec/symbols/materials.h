// Which product a symbol stands for. The catalogue offers makers, their products and specifications; what was chosen is
// kept for each symbol of a group.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/data_folder.h"

struct Material {
  std::string maker, product, standard;
  bool operator==(const Material&) const = default;
};

class MaterialCatalogue {
 public:
  explicit MaterialCatalogue(const platform::DataFolder& masters);
  bool IsThere() const { return !rows_.empty(); }
  void Add(const Material& row) { rows_.push_back(row); }

  // Each once, in the order of the catalogue.
  std::vector<std::string> Makers() const;
  std::vector<std::string> Products(std::string_view maker) const;
  std::vector<std::string> Standards(std::string_view maker, std::string_view product) const;

 private:
  std::vector<Material> rows_;
};

class ChosenMaterials {
 public:
  ChosenMaterials(const platform::DataFolder& masters, std::string_view master);

  Material Of(std::string_view code) const;
  bool Set(std::string_view code, const Material& material);  // false: it could not be written

 private:
  struct Choice {
    std::string code;
    Material material;
  };

  platform::DataFolder folder_;
  std::string file_;
  std::vector<Choice> choices_;
};

// 材料詳細. False: cancelled.
bool AskForMaterial(MaterialCatalogue catalogue, Material& material);
