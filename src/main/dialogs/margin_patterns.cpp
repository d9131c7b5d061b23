// The user's list of margins by name, for printers that cannot reach the edges of the paper.
#include <QHeaderView>
#include <QSignalBlocker>
#include <QTreeWidget>

#include "main/dialogs/settings_rows.h"
#include "main/system/csv.h"
#include "main/system/system.h"
#include "platform/files.h"
#include "platform/number_text.h"
#include "platform/ui/file_dialog.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

// The first line of every file that WritePatterns() makes, and ReadPatterns() turns down a file
// that begins otherwise.
constexpr std::string_view kHeader = "brioCAD設備Z Margin Data Ver.1.0"_sj;
constexpr std::size_t kLongestName = 30;  // bytes
constexpr const char* kFileFilter = "マージン ファイル (*.mgn);;すべてのファイル (*)"_sj;

// As files have them, behind the name.
constexpr double PaperMarginEx::*kSides[] = {&PaperMarginEx::top,   &PaperMarginEx::bottom, &PaperMarginEx::left,
                                             &PaperMarginEx::right, &PaperMarginEx::top2,   &PaperMarginEx::bottom2,
                                             &PaperMarginEx::left2, &PaperMarginEx::right2};

struct Pattern {
  std::string name;
  PaperMarginEx margins;

  // Name and margins both count. PatternTable::Show() uses this to see whether it must refill, and
  // removal uses it to find the entry again in a list that was read anew.
  bool operator==(const Pattern&) const = default;
};

// Gives nothing when the file cannot be read, is empty or lacks the header. A file with the header
// alone gives an empty list, which is a valid answer.
std::optional<std::vector<Pattern>> ReadPatterns(const std::filesystem::path& file) {
  const std::string text = platform::ReadFile(file).value_or("");
  std::vector<Pattern> patterns;
  for (std::size_t begin = 0; begin < text.size();) {
    // Without a last newline find() gives npos, and min() turns that into the end of the text.
    // begin then becomes size + 1 and the loop ends.
    const std::size_t end = std::min(text.find('\n', begin), text.size());
    const std::string_view line = platform::Trimmed(std::string_view(text).substr(begin, end - begin));
    // Both tests are needed: the trimmed line may have blanks or a carriage return behind the
    // header, while starts_with() refuses anything ahead of it.
    if (begin == 0 && (line != kHeader || !text.starts_with(kHeader))) return {};
    begin = end + 1;
    const std::vector<std::string> fields = CCsvParser(line).fields;
    // A pattern has nine fields, the name and eight sides. The header line has no comma and so
    // falls out here too, as does any line with another count.
    if (fields.size() != std::size(kSides) + 1) continue;
    patterns.push_back({fields[0], {}});
    for (std::size_t i = 0; i < std::size(kSides); ++i) {
      // Field 0 is the name, so side i stands in field i + 1. Text that is no number gives 0.
      patterns.back().margins.*kSides[i] = std::atof(fields[i + 1].c_str());
    }
  }
  return text.empty() ? std::nullopt : std::optional(patterns);
}

// Replaces the whole list in the file, so callers pass all patterns that are to stay. On failure
// the user has already been told when this returns false.
bool WritePatterns(const std::filesystem::path& file, std::span<const Pattern> patterns) {
  std::string text(kHeader);
  text += "\r\n";
  for (const Pattern& pattern : patterns) {
    // Names are written without quotes, which is why AskForPattern() refuses commas and quotation
    // marks in them.
    text += pattern.name;
    for (const auto side : kSides) text += ", " + platform::FormatDoubleText(pattern.margins.*side, 15, true);
    text += "\r\n";
  }
  platform::FileWriter writer(file);
  if (writer.Write(text.data(), text.size()) && writer.Commit()) return true;
  platform::Ask(0, "ファイルに書き込めませんでした。"_sj, "マージン枠パターン選択"_sj, platform::Icon::Warning);
  return false;
}

// What cannot be read stays, under another name.
std::vector<Pattern> ReadOwnPatterns(const std::filesystem::path& file) {
  std::optional<std::vector<Pattern>> patterns = ReadPatterns(file);
  if (patterns) return std::move(*patterns);
  std::error_code error;
  // For a missing file file_size() gives the largest possible number along with an error, so the
  // size alone would not do. Missing and empty files are not renamed.
  if (std::filesystem::file_size(file, error) > 0 && !error) {
    // The time in seconds goes behind the name, as in margin.dat-1000, to keep files set aside at
    // different times apart. The next WritePatterns() then starts a new file under the old name.
    std::filesystem::rename(file, file.string() + platform::Format("-%lld", static_cast<long long>(std::time(nullptr))),
                            error);
  }
  return {};
}

// Lines stand in the order of the patterns given to Show(), so Place() serves as an index into
// that same list.
class PatternTable final : public QTreeWidget {
 public:
  PatternTable() {
    QStringList captions;
    for (const char* caption :
         {"登録名称"_sj, "横図面 上"_sj, "下"_sj, "左"_sj, "右"_sj, "縦図面 上"_sj, "下"_sj, "左"_sj, "右"_sj}) {
      captions.append(platform::ToQt(caption));
    }
    setHeaderLabels(captions);
    setRootIsDecorated(false);
    setMinimumSize(640, 240);
    header()->setStretchLastSection(false);
    header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    header()->setSectionResizeMode(0, QHeaderView::Stretch);
  }

