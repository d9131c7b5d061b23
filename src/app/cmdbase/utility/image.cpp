// イメージ: puts pictures from files, the clipboard or a scanner on the sheet, and moves, copies and deletes them. A
// frame keeps the proportions of its picture.
#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QImageReader>
#include <QtEndian>

#include "app/cmdbase/utility/scanner.h"
#include "lib/drawdb/drawdb.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"

namespace {

enum Part { NOTHING, DELETE = 2, MOVE, LOAD = 5, COPY, PASTE, SCAN = 10 };  // what is done, too

constexpr PanelPart kPanel[] = {
    {PanelPart::PUSH, LOAD, "ﾌｧｲﾙ読込"_sj, {0, 0, 16, 1}},
    {PanelPart::PUSH, PASTE, "ｸﾘｯﾌﾟﾎﾞｰﾄﾞ取込"_sj, {0, 1, 16, 1}},
    {PanelPart::PUSH, SCAN, "ｽｷｬﾅｰ取込"_sj, {0, 2, 16, 1}},
    {PanelPart::PUSH, MOVE, "ｲﾒｰｼﾞ移動"_sj, {0, 4, 16, 1}},
    {PanelPart::PUSH, DELETE, "ｲﾒｰｼﾞ削除"_sj, {0, 5, 16, 1}},
    {PanelPart::PUSH, COPY, "ｲﾒｰｼﾞ複写"_sj, {0, 6, 16, 1}},
};

class CEditImage final : public DrawCommand {
 public:
  CEditImage() : DrawCommand("IMAGE", kPanel, {}) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  const char* Prompt() const override;
  Awaited Awaits() const override;
  bool FigureBegun() const override { return work_ != NOTHING; }
  void DropFigure() override;
  void StepBack() override;
  void OnPanelEvent(int part, int before) override;
  void OnPick(PX_NODE* element, DPOINT at) override;
  void OnPointEvent(DPOINT point) override;

  void Load();
  void Paste();
  void Scan();
  void Take(const QImage& picture);
  bool MakeFrame(DPOINT cursor, PX_ELEMENT& image) const;

