/*
 * Reads and writes JWW drawings through one description of their layout: Drawing::Pass,
 * PassRecords and PassFigures run with either an Input or an Output, so both directions keep the
 * same order. Read checks the version, then takes the settings, the records, the figures and, from
 * version 700, the pictures; Write puts out the same parts except pictures. Each part begins where
 * the one before ended, so a field added, dropped or moved shifts all that follows. Damaged,
 * thrown on the way, makes Read return nothing and give the reason in why.
 */
#include "lib/exchange/jww/file.h"

#include <zlib.h>

#include <algorithm>
#include <iterator>

#include "platform/text.h"

namespace jww {

namespace {

constexpr std::string_view kSignature = "JwwData.";
constexpr std::uint32_t kVersions[] = {0, 230, 300, 351, 420, 600, 700};
// 256 MiB, a bound on what one packed picture may grow to in memory.
constexpr std::size_t kLargestPicture = 256 << 20;

// ---- records ----

void PassRecord(Input& file, Record& record) {
  const std::string_view name = file.Class();
  // Makes record a Kind and reads its fields if the class name fits. The name has to come first,
  // as nothing else tells which fields follow.
  const auto tryOne = [&]<class Kind>(std::type_identity<Kind>) {
    if (name != KindOfRecord<Kind>::kClass) return false;
    file(Itself(record.emplace<Kind>()));
    return true;
  };
  // Tries the alternatives of Record in turn and stops at the first match. A kind added to the
  // variant is found without a change here, as long as it has a kClass of its own.
  const bool isKnown = [&]<class... Kinds>(std::type_identity<std::variant<Kinds...>>) {
    return (tryOne(std::type_identity<Kinds>()) || ...);
  }(std::type_identity<Record>());
  if (!isKnown) {
    throw Damaged(platform::Format("異常な要素が見つかりました。要素名 = [%s]"_sj, std::string(name).c_str()));
  }
  file.EndObject();
}

void PassRecord(Output& file, Record& record) {
  Visit(
      [&](auto& each) {
        // Written before the fields, because the reading side picks the type by this name.
        file.Class(each.kClass);
        file(each);
      },
      record);
  file.EndObject();
}

template <class File>
void PassRecords(File& file, std::vector<Record>& records) {
  // Count returns a number on reading and takes one on writing, so the branch for the other
  // direction must not be compiled for this File.
  if constexpr (File::kReads) {
    for (std::uint32_t rest = file.Count(); rest > 0; --rest) PassRecord(file, records.emplace_back());
  } else {
    file.Count(records.size());
    for (Record& record : records) PassRecord(file, record);
  }
}

template <class File>
void PassFigure(File& file, List& figure) {
  if constexpr (File::kReads) {
    const std::string name(file.Class());
    if (name != List::kClass) {
      throw Damaged(platform::Format("異常なブロック定義が見つかりました。要素名 = [%s]"_sj, name.c_str()));
    }
  } else {
    file.Class(List::kClass);
  }
  file(figure);
  file.EndObject();
  // The members follow after the figure's own object is closed, with a count of their own. Passing
  // them before EndObject would change the layout.
  PassRecords(file, figure.members);
}

template <class File>
void PassFigures(File& file, std::vector<List>& figures) {
  if constexpr (File::kReads) {
    for (std::uint32_t rest = file.Count(); rest > 0; --rest) PassFigure(file, figures.emplace_back());
  } else {
    file.Count(figures.size());
    for (List& figure : figures) PassFigure(file, figure);
  }
}

// ---- pictures ----

std::string Unpacked(std::string_view packed) {  // as much as is whole
  std::string bytes;
  z_stream stream{};
  // Adding 16 to MAX_WBITS makes zlib expect a gzip header and trailer. If it can't start, the
  // picture comes out empty.
  if (inflateInit2(&stream, 16 + MAX_WBITS) != Z_OK) return bytes;
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
  stream.avail_in = static_cast<uInt>(packed.size());
  // Ends at the end of the gzip stream, on an error or at the size bound. The bound is tested
  // before each part, so the result can pass it by less than 64 KiB.
  for (int result = Z_OK; result == Z_OK && bytes.size() < kLargestPicture;) {
    char part[1 << 16];
    stream.next_out = reinterpret_cast<Bytef*>(part);
    stream.avail_out = sizeof part;
    result = inflate(&stream, Z_NO_FLUSH);
    // Appended before result is looked at, so bytes unpacked ahead of a break in the data are
    // kept.
    bytes.append(part, sizeof part - stream.avail_out);
  }
  inflateEnd(&stream);
  return bytes;
}

void ReadPictures(Input& file, std::map<std::string, std::string>& pictures) {
  std::uint32_t count = 0;
  for (file(count); count > 0; --count) {
    std::string name;
    std::uint32_t size = 0;
    file(name, size);
    // The size is that of the stored bytes, still packed. Taking them moves the file on to the
    // next picture, whatever becomes of these.
    const std::string_view bytes = file.Take(size);
    // A name that is just ".gz" doesn't count as packed, as nothing would be left of it.
    // "a.bmp.gz" is unpacked and kept as "a.bmp".
    const bool isPacked =
        name.size() > 3 && platform::EqualIgnoringCase(std::string_view(name).substr(name.size() - 3), ".gz");
    if (isPacked) name.resize(name.size() - 3);
    // A later picture of the same name replaces the earlier one.
    pictures[name] = isPacked ? Unpacked(bytes) : std::string(bytes);
  }
}

}  // namespace

// What a drawing says of printing, shadows, views and the like stays as its program has it in new drawings.
void Drawing::Pass(auto& file) {
  using Whole = std::uint32_t;
  // Files before version 300 have fewer numbers in the blocks below, and each test of isOld must
  // match that for the rest to line up.
  const bool isOld = file.version < 300;
  file(memo, paper, writeGroup, groups);
  // Numbers given to Kept have no field in Drawing. Their type and how many there are still belong
  // to the layout.
  file.template Kept<Whole>({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
  file.template Kept<Whole>({2002111, 5, 50150030, 11000000, 4100, 0, 100});  // of dimensions; the widest pen
  file.template Kept<double>({0, 0, 1});                                      // printing
  file.template Kept<Whole>({0, 0});
  file.template Kept<double>({15, 5, 5, 0, 0});  // the grid
  file(layerNames, groupNames);

  file.template Kept<double>({1.5, 36});  // shadows
  file.template Kept<Whole>({0});
  file.template Kept<double>({0});
  if (!isOld) file.template Kept<double>({0, 50});
  file.template Kept<Whole>({0});
  file.template Kept<double>({1, 0, 0, 1, 0, 0});  // the view, and where it jumps
  // Four rounds of three doubles in old files, eight rounds with one more integer each in the
  // others.
  for (int jump = 0; jump < (isOld ? 4 : 8); ++jump) {
    file.template Kept<double>({1, 0, 0});
    if (!isOld) file.template Kept<Whole>({~0U});
  }
  if (!isOld) {
    file.template Kept<double>({0, 0, 0});
    file.template Kept<Whole>({0});
    file.template Kept<double>({0, 0, 1});
    file.template Kept<Whole>({1});
  }
  file.template Kept<double>({100, 200, 300, 400, 500, 1000, 2000, 3000, 4000, 5000, 0});  // between double lines

  file(pens, printPens);
  // The line types 2 to 9, 11 to 15 with two widths more, and 16 to 19.
  constexpr Whole kPlain[][4] = {{0x99999999, 4, 1, 10},  {0xC3C3C3C3, 8, 1, 10},  {0xE7E7E7E7, 8, 1, 10},
                                 {0xF99FF99F, 16, 1, 10}, {0xFFF99FFF, 32, 1, 10}, {0xF24FF24F, 16, 1, 10},
                                 {0xFFF24FFF, 32, 1, 10}, {0x22222222, 4, 1, 10}};
  constexpr Whole kRandom[][5] = {{0xCCB2B32A, 1, 3, 1, 5},
                                  {0xCCB2B32A, 1, 4, 1, 10},
                                  {0xCCB2B32A, 2, 5, 2, 15},
                                  {0xCCB2B32A, 2, 6, 2, 20},
                                  {0xCCB2B32A, 2, 7, 2, 25}};
  constexpr Whole kLong[][4] = {
      {0xFFF99FFF, 32, 2, 20}, {0xFFF24FFF, 32, 2, 20}, {0xFFFE7FFF, 32, 2, 20}, {0xFFFE7FFF, 32, 4, 40}};
  // One row after another in the order of line type numbers; the rows of kRandom have five numbers
  // where the others have four.
  for (const auto& [a, b, c, d] : kPlain) file.template Kept<Whole>({a, b, c, d});
  for (const auto& [a, b, c, d, e] : kRandom) file.template Kept<Whole>({a, b, c, d, e});
  for (const auto& [a, b, c, d] : kLong) file.template Kept<Whole>({a, b, c, d});
  // Unsigned negation wraps round, giving the 32 bits of a signed -4596.
  constexpr Whole kEye = -4596U;
  file.template Kept<Whole>({0, 0, 1, 0, 0, 0, 1, 1, 0, 0, 0, 100, 0, kEye, kEye, kEye});
  file.template Kept<double>({2000, 1000000, 1000000, 1000000, 35.2644, 0, 0, 0, 0});
  file.template Kept<Whole>({0, 0x808080});
  // Older versions go straight on to the text sizes, and the drawing keeps the constructor's
  // values for these four.
  if (file.version >= 420) file(colours, printColours, patterns, lineTypes);

  constexpr double kSizes[] = {2, 2.5, 3, 4, 5, 6, 7, 8, 9, 10};  // of texts, each with its colour
  for (Whole kind = 0; kind < std::size(kSizes); ++kind) {
    file.template Kept<double>({kSizes[kind], kSizes[kind], 0});
    // Whole division gives two sizes in a row the same number: 2 and 2.5 get 1, 3 and 4 get 2, up
    // to 9 and 10 with 5.
    file.template Kept<Whole>({kind / 2 + 1});
  }
  file.template Kept<double>({3, 3, 0.5});
  file.template Kept<Whole>({2, 3});
  file.template Kept<double>({0, 0});
  file.template Kept<Whole>({0});
  file.template Kept<double>({-1, 0, 1, -1, 0, 1});
}

std::optional<Drawing> Read(std::string_view bytes, std::string& why) {
  try {
    Input file(bytes);
    file.Take(kSignature.size());
    file(file.version);
    // An exact match, not a range: 500 is turned down although 420 and 600 are read, since Pass
    // knows the layout of the listed ones.
    if (std::ranges::find(kVersions, file.version) == std::end(kVersions)) {
      why = platform::Format("未対応のバージョンです。【%d】"_sj, static_cast<int>(file.version));
      return {};
    }
    std::optional<Drawing> drawing(std::in_place);
    drawing->version = file.version;
    drawing->Pass(file);
    PassRecords(file, drawing->records);
    PassFigures(file, drawing->figures);
    if (file.version >= 700) ReadPictures(file, drawing->pictures);
    return drawing;
  } catch (const Damaged& damage) {
    // The half-filled drawing is dropped. Exceptions of other types go on to the caller.
    why = damage.what();
    return {};
  }
}

std::string Write(Drawing& drawing) {
  Output file;
  file.Bytes(kSignature.data(), kSignature.size());
  // The Output's own version is written, not drawing.version. Pass chooses its fields by the same
  // number, so the header and the layout agree.
  file(file.version);
  drawing.Pass(file);
  PassRecords(file, drawing.records);
  PassFigures(file, drawing.figures);
  return file.Take();
}

}  // namespace jww
