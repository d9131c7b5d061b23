#include "lib/piping/own_fittings.h"

#include "lib/curves/angles.h"
#include "lib/shared/message_boxes.h"
#include "platform/files.h"

namespace fs = std::filesystem;

namespace {

constexpr int kFirstNumber = 9000, kLastNumber = 9999;
constexpr const char* kFolder = "ユーザー\\"_sj;

int NumberOf(std::string_view code) {
  constexpr std::size_t kAt = 8;
  return code.size() >= kAt + 4 ? std::atoi(std::string(code.substr(kAt, 4)).c_str()) : 0;
}

bool Fails(const char* text) {
  Warn(text, "エラー"_sj);
  return false;
}

bool WriteFile(const fs::path& file, const std::string& text) {
  platform::FileWriter writer(file);
  return writer.Write(text.data(), text.size()) && writer.Commit();
}

}  // namespace

std::string OwnFitting::Code(int angle) const { return platform::Format("20000%03d%04d", angle, number); }

std::optional<OwnFitting> OwnFittings::Read(const FittingRow& row) const {
  const int number = NumberOf(row.code);
  if (number < kFirstNumber) return {};
  OwnFitting fitting{number, row.name, row.classes, {}, {}};
  for (const FittingAngle& angle : row.angles) {
    fitting.angles.push_back(angle.degrees);
    for (const FittingSize& size : angle.sizes) {
      const bool isKnown = std::ranges::find(fitting.sizes, size.name, &FittingSize::name) != fitting.sizes.end();
      if (!isKnown) fitting.sizes.push_back(size);
    }
  }
  return fitting;
}

// ---- both lists ----

std::string OwnFittings::NamesWithout(int number) const {
  const std::string all = platform::ReadFile(folder_.Find(NamesFile())).value_or("");
  std::string kept = "#部材コード,名称,口経1,口経2,規格\n\n"_sj;
  for (std::size_t start = 0; start < all.size();) {
    const std::size_t end = std::min(all.find('\n', start), all.size());
    const std::string line = all.substr(start, end - start);
    const bool isRow = line.size() > 1 && line[0] != '#' && line[0] != '$';
    if (isRow && NumberOf(line.substr(0, line.find(','))) != number) kept += line + '\n';
    start = end + 1;
  }
  return kept;
}

bool OwnFittings::Save(OwnFitting& fitting) {
  group_ = PartGroup(folder_, "pconnect.ini", "");  // another program may have taken the next number
  std::vector<MasterPart> parts = group_.Parts();
  OwnFitting saved = fitting;
  if (saved.number == 0) {
    saved.number = kFirstNumber;
    for (const MasterPart& part : parts) saved.number = std::max(saved.number, NumberOf(part.code) + 1);
    if (saved.number > kLastNumber) return Fails("継手をこれ以上登録できません。"_sj);
  }
  std::string names = NamesWithout(saved.number);
  for (const int angle : saved.angles) {
    for (const FittingSize& size : saved.sizes) {
      names += platform::Format("%s,%s,%03d,%03d,%s\n", saved.Code(angle).c_str(), saved.name.c_str(), size.sizes[0],
                                size.sizes[1], size.name.c_str());
    }
  }
  const std::string code = saved.Code();
  const MasterPart row{MasterPart::DRAWING, code, kFolder + code + ".okcf", saved.name, saved.classes, true};
  const auto old =
      std::ranges::find_if(parts, [&](const MasterPart& part) { return NumberOf(part.code) == saved.number; });
  old != parts.end() ? void(*old = row) : parts.push_back(row);

  const std::optional<std::string> before = platform::ReadFile(folder_.Find(NamesFile()));
  if (!WriteFile(folder_.Own(NamesFile()), names)) {
    return Fails("CSVファイルの書出しに失敗しました。\n処理を中止します。"_sj);
  }
  if (!group_.Store(std::move(parts))) {
    WriteFile(folder_.Own(NamesFile()), before.value_or(""));
    return false;
  }
  DeleteShapesBeyond(fitting.number == 0 ? OwnFitting{.number = saved.number, .angles = {}} : saved);
  fitting = saved;
  return true;
}

