// Making and freeing drawings, their information block and the settings of the process.
#include <malloc.h>

#include <ctime>

#include "lib/curves/curves.h"
#include "lib/drawdb/db/store.h"
#include "lib/drawdb/draw/styles.h"

namespace drawdb {

PX_DATE DateOf(std::time_t time) {
  std::tm local{};
  if (time == -1 || localtime_r(&time, &local) == nullptr) return {};
  const auto word = [](int value) { return static_cast<std::uint16_t>(value); };
  return {word(local.tm_year + 1900), word(local.tm_mon + 1), word(local.tm_mday), word(local.tm_wday),
          word(local.tm_hour),        word(local.tm_min),     word(local.tm_sec)};
}

void FillInformation(PX_DBHEAD& info) {
  info.version = 101;
  info.created = info.saved = DateOf(std::time(nullptr));
  info.drawingWidth = info.paperWidth = 1189;
  info.drawingHeight = info.paperHeight = 841;
  info.scale = 1;
  info.paperCode = 16;
  info.tolerance = settings.distanceTolerance;
  info.angleToleranceCosine = std::cos(settings.angleTolerance);
  info.angleToleranceSine = std::sin(settings.angleTolerance);
  info.always1 = 1;
  info.always3 = 3;
  info.always0 = 0;
  info.alwaysOne = 1;
  info.layers.display.SetAll();
  info.layers.detect.SetAll();
  info.styles = CurrentStyles();
}

}  // namespace drawdb

int PXioCreateDB(PX_DB* db) {
  if (db == nullptr) return 0;
  *db = {};
  return drawdb::OrNothing([&] {
    auto info = std::make_unique<PX_DBHEAD>();
    drawdb::FillInformation(*info);
    db->store = std::make_unique<PX_STORE>().release();
    db->info = info.release();
    db->pages.unused.Set(0);
    db->pages.display.Set(0);
    db->pages.detect.Set(0);
    return 1;
  });
}

int PXioDeleteDB(PX_DB* db) {
  if (db == nullptr) return 0;
  const std::unique_ptr<PX_STORE> store(db->store);
  const std::unique_ptr<PX_DBHEAD> info(db->info);
  *db = {};
  return 0;
}

int PXioGetDBInfo(PX_DBHEAD* info, const PX_DB* db) {
  if (info == nullptr || db == nullptr || db->info == nullptr) return 0;
  return drawdb::OrNothing([&] {
    *info = *db->info;
    return 1;
  });
}

PX_DBHEAD* PXioGetDbInfoPtr(int page, const PX_DB* db) {
  if (db == nullptr) return nullptr;
  if (page == 0) return db->info;
  PX_PAGE* record = PXioGetPtPage(page, db);
  return record != nullptr ? &record->info : nullptr;
}

int PXioGetElmNum(const PX_DB* db) { return db != nullptr && db->store != nullptr ? db->store->elements.count : 0; }

int PXioGetFgrpElmNum(const PX_DB* db) {
  return db != nullptr && db->store != nullptr ? db->store->figureGroups.count : 0;
}

// ---- what undo takes back ----

void drawdb::ChangeInformation(PX_STORE& store, std::unique_ptr<OtherInformation> other) {
  store.journal.Reserve();
  OtherInformation& changed = *store.otherInformation.emplace_back(std::move(other));
  changed.Swap();
  if (store.NotesChanges()) {
    store.journal.Note({.kind = Change::kInformation, .node = nullptr, .information = &changed});
  } else {
    store.otherInformation.pop_back();
  }
}

namespace {

// What it says of its sheet, and the texts of its title.
class OtherSheet final : public drawdb::OtherInformation {
 public:
  OtherSheet(PX_DB* db, const PX_DBHEAD_RECORD& info) : db_(db), info_(info) {}
  void Swap() noexcept override {
    Swap(offsetof(PX_DBHEAD_RECORD, texts), offsetof(PX_DBHEAD_RECORD, created));
    Swap(offsetof(PX_DBHEAD_RECORD, texts2), offsetof(PX_DBHEAD_RECORD, elementCount));
  }

 private:
  void Swap(std::size_t from, std::size_t to) noexcept {
    char* const own = reinterpret_cast<char*>(&info_);
    std::swap_ranges(own + from, own + to, reinterpret_cast<char*>(static_cast<PX_DBHEAD_RECORD*>(db_->info)) + from);
  }

  PX_DB* db_;
  PX_DBHEAD_RECORD info_;
};

}  // namespace

int PXioSetDBInfo(const PX_DBHEAD* info, PX_DB* db) {
  if (info == nullptr || db == nullptr || db->store == nullptr) return 0;
  return drawdb::OrNothing([&] {
    PX_LAYER_NAMES names = info->layerNames;
    drawdb::ChangeInformation(*db->store, std::make_unique<OtherSheet>(db, *info));
    static_cast<PX_DBHEAD_RECORD&>(*db->info) = *info;  // from here on nothing can fail
    db->info->layerNames.swap(names);
    return 1;
  });
}

// ---- settings of the process ----

void PXioSetDBInfoEpsValue(double distance, double angle) {
  drawdb::settings.distanceTolerance = distance;
  drawdb::settings.angleTolerance = angle;
}

void PXioGetDBInfoEpsValue(double* distance, double* angle) {
  if (distance != nullptr) *distance = drawdb::settings.distanceTolerance;
  if (angle != nullptr) *angle = drawdb::settings.angleTolerance;
}

int PXioSetEps(double distance, double angle) {
  geometry::SetTolerances(distance, angle);
  return 1;
}

int PXioGetEps(double* distance, double* angle) {
  if (distance != nullptr) *distance = geometry::tolerances.length;
  if (angle != nullptr) *angle = geometry::tolerances.angle;
  return 1;
}

int PXioSetMaxCoord(int limited, double value) {
  drawdb::settings.coordinatesLimited = limited != 0;
  drawdb::settings.largestCoordinate = value;
  return limited;
}

// Building groups in bulk needs no preparation.
int PXioFastAccessOn() { return 1; }
int PXioFastAccessOff() { return 1; }

int PXioClearDustMemory() {
  malloc_trim(0);
  return 1;
}

int NxCreateMemPools(PX_DB*) { return 0; }

int PXioAllFreeEBuffer() { return 1; }  // every drawing frees its own