  void Show(const std::vector<Pattern>& patterns) {
    // With equal patterns the lines are left alone, and the user's choice stays where it is. A
    // refill moves it to the first line.
    if (shown_ == patterns) return;
    shown_ = patterns;
    // clear() and setCurrentItem() would otherwise emit currentItemChanged, and ChooseMargins()
    // answers that with a refresh of the window while the table is half filled.
    const QSignalBlocker quiet(this);
    clear();
    for (const Pattern& pattern : patterns) {
      auto* const line = new QTreeWidgetItem(this, {platform::ToQt(pattern.name)});
      for (int i = 0; i < static_cast<int>(std::size(kSides)); ++i) {
        // Column 0 has the name, so side i goes to column i + 1. The cells show shortened numbers;
        // the values that get used come from the list and not from here.
        line->setText(i + 1, platform::ToQt(platform::FormatDoubleText(pattern.margins.*kSides[i], 2, true)));
        line->setTextAlignment(i + 1, Qt::AlignRight);
      }
    }
    setCurrentItem(topLevelItem(0));
  }

  int Place() const { return indexOfTopLevelItem(currentItem()); }  // -1: none is chosen

 private:
  std::vector<Pattern> shown_;
};

bool AskForPattern(Pattern& pattern) {
  constexpr int kName = 1300;
  // The caller passes a fresh Pattern, so the sides get a defined value before the rows show them.
  for (const auto side : kSides) pattern.margins.*side = 0;
  std::vector<Row> rows = MarginSideRows(pattern.margins);
  rows.insert(rows.begin(), Text(kName, "登録名称"_sj, pattern.name, kLongestName));
  rows.push_back(OkCancel("登録"_sj));
  Dialog window("新規登録"_sj, std::move(rows));
  window.Accepts([&] {
    // A name such as "A,B" would make ten fields of nine, and ReadPatterns() would pass over the
    // line.
    const bool isReadAgain = pattern.name.find_first_of(",\"") == std::string::npos;  // they part the fields of files
    if (!pattern.name.empty() && isReadAgain) return AreMarginsPossible(pattern.margins);
    platform::Ask(0, isReadAgain ? "登録名称を入力してください"_sj : "登録名称に , と \" は使えません"_sj, "確認"_sj,
                  platform::Icon::Information);
    window.Focus(kName);
    return false;
  });
  return window.Run() == 1;
}

}  // namespace

// New, removed and imported patterns go to the user's file at once and stay there even if this
// window is cancelled. The margins of the caller change just when a pattern is chosen, and then
// the result is true.
bool ChooseMargins(PaperMarginEx& margins) {
  const std::filesystem::path own = GetUserDataFolder() / "margin.dat";
  std::vector<Pattern> patterns = ReadOwnPatterns(own);
  PatternTable table;
  const auto isChosen = [&] { return table.Place() >= 0; };
  // Valid only while isChosen() holds and the table shows this list. Reading the list again makes
  // earlier iterators useless.
  const auto chosen = [&] { return patterns.begin() + table.Place(); };
  const auto readAgain = [&] { patterns = ReadOwnPatterns(own); };  // another program may have changed them
  const auto add = [&] {
    Pattern pattern;
    if (!AskForPattern(pattern)) return;
    // Read after the user has finished typing, so that the new pattern joins what the file has by
    // then.
    readAgain();
    patterns.push_back(pattern);
    if (WritePatterns(own, patterns)) readAgain();  // with as many digits as the file has
  };
  const auto remove = [&] {
    if (platform::Ask(0, GetMessageText(7418), GetMessageText(7416), platform::Icon::Question,
                      platform::Buttons::OkCancel) != platform::Answer::Ok) {
      return;
    }
    // A copy, because readAgain() replaces the list that chosen() points into. The place may also
    // have moved, so the pattern is sought by its value; if it is gone already, nothing is erased,
    // and of equal ones the first goes.
    const Pattern unwanted = *chosen();
    readAgain();
    const auto left = std::ranges::find(patterns, unwanted);
    if (left != patterns.end()) patterns.erase(left);
    WritePatterns(own, patterns);
  };
  const auto import = [&] {
    for (const std::string& file :
         platform::AskForFiles("ファイルから取り込む"_sj, kFileFilter, platform::FileWish::Open)) {
      const auto more = ReadPatterns(platform::PathOf(file));
      if (!more) {
        platform::Ask(0, "マージン ファイルではありません。"_sj, "ファイルから取り込む"_sj, platform::Icon::Warning);
        continue;
      }
      // Done for each chosen file, so every import adds to the latest state. Patterns that are
      // there already are added once more.
      readAgain();
      patterns.insert(patterns.end(), more->begin(), more->end());
      WritePatterns(own, patterns);
    }
  };
  const auto write = [&] {
    for (const std::string& file :
         platform::AskForFiles("ファイルへ書き出す"_sj, kFileFilter, platform::FileWish::Save)) {
      // A span of one: the file gets the header and the chosen pattern.
      WritePatterns(platform::PathOf(file), {&*chosen(), 1});
    }
  };
  Dialog window("マージン枠パターン選択"_sj,
                {OnDoubleClick(1, Own(1500, table, [&] { table.Show(patterns); })),
                 Beside({Button(1001, "新規"_sj, add), Enabled(isChosen, Button(1000, "削除"_sj, remove)),
                         Button(1003, "ファイルから取り込む"_sj, import),
                         Enabled(isChosen, Button(1004, "ファイルへ書き出す"_sj, write))}),
                 Beside({Enabled(isChosen, Button(1, "選択"_sj)), Button(2, "ｷｬﾝｾﾙ"_sj)})});
  // Moving to another line changes what isChosen() says, and the refresh lets the buttons that
  // depend on it follow.
  QObject::connect(&table, &QTreeWidget::currentItemChanged, [&] { window.Refresh(); });
  // Answer 1 can come from a double click as well as from the button, so the choice is tested
  // again before chosen() is used; with -1 it would point ahead of the list.
  if (window.Run() != 1 || !isChosen()) return false;
  for (const auto side : kSides) margins.*side = chosen()->margins.*side;
  return true;
}
