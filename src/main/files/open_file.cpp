// From the name of a file to an open drawing.
#include "lib/widgets/layer_list.h"
#include "main/files/drawing_files.h"
#include "main/files/files.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/window/window_table.h"
#include "platform/ui/message_box.h"

namespace {

constexpr int kLoadFailed = 1004;
constexpr int kNewerVersion = 1008;
constexpr int kReferenceOnly = 7222;
constexpr int kNoMoreWindows = 7237;
constexpr int kWarningCaption = 7380;

struct Reason {
  int bit;  // PX_FILE_STATUS
  const char* text;
};

constexpr Reason kReasons[] = {
    {PX_FILE_HEAD, "図面情報が異常です"_sj},
    {PX_FILE_MEMORY, "メモリが不足しています\n読込を中断しました"_sj},
    {PX_FILE_GROUPS, "FGRP情報が異常です"_sj},
    {PX_FILE_ELEMENTS, "要素情報が異常です"_sj},
    {PX_FILE_UNKNOWN, "未知の形式のファイルです。処理を続行できません。"_sj},
    {PX_FILE_FORM, "ファイルが異常です。図面と認識できません。"_sj},
};

void ShowReason(const std::string& name, int status) {
  ShowErrorBox(platform::Format("%s\n\n%s", name.c_str(), ReasonOf(status)));
}

int Load(const std::string& name, const DrawingFormat& format, bool acceptNewer, PX_DB& database, int& status) {
  return LoadWith({format.load, PXioLoadFileOfVTX, PXioLoadFileOfVTU, PXioLoadFileOfTVS, PXioLoadFileOfGMA}, name,
                  acceptNewer, database, status);
}

// Where new elements go: where they went last, or on the first layer that has a name or a use.
int FirstLayer(const PX_DB& drawing) {
  if (GetCadSystem().config.INPUTLAYERLOAD != 0) return drawing.info->layers.current;
  return LayersOf(drawing).pages[0].groups[0].layers[0].number;
}

// Reads into a database of its own, so that a file that fails leaves nothing behind.
std::shared_ptr<PX_DB> LoadOwn(const std::string& name, const DrawingFormat& format, bool* isNewer = nullptr) {
  std::int32_t status = 0;
  std::shared_ptr<PX_DB> database = MakeDatabase();
  if (database == nullptr) return nullptr;
  int loaded = Load(name, format, false, *database, status);
  if (loaded == 0 && status == PX_FILE_NEWER) {
    WriteSystemLog(2, "[ERROR       ] : LOAD FILE VTF/2 Load New Version File");
    const platform::Answer answer = platform::Ask(GetMainFrameWnd(), GetMessageText(kNewerVersion), "LoadingError",
                                                  platform::Icon::Question, platform::Buttons::YesNo);
    if (answer != platform::Answer::Yes) return nullptr;
    database = MakeDatabase();
    if (database == nullptr) return nullptr;
    loaded = Load(name, format, true, *database, status);
    if (isNewer != nullptr) *isNewer = true;
  }
  if (loaded == 0) {
    WriteSystemLog(2, "[ERROR       ] : LOAD FILE TVS");
    ShowReason(name, status);
    return nullptr;
  }
  if ((status & PX_FILE_DROPPED) != 0) {
    ShowErrorBox(platform::Format("%s\n\n異常な値を持つ要素を除いて読み込みました。"_sj, name.c_str()));
  }
  return database;
}

const DrawingFormat* FormatOf(const std::string& name) {
  const DrawingFormat* const format = FindDrawingFormat(name);
  if (format == nullptr) ShowErrorBox(platform::Format("%s\nファイルは、図面と認識できません。"_sj, name.c_str()));
  return format;
}

bool OpensForReference(const std::string& name) {
  if (ProbeDocumentFile(name)) return false;
  // Nobody answers where another program has started this one.
  if (GetCadSystem().config.bNoLoadErrMsg != 0 || LinkModeOf(GetCadSystem().linkTask) != LinkMode::None) return true;
  platform::Ask(GetMainFrameWnd(), GetMessageText(kReferenceOnly), GetMessageText(kWarningCaption),
                platform::Icon::Warning);
  return true;
}

int ShowLoaded(PDBINFO document) {
  PX_LAYER_TABLE& layers = document.Db()->info->layers;
  layers.current = FirstLayer(*document.Db());
  document.attributes.display = layers.display;
  document.attributes.detect = layers.detect;
  document.attributes.layer = static_cast<std::uint16_t>(layers.current);
  return ShowOpened(ShowInWindow(std::move(document)));
}

bool hasOpenedScan = false;
bool keepsEmptyDrawings = false;

// The drawing gets no name: one of the same name may lie beside the scan.
int OpenScan(const std::string& name) {
  hasOpenedScan = true;
  if (const std::optional<int> both = OpenLinkedDrawing(name)) return *both;
  const WaitCursor wait;
  std::shared_ptr<PX_DB> drawing = LoadScan(name, true);
  if (drawing == nullptr) {
    ShowErrorBox(platform::Format("%s\n\nこのファイルのラスターデータは表示できません"_sj, name.c_str()));
    return 0;
  }
  return ShowOpened(OpenNewCadWnd(std::move(drawing)));
}

}  // namespace

