#include "lib/curves/placed_record.h"

#include <algorithm>
#include <bit>
#include <string_view>

#include "lib/records/architecture.h"
#include "lib/records/electrical.h"
#include "lib/records/piping.h"

namespace geometry {

namespace {

// ---- what each kind keeps ----

constexpr std::string_view kStraightWall = "000000000401";

void PlaceColumn(architecture::ColumnData& column, const Placement& placement) {
  const auto whole = [&](std::int32_t length) {
    return static_cast<std::int32_t>(std::lround(length * placement.Size()));
  };
  column.width = whole(column.width);
  column.depth = whole(column.depth);
  column.finish = column.finish * placement.Size();
}

void PlaceWall(architecture::WallData& wall, const Placement& placement) {
  const double size = placement.Size();
  const double finishes[] = {wall.rightFinish * size, wall.leftFinish * size};
  const bool changesSides = placement.IsMirror() && std::string_view(wall.head.code, 12) == kStraightWall;
  wall.thickness = wall.thickness * size;
  wall.rightFinish = finishes[changesSides ? 1 : 0];
  wall.leftFinish = finishes[changesSides ? 0 : 1];
  wall.offset = wall.offset * (changesSides ? -size : size);
}

void PlaceRun(electrical::RunData& run, const Placement& placement) { run.length = run.length * placement.Size(); }

void PlacePipingSymbol(piping::SymbolData& symbol, const Placement& placement) {
  symbol.scale = symbol.scale * placement.Size();
  symbol.angle = placement.Turned(symbol.angle);
}

// Symbols as another program's electrical work has them: their records lack the two words in front.
struct ForeignSymbolData {
  char mark[9];
  char version[2];
  char gap[49];
  double scale;
  double angle;
  char rest[180];
} __attribute__((packed));

void PlaceForeignSymbol(ForeignSymbolData& symbol, const Placement& placement) {
  symbol.scale = symbol.scale * placement.Size();
  symbol.angle = placement.Turned(symbol.angle);
}

// ---- which is which ----

template <class Data, void (*Change)(Data&, const Placement&)>
void In(Record& record, const Placement& placement) {
  Data data = std::bit_cast<Data>(record);
  Change(data, placement);
  record = std::bit_cast<Record>(data);
}

struct Row {
  std::size_t at;         // in the record, where
  std::string_view text;  // this stands
  std::string_view code;  // and behind the head what begins so
  void (*place)(Record& record, const Placement& placement);
};

constexpr std::size_t kMark = offsetof(GroupHead, mark);
constexpr std::size_t kCode = offsetof(GroupHead, code);
constexpr std::size_t kPlainCode = offsetof(architecture::Head, code);

constexpr Row kRows[] = {
    {kPlainCode, "000000000201", "", In<architecture::ColumnData, PlaceColumn>},
    {kPlainCode, "000000000205", "", In<architecture::ColumnData, PlaceColumn>},
    {kPlainCode, kStraightWall, "", In<architecture::WallData, PlaceWall>},
    {kPlainCode, "000000000501", "", In<architecture::WallData, PlaceWall>},
    {kMark, "KO_WIRX", "1001", In<electrical::RunData, PlaceRun>},
    {kMark, "KO_WIRX", "2000", In<electrical::RunData, PlaceRun>},  // racks
    {kMark, "KO_AQUX", "400", In<piping::SymbolData, PlacePipingSymbol>},
    {kMark, "KO_AQUX", "401", In<piping::SymbolData, PlacePipingSymbol>},
    {0, std::string_view("KO_WIRX\0\00002", 11), "", In<ForeignSymbolData, PlaceForeignSymbol>},
};

}  // namespace

void PlaceRecord(Record& record, const Placement& placement) {
  const std::string_view all(record.data(), record.size());
  const auto* const row = std::ranges::find_if(kRows, [&](const Row& each) {
    return all.substr(each.at).starts_with(each.text) && all.substr(kCode).starts_with(each.code);
  });
  if (row != std::end(kRows)) row->place(record, placement);
}

void LengthenRecord(Record& record, double by) {
  auto run = std::bit_cast<electrical::RunData>(record);
  if (!run.head.Is(electrical::kMark) || !run.head.Code().starts_with("1001")) return;
  run.length = std::max(run.length + by, 0.0);
  record = std::bit_cast<Record>(run);
}

int PlacedTag(int tag, const Record& group, const Placement& placement) {
  const std::string_view code = std::string_view(group.data(), group.size()).substr(kPlainCode);
  if (!placement.IsMirror() || !code.starts_with(kStraightWall)) return tag;
  constexpr int kFinish = architecture::kFirstFinish;
  constexpr std::pair<int, int> kSides[] = {{1, 2}, {2, 1}, {kFinish, kFinish + 1}, {kFinish + 1, kFinish}};
  const auto* const side = std::ranges::find(kSides, tag, &std::pair<int, int>::first);
  return side != std::end(kSides) ? side->second : tag;
}

}  // namespace geometry
