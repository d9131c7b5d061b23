// ﾊﾟﾀｰﾝ登録: the list of hatch patterns is put in order, and what a frame in the drawing holds becomes a new one.
#include "app/cmdbase/area/hatch_patterns.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kCaption = "確認"_sj;  // of what it says and asks

// The same limit as in ReadPatterns(), which would leave out what goes beyond it.
constexpr std::size_t kMostPatterns = 400;
constexpr std::size_t kMostElements = 180;
constexpr std::size_t kLongestName = 100;
constexpr std::uint32_t kUsable = PX_KIND_LINE | PX_KIND_CIRCLE | PX_KIND_ARC;

// False when the text could not be written or committed. An error in making the folder is not
// looked at, because writing into a missing folder fails anyway.
bool WritePattern(const fs::path& file, std::string_view text) {
  std::error_code ignored;
  fs::create_directories(file.parent_path(), ignored);
  platform::FileWriter writer(file);
  return writer.Write(text.data(), text.size()) && writer.Commit();
}

// The text of a pattern with another number, which it may not have had at all.
std::string Numbered(std::string text, int number) {
  constexpr std::string_view kRow = "\nKEY3,";
  const auto upper = [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; };
  const auto old = std::ranges::search(text, kRow, {}, upper);
  const auto at = static_cast<std::size_t>(old.begin() - text.begin());
  // The search for the end of the row starts behind its leading line break and leaves the closing
  // one in place. Without a KEY3 row `at` is the end of the text, nothing is cut out, and the new
  // row is appended.
  return text.replace(at, text.find_first_of("\r\n", at + 1) - at, platform::Format("\nKEY3,%d", number));
}

// ---- the file of a new pattern ----

// A place as a part of the frame's width or height, so that the pattern grows with these.
std::string Part(char size, double value, double whole) {
  // With a whole of 20, a value of 5 gives "A*0.250000" and -5 gives "-A*0.250000". The whole must
  // not be zero; OnPointEvent() refuses frames that are too narrow or too flat.
  return platform::Format("%s%c*%f", value > 0 ? "" : "-", size, std::fabs(value / whole));
}

std::string RowOf(const PX_ELEMENT& element, DPOINT centre, double width, double height) {
  const auto at = [&](DPOINT p) { return Part('A', p.x - centre.x, width) + ',' + Part('B', p.y - centre.y, height); };
  // A radius depends on the height alone, so that a circle stays a circle when width and height
  // are changed in different proportions.
  const auto radius = [&](double length) { return platform::Format(",B*%f", length / height); };
  const auto degrees = [](double angle) { return platform::Format(",%f", angle * 180 / std::numbers::pi); };
  switch (element.type) {
    case PX_TYPE_LINE: return "LINE,-1,-1,-1,0," + at(element.line.start) + ',' + at(element.line.end) + '\n';
    case PX_TYPE_CIRCLE: return "CIRC,-1,-1,-1,0," + at(element.circle.centre) + radius(element.circle.radius) + '\n';
    default: {
      double start = element.arc.startAngle;
      double end = element.arc.endAngle;
      // The row has no place for the direction of the arc. Swapping the ends of a reversed one
      // describes the same curve.
      if (element.arc.reversed != 0) std::swap(start, end);
      return "ARC,-1,-1,-1,0," + at(element.arc.centre) + radius(element.arc.radius) + degrees(start) + degrees(end) +
             '\n';
    }
  }
}

