// Drawing files: a RIFF form of a preview, the head, the figure groups and the elements.
#include <QImage>

#include <cerrno>
#include <ctime>
#include <filesystem>
#include <memory>
#include <utility>

#include "lib/drawdb/db/store.h"
#include "lib/drawdb/file/elements.h"
#include "lib/drawdb/file/head.h"
#include "lib/drawdb/file/old_head.h"
#include "lib/drawdb/file/preview.h"
#include "platform/files.h"
#include "platform/riff.h"
#include "platform/text.h"

using namespace drawdb;
using platform::RiffReader;

namespace {

// What sets one format apart from the others. Saving writes form; loading tries form first and
// olderForm after it.
struct Kind {
  Generation generation;
  const char* form;
  const char* olderForm;  // also read
  const char* preview;
  bool drawsPreview;
  bool previewHasFileHead;
};

// Saved as "NXC " but read under either name. The formats below repeat their name, so their second
// try finds nothing new.
constexpr Kind kVtx{Generation::kVtx, "NXC ", "VTX ", "bmp ", true, true};
constexpr Kind kVtu{Generation::kVtu, "VTU ", "VTU ", "bmp ", true, true};
constexpr Kind kTvs{Generation::kTvs, "TVS ", "TVS ", "img ", false, true};
constexpr Kind kGma{Generation::kGma, "GMAF", "GMAF", "bmp ", false, false};

constexpr const char* kUnknownForm = "VT2 ";  // drawings whose coding is lost

// Files were read and written all the same.
constexpr std::int32_t kNotes = PX_FILE_DROPPED | PX_FILE_LEFT_OUT;

// What a reader is asked for in the status word.
constexpr std::int32_t kAcceptNewer = 1;
// Has an effect only from Generation::kTvs on; for earlier generations no scales reach the
// elements.
constexpr std::int32_t kRescaleLayers = 4;

// A status of notes alone counts as success, so a caller can get 1 together with a status that is
// not zero. Any other bit makes it 0.
int ResultOf(std::int32_t status) { return (status & ~kNotes) == 0 ? 1 : 0; }

// ---- loading ----

std::int32_t LoadElements(RiffReader& form, Generation generation, const LayerScales* scales, PX_DB& db) {
  // One loader takes all the chunks, so HasDropped at the end speaks for groups, elements and
  // raster together. They are looked up in the order in which Save writes them.
  ElementLoader loader(db, generation);
  const auto groups = form.Find("fgrp");
  if (!groups || !loader.LoadFigureGroups(*groups)) return PX_FILE_GROUPS;
  const auto elements = form.Find("elem");
  if (!elements || !loader.LoadElements(*elements, scales)) return PX_FILE_ELEMENTS;
  // The raster may be absent, unlike the groups and the elements, without which loading fails.
  if (generation == Generation::kVtu) {
    const auto raster = form.Find("rstr");
    if (raster && !loader.LoadRaster(*raster)) return PX_FILE_MEMORY;
  }
  return loader.HasDropped() ? PX_FILE_DROPPED : 0;
}

std::int32_t Load(const std::filesystem::path& found, const std::string& bytes, const Kind& kind, std::int32_t wishes,
                  bool withElements, PX_DB& db) {
  // Each try starts from a new reader over the same bytes. Only when both names fail is the
  // unknown form tried, to tell a drawing that cannot be decoded from a file that is none.
  auto form = RiffReader(bytes).Form(kind.form);
  if (!form) form = RiffReader(bytes).Form(kind.olderForm);
  if (!form) return RiffReader(bytes).Form(kUnknownForm) ? PX_FILE_UNKNOWN : PX_FILE_FORM;

  // A drawing is worth more than its preview, so a broken one is no failure.
  RiffReader start = *form;
  // The search runs on a copy, so that form itself is still at its start for the head. An image
  // that cannot be decoded clears the preview in db, and this happens before the head is checked.
  if (const auto chunk = start.Find(kind.preview)) {
    const QImage preview = LoadPreview(*chunk);
    PXioSetPreview(&db, preview.isNull() ? nullptr : &preview);
  }

  const bool acceptNewer = wishes == kAcceptNewer;
  LayerScales scales{};
  // Starts as broken, so that a form without a head chunk ends in PX_FILE_HEAD like one whose head
  // cannot be read.
  HeadResult result = HeadResult::kBroken;
  if (const auto head = form->Find("head")) {
    result = kind.generation == Generation::kVtx ? LoadHead(*head, acceptNewer, db)
                                                 : LoadOldHead(*head, kind.generation, acceptNewer, db, scales);
  }
  if (result != HeadResult::kRead) return result == HeadResult::kNewer ? PX_FILE_NEWER : PX_FILE_HEAD;
  const std::string name = platform::NameOf(std::filesystem::absolute(found));
  const std::string extension = platform::NameOf(found.extension());
  platform::CopyText(db.info->fileName, name);
  // Drops the dot: ".vtx" becomes "vtx". The test for empty is needed because substr(1) of an
  // empty string throws std::out_of_range, which the caller does not catch.
  platform::CopyText(db.info->code, extension.empty() ? extension : extension.substr(1));
  if (!withElements) return 0;
  const bool rescales = kind.generation >= Generation::kTvs && (wishes & kRescaleLayers) != 0;
  return LoadElements(*form, kind.generation, rescales ? &scales : nullptr, db);
}

std::int32_t Load(const std::filesystem::path& found, const Kind& kind, std::int32_t wishes, bool withElements,
                  PX_DB& db) {
  constexpr std::size_t kStart = 4U << 20;  // usually holds all but the elements
  if (!withElements) {
    const auto start = platform::ReadStart(found, kStart);
    const std::int32_t result = start ? Load(found, *start, kind, wishes, false, db) : PX_FILE_OPEN;
    // Reading all of the file helps only if the head failed and the start was cut off at 4 MiB,
    // for instance by a large preview. A file of 1 MiB with a bad head was already complete and
    // fails here. If start is null the result is PX_FILE_OPEN, so the first test returns before
    // start is dereferenced.
    if (result != PX_FILE_HEAD || start->size() < kStart) return result;
  }
  const auto bytes = platform::ReadFile(found);
  return bytes ? Load(found, *bytes, kind, wishes, withElements, db) : PX_FILE_OPEN;
}

// Here status goes both ways: it brings the wishes in and takes the result out. Without a status
// there are no wishes and the result shows only in the return value.
int Load(const std::filesystem::path& path, PX_DB* db, std::int32_t* status, const Kind& kind,
         bool withElements = true) {
  std::int32_t unasked = 0;
  std::int32_t& result = status != nullptr ? *status : unasked;
  // Taken out and zeroed in one step, so that a wish is never mistaken for a result, even when the
  // arguments are refused below.
  const std::int32_t wishes = std::exchange(result, 0);
  if (path.empty() || db == nullptr || db->store == nullptr || db->info == nullptr) return 0;
  try {
    result = Load(path, kind, wishes, withElements, *db);
  } catch (const std::bad_alloc&) {
    result = PX_FILE_MEMORY;
  }
  return ResultOf(result);
}

// ---- saving ----

std::int32_t FailureOf(const platform::FileWriter& file, std::int32_t otherwise) {
  // A full disk, a used-up quota and a file too large are told apart as PX_FILE_WRITE. For other
  // errors the caller names the status that fits its step.
  const int error = file.Error();
  return error == ENOSPC || error == EDQUOT || error == EFBIG ? PX_FILE_WRITE : otherwise;
}

// Writes the chunks in the order preview, head, groups, elements, raster, and ends with Commit.
// The drawing itself changes too: its dates and element count are set before the head is written,
// and stay set if saving fails later.
std::int32_t Save(const std::filesystem::path& path, const Kind& kind, PX_DB& db) {
  platform::FileWriter target(path);
  if (!target.IsOpen()) return FailureOf(target, PX_FILE_OPEN);

  platform::RiffWriter file(target);
  ElementSaver elements(file, db, kind.generation);
  PX_DBHEAD& info = *db.info;
  info.saved = DateOf(std::time(nullptr));
  // Year zero stands for a drawing without a creation date; its first save gives it the same time
  // for both.
  if (info.created.year == 0) info.created = info.saved;
  // Counted ahead, since the head is written before the elements.
  info.elementCount = elements.CountElements();

  file.BeginForm(kind.form);
  // A preview set by the caller or left from loading goes first. Without one, VTX and VTU draw
  // their own, while TVS and GMA leave the chunk out.
  if (db.store->preview || kind.drawsPreview) {
    file.Begin(kind.preview);
    SavePreview(file, db.store->preview ? *db.store->preview : DrawPreview(db), kind.previewHasFileHead);
    file.End();
  }
  bool whole = true;
  file.Begin("head");
  if (kind.generation == Generation::kVtx) {
    SaveHead(file, db);
  } else {
    // SaveOldHead must stay on the left of &&, or a drawing with pages would be saved with an
    // empty head chunk. Pages make the save incomplete, which is reported below as
    // PX_FILE_LEFT_OUT.
    whole = SaveOldHead(file, kind.generation, db) && PXioGetPageCount(&db) == 0;
  }
  file.End();
  file.Begin("fgrp");
  elements.SaveFigureGroups();
  file.End();
  file.Begin("elem");
  elements.SaveElements();
  file.End();
  if (elements.HasRaster()) {
    file.Begin("rstr");
    elements.SaveRaster();
    file.End();
  }
  file.End();

  // After a failed write Commit is not called at all.
  if (file.HasFailed() || !target.Commit()) return FailureOf(target, PX_FILE_DEVICE);
  db.store->preview.reset();  // the next one shows what will have changed
  return whole && !elements.HasLeftOut() ? 0 : PX_FILE_LEFT_OUT;
}

// Unlike in loading, what status holds on entry is ignored.
int Save(const std::filesystem::path& path, PX_DB* db, std::int32_t* status, const Kind& kind) {
  std::int32_t unasked = 0;
  std::int32_t& result = status != nullptr ? *status : unasked;
  result = 0;
  if (path.empty() || db == nullptr || db->store == nullptr || db->info == nullptr) return 0;
  try {
    result = Save(path, kind, *db);
  } catch (const std::bad_alloc&) {
    result = PX_FILE_MEMORY;
  }
  return ResultOf(result);
}

// A null name becomes an empty path, which Load and Save refuse; a path must not be constructed
// from a null pointer.
std::filesystem::path PathOf(const char* name) {
  return name != nullptr ? platform::PathOf(name) : std::filesystem::path();
}

}  // namespace