bool OwnFittings::Delete(const OwnFitting& fitting) {
  const std::optional<std::string> before = platform::ReadFile(folder_.Find(NamesFile()));
  if (!WriteFile(folder_.Own(NamesFile()), NamesWithout(fitting.number))) {
    return Fails("CSVファイルの書出しに失敗しました。\n処理を中止します。"_sj);
  }
  std::vector<MasterPart> parts = group_.Parts();
  std::erase_if(parts, [&](const MasterPart& part) { return NumberOf(part.code) == fitting.number; });
  if (!group_.Store(std::move(parts))) {
    WriteFile(folder_.Own(NamesFile()), before.value_or(""));
    return false;
  }
  DeleteShapesBeyond({.number = fitting.number, .angles = {}});
  return true;
}

// ---- shapes ----

namespace {

std::string SizesIn(const FittingSize& size) { return platform::Format("_%03d%03d", size.sizes[0], size.sizes[1]); }

}  // namespace

// The next fitting with its number must not show them.
void OwnFittings::DeleteShapesBeyond(const OwnFitting& fitting) const {
  constexpr std::size_t kCodeLength = 12;
  const auto isIts = [&](const std::string& file) {
    const bool hasAngle =
        std::ranges::find(fitting.angles, std::atoi(file.substr(5, 3).c_str())) != fitting.angles.end();
    const std::string sizes = file.substr(kCodeLength, file.rfind('.') - kCodeLength);
    return hasAngle && (sizes.empty() || std::ranges::find(fitting.sizes, sizes, SizesIn) != fitting.sizes.end());
  };
  for (const char* const form : kFormFolders) {
    const platform::DataFolder folder = folder_.Below(group_.Get("DIR") + kFolder + form);
    for (const std::string& file : folder.Files(".okcf")) {
      std::error_code error;
      if (NumberOf(file) == fitting.number && !isIts(file)) fs::remove(folder.Own(file), error);
    }
  }
}

std::string OwnFittings::FileOf(const OwnFitting& fitting, int angle, const FittingSize* size, int form) const {
  std::string name = group_.Get("DIR") + kFolder;
  if (size != nullptr) name += kFormFolders[static_cast<std::size_t>(form)];
  name += fitting.Code(angle);
  if (size != nullptr) name += SizesIn(*size);
  return name + ".okcf";
}

PartDrawing OwnFittings::ShapeOf(const OwnFitting& fitting, int angle, const FittingSize* size, int form) const {
  const fs::path file = folder_.Find(FileOf(fitting, angle, size, form));
  std::error_code error;
  return fitting.number != 0 && fs::exists(file, error) ? PartDrawing::Read(file) : PartDrawing();
}

bool OwnFittings::SetShape(const OwnFitting& fitting, int angle, const FittingSize* size, int form,
                           const PartDrawing& shape) const {
  if (shape.Save(folder_.Own(FileOf(fitting, angle, size, form)))) return true;
  return Fails("マスタの保存に失敗しました。\nディスクがいっぱいか、書き込みできない状態になっています。"_sj);
}

bool OwnFittings::DeleteShape(const OwnFitting& fitting, int angle, const FittingSize* size, int form) const {
  std::error_code error;
  return fs::remove(folder_.Own(FileOf(fitting, angle, size, form)), error);
}

// ---- what the user has drawn ----