  int work_ = NOTHING;
  PX_ELEMENT image_{};  // to be placed; without a type while one is awaited
  HeldPicture read_;
  PX_NODE* picked_ = nullptr;
  std::optional<DPOINT> corner_;
};

const char* CEditImage::Prompt() const {
  if (corner_) return "作図する枠の終点の位置を指定してください。(ESC=始点)"_sj;
  if (image_.type != 0) return "作図する枠の始点の位置を指定してください。(ESC=終了)"_sj;
  switch (work_) {
    case DELETE: return "削除するイメージを指定してください(ESC=戻る)"_sj;
    case MOVE: return "移動させるイメージを指定してください(ESC=戻る)"_sj;
    case COPY: return "複写するイメージを指定してください(ESC=戻る)"_sj;
    default: return "処理を指定してください(ESC=終了)"_sj;
  }
}

Awaited CEditImage::Awaits() const {
  if (image_.type != 0) return {};
  return {work_ == NOTHING ? 0u : PEV_GETELEM | PEV_LOCKLAYER, PX_KIND_IMAGE};
}

void CEditImage::DropFigure() {
  work_ = NOTHING;
  image_ = {};
  read_.reset();
  picked_ = nullptr;
  corner_.reset();
}

void CEditImage::StepBack() { corner_ ? corner_.reset() : DropFigure(); }

void CEditImage::OnPanelEvent(int part, int /*before*/) {
  DropFigure();
  switch (part) {
    case LOAD: return Load();
    case PASTE: return Paste();
    case SCAN: return Scan();
    default: work_ = part;
  }
}

// ---- reading ----

bool IsBitmapName(std::string_view name) {
  return name.size() > 4 && platform::EqualIgnoringCase(name.substr(name.size() - 4), ".bmp");
}

// Qt leaves the rows black that a bitmap file lacks.
bool LacksRows(const QByteArray& file) {
  const auto at = [&file](int place) { return qint64{qFromLittleEndian<qint32>(file.constData() + place)}; };
  constexpr int kPixels = 10, kHeadSize = 14, kWidth = 18, kHeight = 22, kPlanesAndBits = 26, kPacking = 30;
  const bool isPlain = at(kHeadSize) >= 40 && (at(kPacking) == 0 || at(kPacking) == 3);
  const qint64 rowSize = (at(kWidth) * (at(kPlanesAndBits) >> 16) + 31) / 32 * 4;
  return isPlain && file.size() < at(kPixels) + rowSize * std::abs(at(kHeight));
}

// Qt leaves grey what a JPEG file lacks. Its last part is the end mark; each part but the pixels tells its length.
bool IsWholeJpeg(const QByteArray& file) {
  const auto at = [&file](qsizetype place) { return static_cast<std::uint8_t>(file[place]); };
  constexpr int kEnd = 0xD9, kPixels = 0xDA;
  qsizetype place = 2;
  while (place + 4 <= file.size()) {
    while (place + 1 < file.size() && at(place) == 0xFF && at(place + 1) == 0xFF) ++place;
    if (place + 4 > file.size()) break;
    const int kind = at(place + 1);
    if (at(place) != 0xFF || kind == kEnd) return kind == kEnd;
    place += 2 + (at(place + 2) << 8 | at(place + 3));
    if (kind != kPixels) continue;
    const auto isPixel = [&] { return at(place) != 0xFF || at(place + 1) == 0 || (at(place + 1) & 0xF8) == 0xD0; };
    while (place + 1 < file.size() && isPixel()) ++place;
  }
  return place + 1 < file.size() && at(place) == 0xFF && at(place + 1) == kEnd;
}

void CEditImage::Load() {
  char folder[257] = "";
  KoGetSysIni("SYSTEM", "ZUMENDIR", folder);
  const std::vector<std::string> names =
      platform::AskForFiles("読込"_sj,
                            "ｲﾒｰｼﾞ (*.jpg *.jpeg *.bmp *.png);;JPEG (*.jpg *.jpeg);;ﾋﾞｯﾄﾏｯﾌﾟ (*.bmp);;PNG (*.png);;"
                            "All Files (*)"_sj,
                            platform::FileWish::Open, {}, folder);
  if (names.empty()) return;
  KoDSP_MSG("イメージデータを読み込み中です。しばらくお待ちください。"_sj);
  constexpr int kMostMegabytes = 1024;
  QImageReader::setAllocationLimit(kMostMegabytes);
  const auto bytes = platform::ReadFile(platform::PathOf(names.front()), std::size_t{kMostMegabytes} << 20);
  if (!bytes) return Warn("ファイルを読み込めません。大きすぎるか、読取が許可されていません。"_sj, "読込"_sj);
  QByteArray content = QByteArray::fromRawData(bytes->data(), static_cast<qsizetype>(bytes->size()));
  QBuffer buffer(&content);
  QImageReader reader(&buffer);
  reader.setDecideFormatFromContent(true);
  reader.setAutoTransform(true);
  if (!reader.canRead() && IsBitmapName(names.front())) {  // perhaps without its file head
    reader.setDecideFormatFromContent(false);
    reader.setFormat("dib");
  }
  if (!reader.canRead()) return Warn("ファイルのフォーマットが判断できません"_sj, "読込"_sj);
  const QByteArray format = reader.format();
  const QImage picture = reader.read();
  const bool isWhole =
      !picture.isNull() && (format != "bmp" || !LacksRows(content)) && (format != "jpeg" || IsWholeJpeg(content));
  isWhole ? Take(picture) : Warn("ファイルから正常に読み込めませんでした"_sj, "読込"_sj);
}

void CEditImage::Paste() {
  const QImage picture = QGuiApplication::clipboard()->image();
  if (!picture.isNull()) return Take(picture);
  Say("クリップボードに取り扱えるビットマップが登録されていません"_sj, "エラー"_sj, platform::Icon::Error);
}

void CEditImage::Scan() {
  const QImage picture = ScanAcquire(true);
  if (!picture.isNull()) Take(picture);
}

void CEditImage::Take(const QImage& picture) {
  constexpr int kFileHead = 14;  // the drawing keeps what follows it
  QByteArray bitmap;
  QBuffer buffer(&bitmap);
  if (!picture.save(&buffer, "BMP")) return Warn("イメージを取り込むことができませんでした"_sj, "読込"_sj);
  const auto size = static_cast<std::size_t>(bitmap.size() - kFileHead);
  read_.reset(PXioCreatePicture(bitmap.constData() + kFileHead, size));
  image_.type = PX_TYPE_IMAGE;
  image_.picture = read_.get();
  image_.image.pixelWidth = picture.width();
  image_.image.pixelHeight = picture.height();
  image_.image.planes = 1;
  std::memcpy(&image_.image.bitsPerPixel, bitmap.constData() + 28, sizeof image_.image.bitsPerPixel);
  image_.image.fileSize = static_cast<std::int32_t>(size);
  work_ = LOAD;
}

// ---- placing ----

void CEditImage::OnPick(PX_NODE* element, DPOINT /*at*/) {
  if (work_ == DELETE) {
    KoDEL_ELEMENT(element, 0);
    return;
  }
  picked_ = element;
  image_ = Read(element);
  Hold(element);
}

void CEditImage::OnPointEvent(DPOINT point) {
  if (!corner_) {
    corner_ = point;
    return;
  }
  PX_ELEMENT image = image_;
  if (!MakeFrame(point, image)) return;
  Replacement change;
  work_ == MOVE ? change.Put(picked_, image) : change.Add(image);
  const int next = work_ == MOVE ? MOVE : NOTHING;
  if (!change.Commit()) Warn("イメージの登録時にエラーが発生しました。"_sj, "読込"_sj);
  DropFigure();
  work_ = next;
}

bool CEditImage::MakeFrame(DPOINT cursor, PX_ELEMENT& image) const {
  const double width = std::abs(cursor.x - corner_->x);
  const double height = width * image.image.pixelHeight / image.image.pixelWidth;
  const double y = corner_->y < cursor.y ? corner_->y + height : corner_->y - height;
  image.image.corner = {std::min(corner_->x, cursor.x), std::max(corner_->y, y)};
  image.image.oppositeCorner = {std::max(corner_->x, cursor.x), std::min(corner_->y, y)};
  if (work_ != MOVE) image.layer = WithCurrentAttributes(PX_ELEMENT{}).layer;
  return width > Tolerance();
}

int CEditImage::RubberBandProc(DPOINT cursor) {
  PX_ELEMENT image = image_;
  if (!corner_ || !MakeFrame(cursor, image)) return 0;
  const auto [left, top, z] = image.image.corner;
  const auto [right, bottom, z2] = image.image.oppositeCorner;
  const DPOINT corners[] = {{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}};
  for (int i = 0; i < 4; ++i) KoRUB_LINE(corners[i], corners[i + 1]);
  return KoRUB_DSPALL(0);
}

const Command<CEditImage> kCommand("イメージ"_sj);

}  // namespace