int PXioLoadFileAt(const std::filesystem::path& path, PX_DB* db, std::int32_t* status) {
  return Load(path, db, status, kVtx);
}
int PXioSaveFileAt(const std::filesystem::path& path, PX_DB* db, std::int32_t* status) {
  return Save(path, db, status, kVtx);
}

int PXioLoadFileOfVTX(const char* path, PX_DB* db, std::int32_t* status) {
  return Load(PathOf(path), db, status, kVtx);
}
// Stops after the head, but the preview, file name and extension are taken over as in a full load.
int PXioLoadInfoOfVTX(const char* path, PX_DB* db, std::int32_t* status) {
  return Load(PathOf(path), db, status, kVtx, false);
}
int PXioSaveFileOfVTX(const char* path, PX_DB* db, std::int32_t* status) {
  return Save(PathOf(path), db, status, kVtx);
}

int PXioLoadFileOfVTU(const char* path, PX_DB* db, std::int32_t* status) {
  return Load(PathOf(path), db, status, kVtu);
}
int PXioLoadInfoOfVTU(const char* path, PX_DB* db, std::int32_t* status) {
  return Load(PathOf(path), db, status, kVtu, false);
}
int PXioSaveFileOfVTU(const char* path, PX_DB* db, std::int32_t* status) {
  return Save(PathOf(path), db, status, kVtu);
}