// All but its number and its name.
std::string FigureText(const std::vector<PX_ELEMENT>& elements, DPOINT a, DPOINT b) {
  // The corners may come in any order. For 0,0 and 40,20 the text begins with A = 40 and B = 20,
  // and a point at x = 30 lies (30 - 20) / 40 = 0.25 of the width right of the centre.
  const double width = std::fabs(b.x - a.x);
  const double height = std::fabs(b.y - a.y);
  std::string text = platform::Format("A,%f\nB,%f\nPOS1,0,0\n", width, height);
  for (const PX_ELEMENT& element : elements) {
    text += RowOf(element, {(a.x + b.x) / 2, (a.y + b.y) / 2, 0}, width, height);
  }
  // The four sides of the cell, at half the size on either side of the centre. Their flag lets
  // PatternOf() measure the cell by them without drawing them.
  for (const char* const side : {"-A*0.5,B*0.5,A*0.5,B*0.5", "A*0.5,B*0.5,A*0.5,-B*0.5", "A*0.5,-B*0.5,-A*0.5,-B*0.5",
                                 "-A*0.5,-B*0.5,-A*0.5,B*0.5"}) {
    text += platform::Format("LINE,6,-1,-1,%d,%s\n", ShapeMaster::kFrame, side);
  }
  return text;
}

std::string PatternText(const std::string& name, int number, const std::string& figure) {
  // The name becomes part of a row, so it must hold no comma or line break; Save() refuses such
  // names before it comes here.
  return platform::Format("KEY1,ハッチング\nKEY2,%d\nKEY3,%d\nNAME,"_sj, PatternFile::REGISTERED, number) + name +
         '\n' + figure;
}

// ---- the command ----

class CDrawHatchPattern final : public DrawCommand {
 public:
  CDrawHatchPattern() : DrawCommand("HatchPattern", {}, {}) {}
  int RubberBandProc(DPOINT cursor) override;

 private:
  bool Choose() override;
  const char* Prompt() const override;
  bool FigureBegun() const override { return true; }  // ESC leads back to the list
  void DropFigure() override { corner_.reset(); }
  // With one corner given, just that is taken back; without one, the command starts over with the
  // list.
  void StepBack() override { corner_ ? corner_.reset() : StartAgain(); }
  void OnPointEvent(DPOINT point) override;

  bool SaveList(std::span<const PatternFile> deleted);
  void Register(const std::string& figure);
  bool Save(const std::string& name, const std::string& figure);

  std::vector<PatternFile> patterns_;
  std::optional<DPOINT> corner_;
};

// The list. False when the user is done with it, true for a new pattern.
bool CDrawHatchPattern::Choose() {
  // Changes stay in patterns_ and `deleted` while the window is open and reach the files through
  // SaveList(), so a cancelled list leaves them alone.
  constexpr int kNew = 1014;
  corner_.reset();
  patterns_ = ReadPatterns();
  std::vector<PatternFile> deleted;
  int chosen = patterns_.empty() ? -1 : 0;
  const auto names = [&] {
    std::vector<std::string> list;
    for (const PatternFile& pattern : patterns_) list.push_back(pattern.name);
    return list;
  };
  // If X has number 3 and Y number 7, Y then stands first with 3 and X after it with 7. The list
  // stays sorted by number, and SaveList() sees from the numbers which files to rewrite.
  const auto swap = [&](int a, int b) {  // numbers stay with the places
    PatternFile& first = patterns_[static_cast<std::size_t>(a)];
    PatternFile& second = patterns_[static_cast<std::size_t>(b)];
    std::swap(first, second);
    std::swap(first.number, second.number);
  };
  const auto remove = [&] {
    if (chosen < 0) return Warn("ファイルがありません。"_sj, kCaption);
    const auto pattern = patterns_.begin() + chosen;
    if (pattern->kind != PatternFile::REGISTERED) return Warn("このパターンは削除できません。"_sj, kCaption);
    // Copied before it is erased, since the path is needed later to delete the file.
    deleted.push_back(*pattern);
    patterns_.erase(pattern);
    // After the last one is removed the choice moves up by one, and in an empty list it becomes
    // -1, which the checks for `chosen < 0` rely on.
    chosen = std::min(chosen, static_cast<int>(patterns_.size()) - 1);
  };
  // The button's action is made before the window exists, so it reaches the window through this
  // pointer, which is set before Run().
  Dialog* shown = nullptr;
  const auto add = [&] {
    patterns_.size() < kMostPatterns ? shown->End(kNew) : Warn("これ以上追加できません。"_sj, kCaption);
  };
  Dialog window(
      "ﾊｯﾁﾝｸﾞﾊﾟﾀｰﾝ登録設定後[OK]ｸﾘｯｸしてください。"_sj,
      {rows::Beside({rows::List(1011, "", chosen, names, 12),
                     rows::Box(nullptr, {rows::UpDown(
                                             1012, chosen, [&] { return static_cast<int>(patterns_.size()); }, swap),
                                         rows::Button(kNew, "新規"_sj, add), rows::Button(1015, "削除"_sj, remove)})}),
       rows::OkCancel()});
  shown = &window;
  for (const int id : {1012, 1013}) {
    window.On(id, [&] {
      if (chosen < 0) Warn("ファイルがありません。"_sj, kCaption);
    });
  }
  window.Accepts([&] { return SaveList(deleted); });
  const int result = window.Run();
  // Going on to a new pattern saves the order and the deletions too. After OK or a cancel the
  // result is false.
  return result == kNew && SaveList(deleted);
}

