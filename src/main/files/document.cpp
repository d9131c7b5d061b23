// A document: the drawing database with what a window knows about it.
#include <QDateTime>
#include <QFileInfo>

#include "main/files/drawing_files.h"
#include "main/system/papers.h"
#include "main/system/system.h"
#include "main/window/window_table.h"

namespace {

constexpr int kFirstColour = 4;

int Within(int value, int count, int otherwise) { return value >= 0 && value < count ? value : otherwise; }

// New elements take these until the user chooses others.
KO_SYS_ATR FirstAttributes() {
  const ConfigData& config = GetCadSystem().config;
  const LocalSettingsSetup& setup = GetCadSystem().setup;
  constexpr int kMarks = 16;
  KO_SYS_ATR attributes{};
  const int colour = setup.iDrawColorMode == 1 ? setup.iDrawColor : config.INIT_PARAMETER_00;
  attributes.colour = Within(colour, kColours, kFirstColour);
  attributes.lineType = Within(config.INIT_PARAMETER_01, kLineTypes, 0);
  attributes.lineWidth = Within(config.INIT_PARAMETER_02, kLineWidths, 0);
  attributes.startMark = Within(config.INIT_PARAMETER_03, kMarks, 0);
  attributes.endMark = Within(config.INIT_PARAMETER_04, kMarks, 0);
  attributes.display.SetAll();
  attributes.detect.SetAll();
  platform::CopyText(attributes.text.font, config.STRINFO_FONTNAME);
  attributes.text.height = config.STRINFO_HEIGHT;
  attributes.text.widthRatio = config.STRINFO_CHARRATIO;
  attributes.text.pitch = config.STRINFO_INTERVAL;
  attributes.text.colour = config.STRINFO_COLOR;
  return attributes;
}

bool IsShared(const std::string& fileName) { return GetCadSystem().config.SHARE == 1 && fileName.size() > 2; }

}  // namespace

std::shared_ptr<PX_DB> MakeDatabase() {
  std::shared_ptr<PX_DB> database(new PX_DB, [](PX_DB* db) {
    PXioDeleteDB(db);
    delete db;
  });
  if (PXioCreateDB(database.get()) == 0) return nullptr;
  const LocalSettingsSetup& setup = GetCadSystem().setup;
  PXioUndoFgSet(database.get(), setup.iUndoCount != 0 ? 1 : 0);
  database->pages.display.Set(0);
  database->pages.detect.Set(0);
  // The sheet of a new drawing.
  PX_DBHEAD& info = *database->info;
  info.scale = setup.dDefPaperScale;
  const Paper paper = PaperOf(setup.iDefPaperType);
  const bool isThatLarge = paper.width == setup.dDelPaperCx && paper.height == setup.dDelPaperCy;  // set one by one
  info.paperCode = isThatLarge ? paper.code : PaperOf(kPapers).code;
  info.paperWidth = setup.dDelPaperCx;
  info.paperHeight = setup.dDelPaperCy;
  info.drawingWidth = info.paperWidth / info.scale;
  info.drawingHeight = info.paperHeight / info.scale;
  info.originAtCorner = setup.bPaperOrg;
  return database;
}

PDBINFO MakeDocument(std::shared_ptr<PX_DB> database) {
  static int lastId = 0;
  PDBINFO document;
  document.database = std::move(database);
  document.attributes = FirstAttributes();
  document.documentId = ++lastId;
  return document;
}

void SetCurrentLayer(PDBINFO& document, int page, int layer) {
  document.attributes.layer = static_cast<std::uint16_t>(layer);
  document.Db()->pages.current = page;
  PXioGetDbInfoPtr(page, document.Db())->layers.current = layer;
}

// ---- the file stays reserved while its drawing is open ----

void LockDocumentFile(const PDBINFO& document) {
  if (!IsShared(document.fileName)) return document.file->lock.Release();
  WriteSystemLog(2, "%s%s", "[Share Ctrl  ] :○ "_sj, document.fileName.c_str());
  document.file->lock.Take(platform::PathOf(document.fileName));
}

void NoteDocumentFile(const PDBINFO& document) {
  const std::filesystem::path path = platform::PathOf(document.fileName);
  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(path, error);
  document.file->size = error ? DrawingFile().size : size;
  document.file->written = std::filesystem::last_write_time(path, error);
  const DrawingFormat* const format = FindDrawingFormat(document.fileName);
  if (format != nullptr && format->load == nullptr) TakeFileDate(document.fileName, *document.Db());
}

void TakeFileDate(const std::string& name, PX_DB& drawing) {
  const QDateTime written = QFileInfo(platform::PathOf(name)).lastModified();
  const QDate date = written.date();
  const QTime time = written.time();
  const auto word = [](int value) { return static_cast<std::uint16_t>(value); };
  drawing.info->saved = {word(date.year()), word(date.month()),  word(date.day()),   word(date.dayOfWeek() % 7),
                         word(time.hour()), word(time.minute()), word(time.second())};
}

bool HasOthersDocumentFile(const PDBINFO& document) {
  constexpr std::chrono::seconds kGrid(2);  // some disks and servers round the time of a file when it is closed
  const std::filesystem::path path = platform::PathOf(document.fileName);
  std::error_code error;
  if (!std::filesystem::exists(path, error)) return false;
  const auto later = std::filesystem::last_write_time(path, error) - document.file->written;
  return std::filesystem::file_size(path, error) != document.file->size || later > kGrid || later < -kGrid;
}

bool HasLostDocumentFile(const PDBINFO& document) {
  std::error_code error;
  const bool wasThere = document.file->size != DrawingFile().size;
  return wasThere && !std::filesystem::exists(platform::PathOf(document.fileName), error);
}

bool ProbeDocumentFile(const std::string& name) {
  if (!IsShared(name)) return true;
  platform::FileLock probe;
  return probe.Take(platform::PathOf(name));
}
