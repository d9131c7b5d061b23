// Drawing files: a RIFF form of a preview, the head, the figure groups and the elements.
#include <QImage>

#include <chrono>
#include <ctime>
#include <filesystem>
#include <memory>

#include "lib/drawdb/db/store.h"
#include "lib/drawdb/file/elements.h"
#include "lib/drawdb/file/head.h"
#include "lib/drawdb/file/preview.h"
#include "platform/files.h"
#include "platform/riff.h"
#include "platform/text.h"

using namespace drawdb;
using platform::RiffReader;

namespace {

constexpr const char* kForm = "NXC ";
constexpr const char* kOldForm = "VTX ";

// ---- loading ----

std::int32_t LoadElements(RiffReader& form, PX_DB& db) {
  ElementLoader loader(db);
  std::int32_t failed = PX_FILE_GROUPS;
  if (const auto groups = form.Find("fgrp"); groups && loader.LoadFigureGroups(*groups)) {
    failed = PX_FILE_ELEMENTS;
    if (const auto elements = form.Find("elem"); elements && loader.LoadElements(*elements)) {
      return loader.HasDropped() ? PX_FILE_DROPPED : 0;
    }
  }
  return loader.HasFoundImages() ? PX_FILE_IMAGES : failed;
}

std::int32_t Load(const char* path, bool acceptNewer, bool withElements, PX_DB& db) {
  const std::filesystem::path found = platform::PathOf(path);
  const auto bytes = platform::ReadFile(found);
  if (!bytes) return PX_FILE_OPEN;
  auto form = RiffReader(*bytes).Form(kForm);
  if (!form) form = RiffReader(*bytes).Form(kOldForm);
  if (!form) return PX_FILE_FORM;

  // A drawing is worth more than its preview, so a broken one is no failure.
  RiffReader start = *form;
  if (const auto chunk = start.Find("bmp ")) {
    const QImage preview = LoadPreview(*chunk);
    PXioSetPreview(&db, preview.isNull() ? nullptr : &preview);
  }

  const auto head = form->Find("head");
  const HeadResult result = head ? LoadHead(*head, acceptNewer, db) : HeadResult::kBroken;
  if (result != HeadResult::kRead) return result == HeadResult::kNewer ? PX_FILE_NEWER : PX_FILE_HEAD;
  const std::string name = platform::NameOf(std::filesystem::absolute(found));
  const std::string extension = platform::NameOf(found.extension());
  platform::CopyText(db.info->fileName, name);
  platform::CopyText(db.info->code, extension.empty() ? extension : extension.substr(1));
  return withElements ? LoadElements(*form, db) : 0;
}

int Load(const char* path, PX_DB* db, std::int32_t* status, bool withElements) {
  std::int32_t unasked = 0;
  std::int32_t& result = status != nullptr ? *status : unasked;
  const bool acceptNewer = result == 1;
  result = 0;
  if (path == nullptr || db == nullptr || db->store == nullptr || db->info == nullptr) return 0;
  try {
    result = Load(path, acceptNewer, withElements, *db);
  } catch (const std::bad_alloc&) {
    result = PX_FILE_MEMORY;
  }
  return result == 0 || result == PX_FILE_DROPPED ? 1 : 0;
}

// ---- saving ----

PX_DATE Now() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  const auto word = [](int value) { return static_cast<std::uint16_t>(value); };
  return {word(local.tm_year + 1900), word(local.tm_mon + 1), word(local.tm_mday), word(local.tm_wday),
          word(local.tm_hour),        word(local.tm_min),     word(local.tm_sec)};
}

std::int32_t Save(const char* path, PX_DB& db) {
  platform::FileWriter target(platform::PathOf(path));
  if (!target.IsOpen()) return PX_FILE_OPEN;

  PX_DBHEAD& info = *db.info;
  info.saved = Now();
  if (info.created.year == 0) info.created = info.saved;
  info.elementCount = 0;
  for (const PX_NODE& element : db.store->elements) info.elementCount += ElementSaver::IsSaved(element) ? 1 : 0;

  platform::RiffWriter file(target);
  file.BeginForm(kForm);
  file.Begin("bmp ");
  SavePreview(file, db.store->preview ? *db.store->preview : DrawPreview(db));
  file.End();
  file.Begin("head");
  SaveHead(file, db);
  file.End();
  ElementSaver elements(file, db);
  file.Begin("fgrp");
  elements.SaveFigureGroups();
  file.End();
  file.Begin("elem");
  elements.SaveElements();
  file.End();
  file.End();

  if (elements.HasFoundImages()) return PX_FILE_IMAGES;
  if (file.HasFailed() || !target.Commit()) return PX_FILE_WRITE;
  db.store->preview.reset();  // the next one shows what will have changed
  return 0;
}

}  // namespace

int PXioLoadFileOfVTX(const char* path, PX_DB* db, std::int32_t* status) { return Load(path, db, status, true); }

int PXioLoadInfoOfVTX(const char* path, PX_DB* db, std::int32_t* status) { return Load(path, db, status, false); }

int PXioSaveFileOfVTX(const char* path, PX_DB* db, std::int32_t* status) {
  std::int32_t unasked = 0;
  std::int32_t& result = status != nullptr ? *status : unasked;
  result = 0;
  if (path == nullptr || db == nullptr || db->store == nullptr || db->info == nullptr) return 0;
  try {
    result = Save(path, *db);
  } catch (const std::bad_alloc&) {
    result = PX_FILE_MEMORY;
  }
  return result == 0 ? 1 : 0;
}

int PXioSetPreview(PX_DB* db, const QImage* preview) {
  if (db == nullptr || db->store == nullptr) return 0;
  db->store->preview = preview != nullptr ? std::make_shared<const QImage>(*preview) : nullptr;
  return 1;
}

int PXioGetPreview(const PX_DB* db, QImage* preview) {
  if (db == nullptr || db->store == nullptr || preview == nullptr || !db->store->preview) return 0;
  *preview = *db->store->preview;
  return 1;
}