int ShowOpened(CCadwinView* view) {
  if (view == nullptr) return 0;
  if (!IsCmdBusy()) CloseEmptyUntitledWnds(view);
  ShowElementCount(GetCadWndElementCount(view));
  return 1;
}

bool HasOpenedScan() { return hasOpenedScan; }

void KeepEmptyDrawings(bool on) {
  keepsEmptyDrawings = on;
  if (on) hasOpenedScan = false;
}

int LoadWith(std::initializer_list<DrawingLoader> loaders, const std::string& name, bool acceptNewer, PX_DB& database,
             int& status) {
  int loaded = 0;
  for (const DrawingLoader load : loaders) {
    status = acceptNewer ? 1 : 0;
    loaded = load(name.c_str(), &database, &status);
    if (status != PX_FILE_FORM) break;
  }
  return loaded;
}

const char* ReasonOf(int status) {
  const auto reason = std::ranges::find_if(kReasons, [&](const Reason& row) { return (status & row.bit) != 0; });
  return reason != std::end(kReasons) ? reason->text : GetMessageText(kLoadFailed);
}

int OpenDrawingFile(std::string_view path, bool isChosen) {
  if (path.empty()) return 0;
  std::error_code error;
  const std::filesystem::path file = std::filesystem::absolute(platform::PathOf(path), error).lexically_normal();
  const std::string name = platform::NameOf(file);
  WriteSystemLog(2, "[FileOpen VTF] %s", name.c_str());
  if (!std::filesystem::is_regular_file(file, error)) {
    platform::Ask(GetMainFrameWnd(), platform::Format("ファイルが存在しません\n[%s]"_sj, name.c_str()), "ERROR");
    return 0;
  }
  const bool isScan = IsScan(name);
  const DrawingFormat* const format = isScan ? nullptr : FormatOf(name);
  if (format == nullptr && !isScan) return 0;
  if (CCadwinView* const open = FindCadWndByFileName(name, nullptr); open != nullptr) {
    SwitchToCadWnd(open);
    return 1;
  }
  if (IsWindowTableFull()) {
    ShowErrorBox(GetMessageText(kNoMoreWindows));
    return 0;
  }
  if (isScan) return OpenScan(name);
  if (format->load == nullptr) return OpenWithPlugin(name, *format, isChosen);

  const WaitCursor wait;
  PDBINFO document = MakeDocument(nullptr);
  document.fileName = name;
  NoteDocumentFile(document);
  document.database = LoadOwn(name, *format, &document.file->isNewer);
  if (document.Db() == nullptr) return 0;
  document.referenceMode = OpensForReference(name);
  if (!document.referenceMode) LockDocumentFile(document);
  return ShowLoaded(std::move(document));
}

// The user has to save it again.
bool OpenCopy(const std::filesystem::path& path, const std::string& name) {
  PDBINFO document = MakeDocument(MakeDatabase());
  if (document.Db() == nullptr) return false;
  std::int32_t status = 0;
  if (PXioLoadFileAt(path, document.Db(), &status) == 0) {
    ShowReason(name.empty() ? platform::NameOf(path) : name, status);
    return false;
  }
  document.file->recovered = name;
  platform::CopyText(document.Db()->info->fileName, name);
  document.modified = true;
  return ShowLoaded(std::move(document)) != 0;
}

// The command may still work on the empty drawing in front of which it began: that goes when it has ended.
int OpenDrawingForCommand(const std::string& name) {
  const int isOpen = OpenDrawingFile(name);
  if (isOpen != 0 && GetCadSystem().config.CMDFILEOPN_NOZUMEN != 0 && !keepsEmptyDrawings) {
    WhenIdle(MainFrameWidget(), [] { CloseEmptyUntitledWnds(nullptr); });
  }
  return isOpen;
}

std::shared_ptr<PX_DB> LoadDrawing(const std::string& name) {
  const DrawingFormat* const format = FormatOf(name);
  if (format == nullptr) return nullptr;
  const WaitCursor wait;
  return format->load != nullptr ? LoadOwn(name, *format) : LoadWithPlugin(name, format->reader);
}

// Its elements are handed to the command that places them.
void PlaceDrawingFile(const std::string& name, bool isSymbol) {
  constexpr int kPlace = 5950;
  std::shared_ptr<PX_DB> drawing = LoadDrawing(name);
  if (drawing == nullptr) return;
  SetTempMark(nullptr);
  static std::shared_ptr<PX_DB> placed;  // lives on while they hang on the cursor
  placed = std::move(drawing);
  PX_MARK* const all = PXioCreateMark(placed.get());
  PX_ELEMENT element{};
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &element, placed.get()); node != nullptr;
       node = PXioReadElement(node, 1, &element, placed.get())) {
    if (element.paperSpace == 0) PXioSetMark(node, all);  // its sheet stays behind
  }
  SetTempMark(all);
  platform::Post(GetMainFrameWnd(), {KOMSG_RUN_SYSCMD, kPlace}, isSymbol ? "/SYMBOL" : "");
}
