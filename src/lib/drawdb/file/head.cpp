#include "lib/drawdb/file/head.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "lib/drawdb/db/store.h"
#include "lib/drawdb/file/archive.h"
#include "lib/drawdb/file/links.h"

namespace drawdb {

namespace {

constexpr std::int32_t kHeadFormat = 2;
constexpr std::uint16_t kVersion = 101;
constexpr std::uint16_t kOldVersion = 100;  // without the third set of layers and with half as many pages

constexpr std::int32_t kLayerBlockSize = 11652;
constexpr std::int32_t kOldLayerBlockSize = 15620;
constexpr std::int32_t kPageSize = sizeof(PX_PAGE_HEAD) + sizeof(PX_DBHEAD_RECORD) + sizeof(PX_PAGE_TAIL);
constexpr std::int32_t kOldPageSize = kPageSize - sizeof(PX_BITS<kLayers>) - sizeof(PX_LAYER_TABLE::gap);
constexpr std::int32_t kOldPageStateSize = 100;
constexpr std::int32_t kViewStateSize = 52;

bool IsSound(const PX_TRANSFORM& t) {
  const double values[] = {t.scale, t.angle, t.origin.x, t.origin.y, t.base.x, t.base.y, t.cosine, t.sine};
  return std::ranges::all_of(values, [](double value) { return std::isfinite(value); });
}

// The size of what follows. Returns the size that the file has.
template <class Archive>
std::int32_t TransferSize(Archive& file, std::int32_t size) {
  file.Number(size);
  return size;
}

template <class Archive>
void TransferLayerNames(Archive& file, PX_LAYER_NAMES& names) {
  auto count = static_cast<std::uint16_t>(names.size());
  file.Number(count);
  auto next = names.begin();
  for (int i = 0; i < count && !file.HasFailed(); ++i) {
    std::uint16_t layer = 0;
    char name[256] = "";
    if constexpr (!Archive::kLoads) {
      layer = static_cast<std::uint16_t>(next->first);
      platform::CopyText(name, next++->second);
    }
    file.Number(layer);
    file.Name(name);
    if (layer >= kLayers) file.Fail();
    if constexpr (Archive::kLoads) names[layer] = name;
  }
}

template <class Archive>
void TransferLineTypes(Archive& file, PX_STYLES& styles) {
  std::uint16_t count = kLineTypes;
  file.Number(count);
  if (count > kLineTypes) file.Fail();
  for (int i = 0; i < count && !file.HasFailed(); ++i) {
    PX_LINE_TYPE& type = styles.lineTypes[i];
    file.Name(type.name);
    file.Range(&type.count, &type + 1);
    const std::int32_t dashes = type.count;
    type.count = std::clamp<std::int32_t>(dashes, 0, sizeof type.dash / sizeof(double));
  }
}

template <class Archive>
void TransferColours(Archive& file, PX_STYLES& styles) {
  std::uint16_t count = kColours;
  file.Number(count);
  if (count > kColours) file.Fail();
  for (int i = 0; i < count && !file.HasFailed(); ++i) {
    PX_COLOUR& colour = styles.colours[i];
    file.Name(colour.name);
    file.Range(&colour.red, &colour + 1);
  }
}

template <class Archive>
void TransferInfo(Archive& file, PX_DBHEAD_RECORD& info) {
  for (auto& text : info.texts) file.Text(text);
  file.Range(&info.created, info.texts2);
  for (auto& text : info.texts2) file.Text(text);
  file.Range(&info.drawingWidth, info.text3);
  TransferSize(file, sizeof info.text3 + sizeof info.gap);
  file.Range(info.text3, &info.elementCount);
  TransferSize(file, offsetof(PX_DBHEAD_RECORD, layers) - offsetof(PX_DBHEAD_RECORD, elementCount));
  file.Range(&info.elementCount, &info.layers);

  PX_LAYER_TABLE& layers = info.layers;
  const std::int32_t size = TransferSize(file, kLayerBlockSize);
  const bool old = info.version <= kOldVersion;
  if (size != (old ? kOldLayerBlockSize : kLayerBlockSize)) file.Fail();
  file.Range(&layers.current, &layers.lock);
  if (old) {
    file.Gap(sizeof layers.nameSlots);
  } else {
    file.Range(&layers.lock, layers.nameSlots);
  }
  file.Range(layers.shortTexts, layers.gap);

  TransferLineTypes(file, info.styles);
  TransferColours(file, info.styles);
  std::uint16_t widths = sizeof info.styles.widths;
  file.Number(widths);
  file.Range(info.styles.widths, &info + 1);
}

template <class Archive>
void TransferPage(Archive& file, PX_PAGE& page) {
  PX_DBHEAD_RECORD& info = page.info;
  PX_LAYER_TABLE& layers = info.layers;
  const std::int32_t size = TransferSize(file, kPageSize);
  const bool old = size == kOldPageSize;
  if (!old && size != kPageSize) file.Fail();
  file.Range(&page.head, &page.head + 1);
  file.Range(&info, &layers.lock);
  if (!old) file.Range(&layers.lock, layers.nameSlots);
  file.Gap(sizeof layers.nameSlots);
  file.Range(layers.shortTexts, layers.gap);
  if (!old) file.Range(layers.gap, &layers + 1);
  file.Range(&info.styles, &info + 1);
  file.Range(&page.tail, &page.tail + 1);
  TransferLayerNames(file, page.info.layerNames);
}

template <class Archive>
void TransferPages(Archive& file, PX_DB& db) {
  std::int32_t count = PXioGetPageCount(&db);
  file.Number(count);
  const auto page = std::make_unique<PX_PAGE>();
  for (int i = 0, id = 0; i < count && !file.HasFailed(); ++i) {
    if constexpr (Archive::kLoads) {
      *page = {};
    } else {
      id = PXioGetNextPage(id, page.get(), &db);
    }
    TransferPage(file, *page);
    if constexpr (Archive::kLoads) {
      if (!drawdb::IsSound(page->info) || !IsSound(page->tail.transform)) file.Fail();
      if (!file.HasFailed() && PXioAddPage(page->head.id, page.get(), &db) == 0) file.Fail();
    }
  }
}

// What the handle holds: the drawing's transform, but not whether it is on, and the state of the pages.
template <class Archive>
void TransferHandle(Archive& file, PX_DB& db) {
  std::int32_t transformOn = db.transformOn;
  file.Number(transformOn);
  file.Range(&db.transform, &db.transform + 1);
  file.Gap(1);

  PX_PAGE_STATE& pages = db.pages;
  if (TransferSize(file, sizeof pages) == kOldPageStateSize) {
    file.Range(&pages.current, &pages.unused);
    for (auto* set : {&pages.unused, &pages.display, &pages.detect}) {
      *set = {};
      file.Range(set, reinterpret_cast<char*>(set) + sizeof *set / 2);
    }
  } else {
    file.Range(&pages, &pages + 1);
  }
}

// Where a window once stood. Views keep that themselves now.
template <class Archive>
void TransferViewState(Archive& file) {
  std::int32_t kind = 0;
  file.Number(kind);
  if (kind == 0) return;
  std::int32_t size = kViewStateSize;
  if (kind != 1) file.Number(size);
  file.Gap(static_cast<std::uint32_t>(size));
}

// The links of the drawing that are kept; pages stand for themselves.
constexpr bool IsKept(std::int32_t kind) {
  return (kind >= 1 && kind <= 5) || kind == 8 || (kind >= 36 && kind <= 43) || (kind >= 210 && kind <= 213);
}

template <class Archive>
void TransferData(Archive& file, PX_DB& db) {
  std::vector<PX_LINK> links;
  if constexpr (!Archive::kLoads) {
    for (const PX_STORED_DATA& data : db.store->data) {
      if (!IsKept(data.link.kind)) continue;
      links.push_back(data.link);
      links.back().payload = data.payload.data();
    }
  }
  Transfer(file, links);
  if constexpr (Archive::kLoads) {
    for (const PX_LINK& link : links) {
      if (!file.HasFailed() && PXioDbAddData(&db, &link) == 0) file.Fail();
    }
  }
}

template <class Archive>
void TransferHead(Archive& file, PX_DB& db) {
  TransferInfo(file, *db.info);
  TransferLayerNames(file, db.info->layerNames);
  if (db.info->version > kOldVersion) {  // a record of data that nobody uses
    TransferSize(file, kOldVersion);
    file.Gap(static_cast<std::uint32_t>(TransferSize(file, 0)));
  }
  TransferHandle(file, db);
  const PX_PAGE_STATE pages = db.pages;
  TransferPages(file, db);
  db.pages = pages;  // each page that was added is shown
  TransferViewState(file);
  TransferData(file, db);
}

}  // namespace

bool IsSound(const PX_DBHEAD_RECORD& info) {
  const double sizes[] = {info.drawingWidth, info.drawingHeight, info.paperWidth, info.paperHeight, info.scale};
  return std::ranges::all_of(sizes, [](double size) { return std::isfinite(size) && size >= 0; });
}

HeadResult LoadHead(const platform::RiffReader& chunk, bool acceptNewer, PX_DB& db) {
  LoadArchive file(chunk);
  std::int32_t format = 0;
  std::uint16_t version = 0;
  file.Number(format);
  file.Number(version);
  if (file.HasFailed()) return HeadResult::kBroken;
  if (format == 0 || (version > kVersion && !acceptNewer)) return HeadResult::kNewer;

  *db.info = PX_DBHEAD();
  db.info->version = version;
  TransferHead(file, db);
  if (!IsSound(db.transform)) db.transform = {};
  if (db.info->layers.current < 0 || db.info->layers.current >= kLayers) db.info->layers.current = 0;
  return file.HasFailed() || !IsSound(*db.info) ? HeadResult::kBroken : HeadResult::kRead;
}

void SaveHead(platform::RiffWriter& chunk, PX_DB& db) {
  SaveArchive file(chunk);
  db.info->version = kVersion;
  file.Number(kHeadFormat);
  file.Number(kVersion);
  TransferHead(file, db);
  file.Flush();
}

}  // namespace drawdb