// What has another number now is written anew. False when a pattern could not be deleted.
bool CDrawHatchPattern::SaveList(std::span<const PatternFile> deleted) {
  for (const PatternFile& pattern : patterns_) {
    // A number differs from that in the file after a swap, or where ReadPatterns() had to move it
    // past an equal one.
    if (pattern.number == pattern.shape.Number("KEY3")) continue;
    const std::optional<std::string> text = platform::ReadFile(pattern.path);
    // The copy goes to the user's own folder under the same file name, even if the pattern was
    // read from elsewhere. A failure brings a warning, but the other patterns are still written
    // and the result is not affected.
    if (!text || !WritePattern(PatternFolder().Own(platform::NameOf(pattern.path.filename())),
                               Numbered(*text, pattern.number))) {
      Warn("ファイルオープン失敗"_sj, kCaption);
    }
  }
  // Stops at the first file that cannot be deleted. One that is already gone is no error for
  // fs::remove().
  return std::ranges::all_of(deleted, [](const PatternFile& pattern) {
    std::error_code error;
    fs::remove(pattern.path, error);
    if (error) Warn("ファイルの削除に失敗しました。"_sj, kCaption);
    return !error;
  });
}

// ---- a new pattern ----

const char* CDrawHatchPattern::Prompt() const {
  return corner_ ? "ハッチングパターンにする範囲の終点の位置を指定してください。(ESC=範囲始点)"_sj
                 : "ハッチングパターンにする範囲の始点の位置を指定してください。(ESC=パターンリスト)"_sj;
}

int CDrawHatchPattern::RubberBandProc(DPOINT cursor) {
  if (!corner_) return 0;
  // The corners go round the rectangle, so that joining each with the next gives its sides.
  const DPOINT corners[] = {*corner_, {cursor.x, corner_->y, 0}, cursor, {corner_->x, cursor.y, 0}};
  PX_ELEMENT sides[4]{};
  for (std::size_t i = 0; i < 4; ++i) {
    sides[i].type = PX_TYPE_LINE;
    sides[i].line = {corners[i], corners[(i + 1) % 4]};
  }
  return ShowRubberBand(sides);
}

