// How JWW files number colours, line types, widths and the rest.
#pragma once

#include "lib/exchange/jww/model.h"
#include "lib/exchange/sxf/sxf_profile.h"

namespace jww {

// The drawing's line type for each of the file's, by number; -1: none, so a solid line.
struct LineTypeRow {
  std::string name;
  int lineType = -1;
};
using LineTypeMap = std::map<int, LineTypeRow>;

class JwwProfile : public Profile {
 public:
  explicit JwwProfile(const LineTypeMap& lineTypes = {}, const SxfSaveSettings& settings = {});

  void WriteTables(const Model& model, PX_DB& drawing) override;
  int Colour(int code) const override;
  int LineType(int code) const override;
  int LineWidth(int code) const override;
  int MarkOf(int arrow) const override { return marks_.MarkOf(arrow); }
  int PointOf(int marker) const override;

  void TakeTables(const StylesInUse& used, const PX_DB& drawing, Model& model, Report& report) override;
  feature::Style CodesOf(const PX_ELEMENT& element) override;
  int FontOf(const std::string& name) override;
  int ArrowOf(int mark) const override { return marks_.ArrowOf(mark); }
  int MarkerOf(int point) const override;
  MarkSize SizeOf(int mark) const override { return marks_.SizeOf(mark); }

 private:
  int LayerOf(const PX_ELEMENT& element);

  SxfProfile marks_;
  std::array<int, 357> colours_;
  std::array<int, 63> lineTypes_;
  double widths_[kLineWidths]{};    // of the drawing
  const PX_DB* drawing_ = nullptr;  // that is written
  Model* model_ = nullptr;
  Report* report_ = nullptr;
  std::set<int> usedLayers_;
  std::map<int, int> twins_;  // of layers that one page shows and another hides
};

}  // namespace jww