namespace {

enum Colour { CENTRE = 1, INFLOW, OUTFLOW, BRANCH = 5 };

struct OwnPoints {  // of one middle, on its layer
  PartMarker centre;
  std::map<int, std::vector<DPOINT>> ends{{INFLOW, {}}, {OUTFLOW, {}}, {BRANCH, {}}};  // by their colours
};

std::string OnLayer(const char* text, int layer) { return platform::Format(text, layer + 1); }

std::string FaultOfMiddles(const std::vector<OwnPoints>& places, bool isSideView) {
  if (places.empty()) return "配置点(青点)が存在しません。"_sj;
  if (places.size() > 2) return "配置点(青点)が3つ以上存在します。"_sj;
  if (places.size() == 2 && !isSideView) return "配置点(青点)が複数存在します。"_sj;
  if (places.size() == 2 && places[0].centre.layer == places[1].centre.layer) {
    return OnLayer("レイヤ%dに2つ以上の配置点(青点)が存在します。"_sj, places[0].centre.layer);
  }
  return {};
}

std::string FaultOfEnds(const OwnPoints& place) {
  const int layer = place.centre.layer;
  const std::size_t inflows = place.ends.at(INFLOW).size(), outflows = place.ends.at(OUTFLOW).size(),
                    branches = place.ends.at(BRANCH).size();
  if (inflows == 0) return OnLayer("レイヤ%dの流入点(赤点)が存在しません。"_sj, layer);
  if (inflows > 1) return OnLayer("レイヤ%dの流入点(赤点)が複数存在します。"_sj, layer);
  if (outflows > 1) return OnLayer("レイヤ%dの流出点(紫点)が複数存在します。"_sj, layer);
  if (branches > 2) return OnLayer("レイヤ%dの分岐点(水点)が3つ以上存在します。"_sj, layer);
  if (outflows + branches == 0) return OnLayer("レイヤ%dの流出点(紫点)が存在しません。"_sj, layer);
  return {};
}

std::string FaultOfAngle(const OwnPoints& place, int degrees) {
  constexpr double kSameWay = 0.1, kTolerance = 0.1;
  const bool isBranch = !place.ends.at(BRANCH).empty();
  const auto wayTo = [&](Colour end) { return geometry::AngleOf(place.centre.at, place.ends.at(end)[0]); };
  double turn = geometry::TurnBetween(wayTo(isBranch ? BRANCH : OUTFLOW), wayTo(INFLOW));
  if (turn <= kSameWay) turn = std::numbers::pi;
  if (std::fabs(turn / geometry::kDegree - degrees) <= kTolerance) return {};
  return platform::Format(isBranch ? "分岐角度が%d度ではありません。"_sj : "曲がり角度が%d度ではありません。"_sj,
                          degrees);
}

}  // namespace

std::string FaultOf(const PartDrawing& shape, int angle, bool isSideView) {
  const std::map<int, const char*> kLost = {{INFLOW, "流入点レイヤ(%d)に対応する配置点が存在しません。"_sj},
                                            {OUTFLOW, "流出点レイヤ(%d)に対応する配置点が存在しません。"_sj},
                                            {BRANCH, "分岐点レイヤ(%d)に対応する配置点が存在しません。"_sj}};
  const std::vector<PartMarker> markers = shape.Markers();
  std::vector<OwnPoints> places;
  for (const PartMarker& marker : markers) {
    if (marker.colour == CENTRE) places.push_back({marker});
  }
  if (std::string fault = FaultOfMiddles(places, isSideView); !fault.empty()) return fault;
  for (const PartMarker& marker : markers) {
    const auto lost = kLost.find(marker.colour);
    if (lost == kLost.end()) continue;
    const auto isIts = [&](const OwnPoints& place) { return place.centre.layer == marker.layer; };
    const auto place = std::ranges::find_if(places, isIts);
    if (place == places.end()) return OnLayer(lost->second, marker.layer);
    place->ends[marker.colour].push_back(marker.at);
  }
  for (const OwnPoints& place : places) {
    std::string fault = FaultOfEnds(place);
    if (fault.empty() && !isSideView) fault = FaultOfAngle(place, angle);
    if (!fault.empty()) return fault;
  }
  return {};
}