void CDrawHatchPattern::OnPointEvent(DPOINT point) {
  if (!corner_) {
    corner_ = point;
    return;
  }
  const DPOINT first = *corner_;
  // A second point too close in x or y is ignored and the first corner stays. This also keeps
  // width and height away from zero, by which Part() and RowOf() divide.
  if (std::fabs(first.x - point.x) <= Tolerance() || std::fabs(first.y - point.y) <= Tolerance()) return;
  // Dropped before the search, so that after a warning the user begins with a new first corner.
  corner_.reset();
  const double margin = 10 * Tolerance();  // what ends on the frame is in it
  const DRECT frame{std::fmin(first.x, point.x) - margin, std::fmax(first.y, point.y) + margin,
                    std::fmax(first.x, point.x) + margin, std::fmin(first.y, point.y) - margin};
  // The search takes in other kinds as well, and the loop below sorts them out. That is how an
  // empty frame and one without usable elements get different warnings.
  const PX_SEARCH inside = SearchFor(kAllKinds, PX_INSIDE);
  KoSET_SERCHMASK(&inside);
  const Mark found(KoSERCH_EW(&frame));
  if (!found) return Warn("要素がありません。"_sj, kCaption);
  std::vector<PX_ELEMENT> elements;
  for (PX_NODE* const element : found) {
    const PX_ELEMENT record = Read(element);
    if (record.type == PX_TYPE_LINE || record.type == PX_TYPE_CIRCLE || record.type == PX_TYPE_ARC) {
      elements.push_back(record);
    }
  }
  if (elements.empty()) return Warn("パターンにできる要素がありません。"_sj, kCaption);
  if (elements.size() > kMostElements) {
    Warn("要素が多すぎます。"_sj, kCaption);
    // Goes on with the first 180 that were found instead of giving up.
    elements.resize(kMostElements);
  }
  // The pattern gets the corners as they were pointed at; the margin served just for the search.
  Register(FigureText(elements, first, point));
}

void CDrawHatchPattern::Register(const std::string& figure) {
  std::string name;
  // Nameless and with number 0, for the preview alone. It has to outlive the window, as the style
  // drawn there points to it.
  const PatternFile sample = PatternFrom(PatternText("", 0, figure));
  Dialog window("パターン登録"_sj,
                {rows::Preview(1009, {240, 180}, [&](PX_DB& drawing) { DrawPattern(OwnStyle(sample), drawing); }),
                 rows::Text(1008, "登 録 名 称"_sj, name, kLongestName), rows::OkCancel()});
  window.Accepts([&] { return Save(name, figure); });
  // Success leads back to the list, which is then read anew. After a cancel the command waits for
  // a first corner again.
  if (window.Run() == 1) StartAgain();
}

bool CDrawHatchPattern::Save(const std::string& name, const std::string& figure) {
  const auto refuse = [](const char* text) {
    Warn(text, kCaption);
    return false;
  };
  const QString typed = platform::ToQt(name);
  // Blank names, names with a leading dot and control characters are refused, besides the
  // characters that the message lists.
  const bool isUsable =
      !typed.trimmed().isEmpty() && !typed.startsWith(QLatin1Char('.')) && std::ranges::none_of(typed, [](QChar c) {
        return c < QLatin1Char(' ') || QStringLiteral("\\/:*?\"<>|,").contains(c);
      });
  if (!isUsable) {
    return refuse(
        "ファイルを作成できない名前です。違う名前を入力してください。\n( 注 ) \\ / : * ? \" < > | , はファイル名に使用できません。"_sj);
  }
  patterns_ = ReadPatterns();  // another program may have added to them
  const fs::path file = PatternFolder().Own(name + ".hpt");
  const auto old = std::ranges::find_if(
      patterns_, [&](const PatternFile& pattern) { return pattern.path.filename() == file.filename(); });
  // Patterns of other kinds belong to the program, and their names cannot be taken over.
  if (old != patterns_.end() && old->kind != PatternFile::REGISTERED) {
    return refuse("このパターンに上書きできません。違う名前を入力してください。"_sj);
  }
  if (!Confirms(old != patterns_.end() ? "既存のファイルを上書きしますか？"_sj : "新しくファイルを作成しますか？"_sj,
                kCaption, platform::Buttons::OkCancel)) {
    return false;
  }
  // The list is sorted, so its last number is the highest: after 1, 4 and 9 comes 10. A pattern
  // that is overwritten gets a new number too and moves to the end.
  const int number = patterns_.empty() ? 1 : patterns_.back().number + 1;
  return WritePattern(file, PatternText(name, number, figure)) ||
         refuse("ファイルの作成に失敗しました。もう一度登録名称を入力してください。"_sj);
}

const Command<CDrawHatchPattern> kCommand("ﾊﾟﾀｰﾝ登録"_sj);

}  // namespace