int PXioLoadFileOfTVS(const char* path, PX_DB* db, std::int32_t* status) {
  return Load(PathOf(path), db, status, kTvs);
}
int PXioLoadInfoOfTVS(const char* path, PX_DB* db, std::int32_t* status) {
  return Load(PathOf(path), db, status, kTvs, false);
}
int PXioSaveFileOfTVS(const char* path, PX_DB* db, std::int32_t* status) {
  return Save(PathOf(path), db, status, kTvs);
}

int PXioLoadFileOfGMA(const char* path, PX_DB* db, std::int32_t* status) {
  return Load(PathOf(path), db, status, kGma);
}
int PXioLoadInfoOfGMA(const char* path, PX_DB* db, std::int32_t* status) {
  return Load(PathOf(path), db, status, kGma, false);
}
int PXioSaveFileOfGMA(const char* path, PX_DB* db, std::int32_t* status) {
  return Save(PathOf(path), db, status, kGma);
}

// Keeps a copy, so the caller's image may go afterwards. Null removes the preview and counts as
// success.
int PXioSetPreview(PX_DB* db, const QImage* preview) {
  if (db == nullptr || db->store == nullptr) return 0;
  db->store->preview = preview != nullptr ? std::make_shared<const QImage>(*preview) : nullptr;
  return 1;
}

// Without a stored preview it returns 0 and leaves the caller's image untouched.
int PXioGetPreview(const PX_DB* db, QImage* preview) {
  if (db == nullptr || db->store == nullptr || preview == nullptr || !db->store->preview) return 0;
  *preview = *db->store->preview;
  return 1;
}
