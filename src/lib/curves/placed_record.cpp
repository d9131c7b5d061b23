#include "lib/curves/placed_record.h"

#include <algorithm>
#include <bit>
#include <string_view>

#include "lib/curves/angles.h"
#include "lib/curves/boxes.h"
#include "lib/records/architecture.h"
#include "lib/records/electrical.h"
#include "lib/records/piping.h"

namespace geometry {

namespace {

// ---- what each kind keeps ----

constexpr std::string_view kStraightWall = "000000000401";

// A packed length.
template <class Length>
Length Grown(Length length, const Placement& placement) {
  if constexpr (std::is_integral_v<Length>) return static_cast<Length>(std::lround(length * placement.Size()));
  return static_cast<Length>(length * placement.Size());
}

void PlaceColumn(architecture::ColumnData& column, const Placement& placement) {
  column.width = Grown(column.width, placement);
  column.depth = Grown(column.depth, placement);
  column.finish = Grown(column.finish, placement);
}

// What lies between the lines of its symbol is drawn, too; what it says of the paper stays.
void PlaceWallSymbol(architecture::WallData& wall, const Placement& placement) {
  using architecture::WallData;
  if (wall.symbol >= WallData::kSteelStuds) {
    wall.studs.pitch = Grown(wall.studs.pitch, placement);
    const bool isWood = wall.symbol != WallData::kSteelStuds;
    if (isWood) wall.studs.sizes[0] = Grown(wall.studs.sizes[0], placement);
  } else if (wall.symbol != WallData::kNone) {
    wall.hatch.pitch = Grown(wall.hatch.pitch, placement);
    wall.hatch.pitchFarAway = Grown(wall.hatch.pitchFarAway, placement);
  }
}

void PlaceWall(architecture::WallData& wall, const Placement& placement) {
  PlaceWallSymbol(wall, placement);
  const double size = placement.Size();
  const double finishes[] = {wall.rightFinish * size, wall.leftFinish * size};
  const bool changesSides = placement.IsMirror() && std::string_view(wall.head.code, 12) == kStraightWall;
  wall.thickness = wall.thickness * size;
  wall.rightFinish = finishes[changesSides ? 1 : 0];
  wall.leftFinish = finishes[changesSides ? 0 : 1];
  wall.offset = wall.offset * (changesSides ? -size : size);
}

void PlaceOpening(architecture::OpeningData& opening, const Placement& placement) {
  opening.width = Grown(opening.width, placement);
  opening.height = Grown(opening.height, placement);
  opening.thickness = Grown(opening.thickness, placement);
  opening.projection = Grown(opening.projection, placement);
}

void PlaceBay(architecture::BayData& bay, const Placement& placement) {
  bay.width = Grown(bay.width, placement);
  bay.thickness = Grown(bay.thickness, placement);
  bay.bayWall = Grown(bay.bayWall, placement);
  bay.height = Grown(bay.height, placement);
}

void PlaceFlight(architecture::FlightData& flight, const Placement& placement) {
  flight.tread = Grown(flight.tread, placement);
}

void PlaceSpiral(architecture::SpiralData& spiral, const Placement& placement) {
  const auto turned = [&](std::int32_t degrees) {
    return static_cast<std::int32_t>(std::lround(placement.Turned(degrees * kDegree) / kDegree));
  };
  const std::int32_t from = turned(spiral.from), to = turned(spiral.to);
  spiral.outerRadius = Grown(spiral.outerRadius, placement);
  spiral.innerRadius = Grown(spiral.innerRadius, placement);
  spiral.from = placement.IsMirror() ? to : from;
  spiral.to = placement.IsMirror() ? from : to;
}

void PlaceBeam(architecture::BeamData& beam, const Placement& placement) {
  for (auto* const end : {&beam.start, &beam.end}) {
    if (placement.IsMirror()) {
      const auto right = end->right;
      end->right = end->left;
      end->left = right;
    }
    end->width = Grown(end->width, placement);
    for (auto* const haunch : {&end->right, &end->left}) {
      haunch->width = Grown(haunch->width, placement);
      haunch->length = Grown(haunch->length, placement);
    }
  }
  beam.meanWidth = Grown(beam.meanWidth, placement);
  for (auto* const side : {&beam.startSide, &beam.endSide}) {
    side->haunchLength = Grown(side->haunchLength, placement);
  }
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
    {kPlainCode, "0000000008", "", In<architecture::OpeningData, PlaceOpening>},
    {kPlainCode, "000000000900", "", In<architecture::OpeningData, PlaceOpening>},
    {kPlainCode, "0000000009", "", In<architecture::BayData, PlaceBay>},
    {kPlainCode, "000000001000", "", In<architecture::BayData, PlaceBay>},
    {kPlainCode, "000000001201", "", In<architecture::FlightData, PlaceFlight>},
    {kPlainCode, "000000001202", "", In<architecture::FlightData, PlaceFlight>},
    {kPlainCode, "000000001203", "", In<architecture::SpiralData, PlaceSpiral>},
    {kPlainCode, "000000001401", "", In<architecture::BeamData, PlaceBeam>},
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

void SettleOnRun(PX_ELEMENT& member, int tag, const Record& group, const Placement& placement) {
  const GroupHead head = std::bit_cast<electrical::Data>(group).head;  // that of piping begins alike
  const std::string_view code = head.Code();
  const bool isWire = head.Is(electrical::kMark) && (code.starts_with("100") || code.starts_with("3000"));
  const bool isPipe = head.Is(piping::kMark) && (code.starts_with("10") || code.starts_with("93"));
  // Conductors lean to one side of their wire and earths to the other, also in a mirrored room.
  const bool isTick = isWire && (tag == electrical::kTick || tag == electrical::kEarthTick);
  if (isTick && member.type == PX_TYPE_LINE && placement.IsMirror()) {
    const DPOINT middle = MiddleOf(Around(member.line.start, member.line.end));
    Place(member, Moving(middle, middle, std::numbers::pi / 2));
  }
  // On its head the number of circuit 6 would be 9.
  if (member.type == PX_TYPE_TEXT && placement.angle != 0 && (isWire || isPipe)) TurnUpright(member.text);
}

}  // namespace geometry
