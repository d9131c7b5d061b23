// 文字枠配置: fills a frame with rows of text, from a file, from the window for lines, or from texts of the drawing.
#include "app/cmdbase/text/frame_layout.h"
#include "app/cmdbase/text/lines_input.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/fonts.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/selection_panel.h"
#include "platform/files.h"
#include "platform/text_file.h"
#include "platform/ui/file_dialog.h"

namespace {

enum Part {
  READ = 1,
  EDIT,
  VERTICAL,
  WRAPS,
  COUNT_FIXED,
  COUNT,
  HEIGHT_FIXED,
  HEIGHT,
  PITCH_FIXED,
  PITCH,
  MARGIN_FIXED,
  MARGIN,
  SIDE = 14,
  EXTENT,
  CAPTURE,
  RATIO_FIXED,
  RATIO,
  FONT,
  FINISH,
  ITALIC,
  ERASES,
};
enum Extent { LINE_BY_LINE, ALL_LINES };

constexpr PanelPart kPanel[] = {
    {PanelPart::PUSH, CAPTURE, "取込"_sj, {0, 0, 5, 1}},
    {PanelPart::PUSH, READ, "読込"_sj, {5, 0, 5, 1}},
    {PanelPart::PUSH, EDIT, "編集"_sj, {11, 0, 5, 1}},
    {PanelPart::TEXT, 13, "基点"_sj, {11, 1, 5, 1}},
    {PanelPart::LIST, SIDE, "左寄（上寄）,右寄（下寄）,ｾﾝﾀﾘﾝｸﾞ,均等"_sj, {0, 1, 11, 1}},
    {PanelPart::RADIO, EXTENT, "行配置,全配置"_sj, {0, 2, 16, 1}},
    {PanelPart::CHECK, VERTICAL, "縦書き"_sj, {0, 3, 5, 1}},
    {PanelPart::CHECK, ITALIC, "斜体"_sj, {5, 3, 5, 1}},
    {PanelPart::CHECK, WRAPS, "折り返し"_sj, {10, 3, 6, 1}},
    {PanelPart::CHECK, COUNT_FIXED, "行文字数"_sj, {9, 4, 7, 1}},
    {PanelPart::EDIT, COUNT, "", {0, 4, 9, 1}, "STR_N", "行文字数の入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, HEIGHT_FIXED, "文字高さ"_sj, {9, 5, 7, 1}},
    {PanelPart::EDIT, HEIGHT, "", {0, 5, 9, 1}, "STR_H", "文字高さの入力"_sj, kPositiveNumber},
    {PanelPart::CHECK, PITCH_FIXED, "文字間隔"_sj, {9, 6, 7, 1}},
    {PanelPart::EDIT, PITCH, "", {0, 6, 9, 1}, "STR_I", "文字間隔の入力"_sj, kNumberFromZero},
    {PanelPart::CHECK, MARGIN_FIXED, "枠間隔"_sj, {9, 7, 7, 1}},
    {PanelPart::EDIT, MARGIN, "", {0, 7, 9, 1}, "STR_WI", "枠間隔の入力"_sj, kNumberFromZero},
    {PanelPart::CHECK, RATIO_FIXED, "縦横比"_sj, {9, 8, 7, 1}},
    {PanelPart::EDIT, RATIO, "", {0, 8, 9, 1}, "STR_R", "縦横比の入力"_sj, kPositiveNumber},
    {PanelPart::LIST, FONT, nullptr, {0, 9, 16, 1}},
    {PanelPart::CHECK, ERASES, "取込後消去"_sj, {0, 10, 8, 1}},
    {PanelPart::PUSH, FINISH, "完了"_sj, {8, 10, 8, 1}},
};

class CDrawTextFrame final : public DrawCommand {
 public:
  CDrawTextFrame() : DrawCommand("APD_SNTNC", kPanel, {}) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  std::vector<Parameter> Parameters() override {
    return {
        {"文字数フラグ"_sj, "文字数"_sj, count_},
        {"文字高フラグ"_sj, "文字高"_sj, height_},
        {"文字間フラグ"_sj, "文字間"_sj, pitch_},
        {"枠間隔フラグ"_sj, "枠間隔"_sj, margin_},
        {"縦横比フラグ"_sj, "縦横比"_sj, ratio_},
        {"基点フラグ"_sj, side_, SIDE},
        {"行全フラグ"_sj, extent_, EXTENT},
        {"縦書フラグ"_sj, vertical_, VERTICAL},
        {"改行フラグ"_sj, wraps_, WRAPS},
        {"消去フラグ"_sj, erases_, ERASES},
        {"斜体"_sj, italic_, ITALIC},
        {nullptr, font_, FONT},
    };
  }
  std::vector<std::string> Entries(int /*part*/) override { return fonts_; }

  bool Choose() override;
  void OnPanelMade() override { OnAttributes(); }
  void OnAttributes() override;
  const char* Prompt() const override;
  bool FigureBegun() const override { return given_ > 0; }
  void DropFigure() override;
  void OnPointEvent(DPOINT point) override;
  void OnPanelEvent(int part, int before) override;

  // ---- the lines ----
  bool AddLine(std::string_view line);  // also as several; false: there is no more room
  void ReadTextFile();
  void EditLines();
  void TakeLines(std::span<const std::string> lines);
  void CaptureTexts();

  FrameWish Wish() const;
  void Show();   // what would be placed
  void Place();  // and leaves the next line for the next frame

  const std::vector<std::string> fonts_ = BuildFontNameList();
  int options_ = KO_SELECT_INSIDE;
  bool captures_ = false;

  FixedValue count_{.check = COUNT_FIXED, .edit = COUNT, .most = 255};
  FixedValue height_{.check = HEIGHT_FIXED, .edit = HEIGHT};
  FixedValue pitch_{.check = PITCH_FIXED, .edit = PITCH, .any = true, .least = 0};
  FixedValue margin_{.check = MARGIN_FIXED, .edit = MARGIN, .any = true, .least = 0};
  FixedValue ratio_{.check = RATIO_FIXED, .edit = RATIO, .typed = kUsualRatio};
  int side_ = FrameWish::START;
  int extent_ = ALL_LINES;
  int vertical_ = 0;
  int wraps_ = 0;
  int erases_ = 0;
  int italic_ = 0;
  std::string font_;
  static constexpr double kUsualRatio = 0.8;

  std::vector<std::string> lines_;
  std::size_t next_ = 0;  // of them, where each has a frame of its own
  int given_ = 0;
  DPOINT corners_[2]{};
  FramedText framed_;  // as it is shown
};

const char* CDrawTextFrame::Prompt() const {
  if (lines_.empty()) return "作図する文字を読み込むか、編集より入力してください。(ESC=取消)"_sj;
  if (!framed_.texts.empty()) {
    return "再作図の際は、枠の始点の位置を指定してください。完了を押すと、作図決定です。(ESC=取消)"_sj;
  }
  return given_ == 1 ? "作図する枠の終点の位置を指定してください。(ESC=始点)"_sj
                     : "作図する枠の始点の位置を指定してください。(ESC=取消)"_sj;
}

void CDrawTextFrame::DropFigure() {
  given_ = 0;
  framed_ = {};
  VtTempDBDestroy();
}

void CDrawTextFrame::OnPointEvent(DPOINT point) {
  if (lines_.empty()) return;
  if (given_ == 2) DropFigure();
  corners_[given_++] = point;
  if (given_ == 2) Show();
}

int CDrawTextFrame::RubberBandProc(DPOINT cursor) {
  if (given_ != 1) return 0;
  const DPOINT& first = corners_[0];
  const DPOINT frame[] = {first, {cursor.x, first.y}, cursor, {first.x, cursor.y}, first};
  for (int i = 0; i < 4; ++i) KoRUB_LINE(frame[i], frame[i + 1]);
  return KoRUB_DSPALL(0);
}

void CDrawTextFrame::OnAttributes() {
  KO_SYS_ATR attributes{};
  KoGET_SYS_ATR(&attributes);
  ShowEntry(FONT, font_ = platform::FieldText(attributes.text.font));
}

void CDrawTextFrame::OnPanelEvent(int part, int /*before*/) {
  switch (part) {
    case CAPTURE:
      captures_ = true;
      DropFigure();
      return StartAgain();
    case READ: ReadTextFile(); break;
    case EDIT: EditLines(); break;
    case FINISH: return Place();
    case COUNT:
    case COUNT_FIXED:
      if (count_.on) Free(height_);
      break;
    case HEIGHT:
    case HEIGHT_FIXED:
      if (height_.on) Free(count_);
      break;
    case RATIO:
    case RATIO_FIXED:
      if (!ratio_.on) ParameterPanel::Show(ratio_, kUsualRatio);
      break;
    case FONT: {
      KO_SYS_ATR attributes{};
      KoGET_SYS_ATR(&attributes);
      platform::CopyText(attributes.text.font, font_);
      KoSET_SYS_ATR(&attributes);
      break;
    }
    default: break;
  }
  if (given_ == 2) Show();
}

// ---- the lines ----

bool CDrawTextFrame::AddLine(std::string_view line) {
  constexpr std::size_t kMostLines = 300;
  for (; !line.empty(); line.remove_prefix(platform::WholeLength(line, kLongestLine))) {
    if (lines_.size() == kMostLines) {
      Warn(platform::Format("文章バッファが %d 行を越えたため、処理を中断しました。"_sj, static_cast<int>(kMostLines)),
           "ファイル読み込み"_sj);
      return false;
    }
    lines_.emplace_back(line.substr(0, platform::WholeLength(line, kLongestLine)));
  }
  return true;
}

void CDrawTextFrame::ReadTextFile() {
  const auto files =
      platform::AskForFiles("ファイル読み込み"_sj, "ﾃｷｽﾄﾌｧｲﾙ (*.txt);;すべてのﾌｧｲﾙ (*.*)"_sj, platform::FileWish::Open);
  if (files.empty()) return;
  const std::optional<std::string> text = platform::ReadTextFile(platform::PathOf(files.front()));
  if (!text) {
    Warn("ファイルを読み込めません。"_sj, "ファイル読み込み"_sj);
    return;
  }
  TakeLines(SplitLines(*text));
}

void CDrawTextFrame::EditLines() {
  std::vector<std::string> typed = lines_;
  if (AskForLines(typed)) TakeLines(typed);
}

void CDrawTextFrame::TakeLines(std::span<const std::string> lines) {
  lines_.clear();
  next_ = 0;
  for (const std::string& line : lines) {
    if (!AddLine(line)) break;
  }
}

bool CDrawTextFrame::Choose() {
  if (std::exchange(captures_, false)) CaptureTexts();
  return true;
}

void CDrawTextFrame::CaptureTexts() {
  if (!ChooseTexts(options_, 0)) return;  // dimensions and symbols keep theirs
  lines_.clear();
  next_ = 0;
  Replacement change(true);
  for (PX_NODE* const text : chosen_) {
    if (!AddLine(Read(text).characters)) break;
    if (erases_) change.Put(text, std::span<const PX_ELEMENT>());
  }
  ForgetChosen();
  change.Commit();
}

// ---- the frame ----

FrameWish CDrawTextFrame::Wish() const {
  FrameWish wish{.style = {.height = height_.Or(0),
                           .pitch = pitch_.Or(0),
                           .widthRatio = ratio_.Or(kUsualRatio),
                           .vertical = vertical_,
                           .italic = italic_,
                           .font = font_},
                 .perLine = static_cast<int>(std::ceil(count_.Or(0))),
                 .wraps = wraps_ != 0,
                 .side = side_};
  if (margin_.on) wish.margin = margin_.value;
  return wish;
}

void CDrawTextFrame::Show() {
  std::span<const std::string> lines = lines_;
  if (extent_ == LINE_BY_LINE && !lines.empty()) lines = lines.subspan(next_, 1);
  framed_ = FillFrame(corners_[0], corners_[1], lines, Wish());
  const bool hasSize = framed_.height > Tolerance() && framed_.height <= MaximumValue();
  if (!hasSize) framed_.texts.clear();
  VtTempDBCreate();
  for (const PX_ELEMENT& text : framed_.texts) VtTempAddElement(&text);
  VtTempDisplay();
  if (!framed_.texts.empty()) {
    if (!height_.on) ParameterPanel::Show(height_, framed_.height);
    if (!count_.on) ParameterPanel::Show(count_, framed_.perLine);
  } else if (framed_.height != 0) {
    const std::string refusal =
        hasSize ? "文字が表示出来ません。"_sj : platform::Format("文字の高さが %f になっています。"_sj, framed_.height);
    Warn(refusal, "文字高さ"_sj);
  }
}

void CDrawTextFrame::Place() {
  if (framed_.texts.empty() || !AppendFigure(framed_.texts)) return;
  DropFigure();
  if (extent_ == ALL_LINES || ++next_ < lines_.size()) return;
  next_ = 0;
  SetValue(EXTENT, extent_ = ALL_LINES);
}

const Command<CDrawTextFrame> kCommand("文字枠配置"_sj);

}  // namespace
