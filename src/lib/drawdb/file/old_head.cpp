/*
 * Reads and writes the fixed record that heads a drawing in the older generations. TransferOldHead
 * walks through the fields once for both directions, so the order of its calls is the layout of
 * the file, and the archive's type decides which way a value goes. LoadOldHead fills a fresh head
 * and swaps it into the drawing only when version and sizes pass. SaveOldHead also reports when
 * layer names or other content found no place. The layers' scales travel beside the head, in an
 * array of their own.
 */
#include "lib/drawdb/file/old_head.h"

#include <algorithm>
#include <ctime>
#include <limits>

#include "lib/drawdb/db/store.h"
#include "lib/drawdb/file/archive.h"

namespace drawdb {

namespace {

constexpr std::uint16_t kNewestVtu = 110;

constexpr std::size_t kCodeWidth = 10;
// Behind the ten bytes of a code and its dash, 21 of these are left for the layer's name.
constexpr std::size_t kNameWidth = 32;

// Written when saving. When loading it is only a start value, which the number in the file
// replaces.
std::uint16_t VersionOf(Generation generation) {
  switch (generation) {
    case Generation::kTvs: return 180;
    case Generation::kGma: return 170;
    default: return 101;
  }
}

// Seconds since 1970, 0 for no date.
template <class Archive>
void TransferDate(Archive& file, PX_DATE& date) {
  std::uint32_t seconds = 0;
  if constexpr (!Archive::kLoads) {
    // mktime wants months from 0 and years from 1900; -1 lets it find out whether summer time
    // applied.
    std::tm local{.tm_sec = date.second,
                  .tm_min = date.minute,
                  .tm_hour = date.hour,
                  .tm_mday = date.day,
                  .tm_mon = date.month - 1,
                  .tm_year = date.year - 1900,
                  .tm_isdst = -1};
    constexpr std::time_t kMost = std::numeric_limits<std::uint32_t>::max();
    // A date that mktime cannot express gives -1 and, like one before 1970, is clamped to 0, which
    // reads back as no date.
    if (date.year != 0) seconds = static_cast<std::uint32_t>(std::clamp<std::time_t>(std::mktime(&local), 0, kMost));
  }
  file.Number(seconds);
  if constexpr (Archive::kLoads) date = seconds != 0 ? DateOf(seconds) : PX_DATE{};
}

// A layer's name stands alone or behind its code: "code      -name".
bool SaveLayerName(SaveArchive& file, Generation generation, const char (&code)[11], const std::string& name) {
  std::string entry = name;
  const std::string_view shortText = platform::FieldText(code);
  const std::string_view known = shortText.substr(0, platform::WholeLength(shortText, kCodeWidth));
  // Code "A1" and name "Walls" give "A1", eight blanks and "-Walls". With both empty the field
  // stays empty instead of holding a lone dash.
  if (generation == Generation::kVtu && !(known.empty() && name.empty())) {
    entry = std::string(known).append(kCodeWidth - known.size(), ' ') + "-" + name;
  }
  char field[kNameWidth] = "";
  const bool whole = platform::CopyText(field, entry);
  file.Range(field, std::end(field));
  // Only VTU files have room for the code, so in the others a layer with a code counts as not
  // wholly saved.
  return whole && (generation == Generation::kVtu || shortText.empty());
}

void LoadLayerName(LoadArchive& file, Generation generation, char (&code)[11], int layer, PX_LAYER_NAMES& names) {
  // One byte more than is read, so that a name filling all 32 bytes still ends in a zero.
  char field[kNameWidth + 1] = "";
  file.Range(field, field + kNameWidth);
  std::string_view name = platform::FieldText(field);
  if (generation == Generation::kVtu && name.size() > kCodeWidth && name[kCodeWidth] == '-') {
    const std::string_view known = name.substr(0, kCodeWidth);
    // If the code is all blanks, the search gives npos, and npos + 1 wraps to 0: the code becomes
    // empty.
    platform::CopyText(code, known.substr(0, known.find_last_not_of(' ') + 1));
    name.remove_prefix(kCodeWidth + 1);
  }
  if (!name.empty()) names[layer] = name;
}

// Returns false when something did not fit.
template <class Archive>
bool TransferLayerNames(Archive& file, Generation generation, PX_DBHEAD& info) {
  bool whole = true;
  for (int layer = 0; layer < kLayers; ++layer) {
    auto& code = info.layers.shortTexts[layer];
    if constexpr (Archive::kLoads) {
      LoadLayerName(file, generation, code, layer, info.layerNames);
    } else {
      const auto name = info.layerNames.find(layer);
      if (!SaveLayerName(file, generation, code, name != info.layerNames.end() ? name->second : "")) whole = false;
    }
  }
  return whole;
}

template <class Archive>
bool TransferOldHead(Archive& file, Generation generation, PX_DBHEAD& info, LayerScales& scales) {
  std::uint16_t version = VersionOf(generation);
  file.Number(version);
  // When saving, too, the head in memory takes over the number that was written.
  info.version = version;
  file.Field(info.fileName, 256);
  file.Field(info.code, 32);
  file.Field(info.texts[kTextDrawingName], 256);
  // The first two of these texts have no place in the record; IsPlain looks at them.
  for (int i = 2; i < 7; ++i) file.Field(info.texts2[i], 256);
  TransferDate(file, info.created);
  TransferDate(file, info.saved);
  file.Range(&info.drawingWidth, info.text3);
  file.Gap(1540);
  file.Range(&info.elementCount, info.gap4 + 20);
  file.Gap(2);
  file.Range(&info.always0, &info.layers);
  // The file keeps the current layer in 16 bits. A number beyond the last layer falls back to 0.
  auto current = static_cast<std::uint16_t>(info.layers.current);
  file.Number(current);
  info.layers.current = current < kLayers ? current : 0;
  file.Range(&info.layers.display, &info.layers.lock);
  const bool whole = TransferLayerNames(file, generation, info);
  file.Number(scales);
  file.Gap(1024);
  std::uint8_t always30 = 30;
  file.Number(always30);
  file.Gap(36);
  // Worked out from the paper for writing; what is read into it goes nowhere.
  double middle[] = {-info.paperWidth / 2, -info.paperHeight / 2};
  file.Number(middle);
  file.Gap(22);
  return whole;
}

// Whether the drawing has none of what only newer heads keep.
bool IsPlain(const PX_DB& db) {
  const PX_DBHEAD& info = *db.info;
  for (int i = 0; i < 7; ++i) {
    if (i != kTextDrawingName && info.texts[i][0] != '\0') return false;
  }
  const bool hasTexts = info.texts2[0][0] != '\0' || info.texts2[1][0] != '\0' || info.text3[0] != '\0';
  for (int layer = 0; layer < kLayers; ++layer) {
    // Locks are not written: the range in TransferOldHead stops just before them.
    if (info.layers.lock.Has(layer)) return false;
  }
  return !hasTexts && PXioGetPageCount(&db) == 0 && db.store->data.empty();
}

}  // namespace

HeadResult LoadOldHead(const platform::RiffReader& chunk, Generation generation, bool acceptNewer, PX_DB& db,
                       LayerScales& scales) {
  LoadArchive file(chunk);
  const auto info = std::make_unique<PX_DBHEAD>();
  FillInformation(*info);
  TransferOldHead(file, generation, *info, scales);
  // Tested before failure, so that a newer file which can't be read to its end is still called
  // newer, not broken.
  if (generation == Generation::kVtu && info->version > kNewestVtu && !acceptNewer) return HeadResult::kNewer;
  if (file.HasFailed() || !IsSound(*info)) return HeadResult::kBroken;
  std::swap(*db.info, *info);
  return HeadResult::kRead;
}

bool SaveOldHead(platform::RiffWriter& chunk, Generation generation, PX_DB& db) {
  SaveArchive file(chunk);
  // The caller has no scales to give, so each layer is written with 1.
  LayerScales scales;
  scales.fill(1);
  const bool holdsNames = TransferOldHead(file, generation, *db.info, scales);
  file.Flush();
  return holdsNames && IsPlain(db);
}

}  // namespace drawdb
