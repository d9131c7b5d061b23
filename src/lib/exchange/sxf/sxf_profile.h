// How SXF files number colours, line types, widths and the rest.
#pragma once

#include <set>

#include "lib/exchange/profile.h"

struct SxfSaveSettings {
  int instead[2] = {1, 1};  // the marks that marks 9 and 10 become on dimensions
  std::array<Profile::MarkSize, 16> marks = FactoryMarks(15);
  int lengthDigits = 5, angleDigits = 11;  // of the tolerances

  static std::array<Profile::MarkSize, 16> FactoryMarks(double degrees);  // of arrow heads, to each side
};

class SxfProfile final : public Profile {
 public:
  explicit SxfProfile(const SxfSaveSettings& settings = {}, const std::filesystem::path& styles = {});

  void WriteTables(const Model& model, PX_DB& drawing) override;
  int Colour(int code) const override;
  int LineType(int code) const override;
  int LineWidth(int code) const override;
  int MarkOf(int arrow) const override;
  int PointOf(int marker) const override;

  void TakeTables(const StylesInUse& used, const PX_DB& drawing, Model& model, Report& report) override;
  feature::Style CodesOf(const PX_ELEMENT& element) override;
  int FontOf(const std::string& name) override;
  int ArrowOf(int mark) const override;
  int MarkerOf(int point) const override;
  MarkSize SizeOf(int mark) const override;

 private:
  int CodeOfLayer(int page, int layer);
  int CodeOfColour(int colour);
  int CodeOfLineType(int lineType);
  int CodeOfLineWidth(int lineWidth);
  int Complain(const char* what);  // that a table is full, once

  SxfSaveSettings settings_;
  std::array<int, 17> lineWidths_;  // the drawing's number for each code

  const PX_DB* drawing_ = nullptr;  // that is written
  Model* model_ = nullptr;
  Report* report_ = nullptr;
  std::map<std::pair<int, int>, int> layers_;  // codes that are known, by page and layer
  std::map<int, int> colours_, lineTypes_, widthCodes_;
  std::set<std::string_view> said_;
};
