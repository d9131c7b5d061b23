// The buttons of the command panel: their order, and which there are.
#include <QAbstractScrollArea>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>

#include "lib/widgets/panel_look.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/panels/command_button.h"
#include "main/panels/command_pages.h"
#include "main/system/csv.h"
#include "main/system/system.h"

using namespace rows;

namespace {

// A page as the grid shows it: the rows of the panel are columns here, and the title stands above the first. Columns
// beyond the grid are only kept.
class MenuPage {
 public:
  // The grid shows two columns, and the constructor makes at least as many, so a cell of the grid
  // always has its column.
  static constexpr int kColumns = 2;
  static constexpr int kRows = 100;

  // Cuts the flat list at each kRowBreak: A, B, break, C becomes the columns {A, B} and {C}. It
  // begins with one empty column, so that back() has something to push into.
  explicit MenuPage(const CommandPageText& page) : title_(page.title), columns_(1) {
    for (const std::string& entry : page.entries) {
      entry == kRowBreak ? columns_.push_back({}) : columns_.back().push_back(entry);
    }
    while (columns_.size() < kColumns) columns_.emplace_back();
  }

  // The reverse of the constructor: a break goes before each column but the first. An empty column
  // between two others leaves two breaks in a row, which keeps the later ones in their place.
  std::vector<std::string> Entries() const {
    std::vector<std::string> entries;
    for (const Column& column : columns_) {
      if (&column != &columns_.front()) entries.emplace_back(kRowBreak);
      entries.insert(entries.end(), column.begin(), column.end());
    }
    // A last row without buttons is none.
    while (!entries.empty() && entries.back() == kRowBreak) entries.pop_back();
    return entries;
  }

  const std::string& Title() const { return title_; }
  static bool IsTitle(int column, int row) { return column == 0 && row == 0; }
  bool IsSelected(int column, int row) const { return column == column_ && row == row_; }
  // Null for the title and for whatever lies below the last entry. The pointer holds only until
  // the column is changed.
  const std::string* At(int column, int row) const {
    const Column& entries = columns_[static_cast<std::size_t>(column)];
    const int place = row - First(column);
    return place >= 0 && place < std::ssize(entries) ? &entries[static_cast<std::size_t>(place)] : nullptr;
  }
  // The one cell right below the last entry, where Insert appends. In an empty first column that
  // is row 1, in an empty second one row 0.
  bool IsFree(int column, int row) const {
    return row == First(column) + std::ssize(columns_[static_cast<std::size_t>(column)]);
  }

  // Takes only entries and the free cell. Selected() relies on this: its iterator then lies
  // between begin() and end(). The title is refused too, but is where the selection starts.
  void Select(int column, int row) {
    if (At(column, row) == nullptr && !IsFree(column, row)) return;
    column_ = column;
    row_ = row;
  }

  // Each does nothing and answers false where it does not apply.
  bool Move(int step) {
    // Both cells must hold entries, so a command never leaves its column, changes with the title
    // or moves into the free cell. row_ is set after the swap, as Selected() is reckoned from it.
    const int row = row_ + step;
    if (row >= kRows || At(column_, row_) == nullptr || At(column_, row) == nullptr) return false;
    std::iter_swap(Selected(), Selected() + step);
    row_ = row;
    return true;
  }
  bool Delete() {
    // The selection keeps its cell, so the next entry moves up into it, or it becomes the free
    // cell after the last one.
    if (At(column_, row_) == nullptr) return false;
    Current().erase(Selected());
    return true;
  }
  bool Replace(const std::string& entry) {
    if (At(column_, row_) == nullptr) return false;
    *Selected() = entry;
    return true;
  }
  bool Insert(const std::string& entry) {
    // On the free cell Selected() is end() and the entry is appended; elsewhere it goes before the
    // selected one. The selection then rests on the new entry, so a second insertion lands in
    // front of the first.
    if (IsTitle(column_, row_)) return false;
    Current().insert(Selected(), entry);
    return true;
  }

 private:
  using Column = std::vector<std::string>;

  // The title takes row 0 of the first column. Row 5 is therefore entry 4 there, but entry 5 in
  // the second column.
  static int First(int column) { return column == 0 ? 1 : 0; }
  Column& Current() { return columns_[static_cast<std::size_t>(column_)]; }
  Column::iterator Selected() { return Current().begin() + (row_ - First(column_)); }

  std::string title_;
  std::vector<Column> columns_;
  // Column 0, row 0 is the title, which stands for nothing selected: every edit refuses it.
  int column_ = 0;
  int row_ = 0;
};

// Draws a MenuPage and turns clicks into its selection. It holds no entries, only a pointer, so
// Show must come before the first paint or click, and the page must stay where it is in memory.
class Grid final : public QAbstractScrollArea {
 public:
  Grid() {
    setFrameShape(NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    setFixedSize(MenuPage::kColumns * kWidth + verticalScrollBar()->sizeHint().width(), kShownRows * kHeight);
    // From 0 to 86: at 86 the 14 visible rows end with row 99, the last one.
    verticalScrollBar()->setRange(0, MenuPage::kRows - kShownRows);
    verticalScrollBar()->setPageStep(1);
  }

  void Show(MenuPage& page) {
    page_ = &page;
    viewport()->update();
  }

 private:
  static constexpr int kWidth = 100;
  static constexpr int kHeight = 35;
  static constexpr int kShownRows = 14;

  // The cells are drawn from the value of the scroll bar, so nothing is shifted and all is painted
  // again.
  void scrollContentsBy(int, int) override { viewport()->update(); }
  void wheelEvent(QWheelEvent* event) override {
    const int turn = event->angleDelta().y();
    // One row for each event, however far the wheel turned; a negative turn goes down. setValue
    // keeps to the range of the bar.
    verticalScrollBar()->setValue(verticalScrollBar()->value() + (turn < 0) - (turn > 0));
  }
  void mousePressEvent(QMouseEvent* event) override {
    const QPoint place = event->position().toPoint();
    if (event->button() != Qt::LeftButton || !viewport()->rect().contains(place)) return;
    // With the bar at 10, a click at x 130 and y 80 is column 1 and row 2 + 10 = 12.
    page_->Select(std::min(place.x() / kWidth, MenuPage::kColumns - 1),
                  place.y() / kHeight + verticalScrollBar()->value());
    viewport()->update();
  }

  void paintEvent(QPaintEvent*) override {
    QPainter painter(viewport());
    for (int column = 0; column < MenuPage::kColumns; ++column) {
      for (int row = 0; row < kShownRows; ++row) {
        PaintCell(painter, {column * kWidth, row * kHeight, kWidth, kHeight}, column,
                  row + verticalScrollBar()->value());
      }
    }
  }

  void PaintCell(QPainter& painter, const QRect& cell, int column, int row) const {
    painter.fillRect(cell, palette().button());
    painter.setPen(palette().color(QPalette::Light));
    painter.drawLine(cell.topLeft(), cell.topRight());
    painter.drawLine(cell.topLeft(), cell.bottomLeft());
    painter.setPen(palette().color(QPalette::Shadow));
    painter.drawLine(cell.bottomLeft(), cell.bottomRight());
    painter.drawLine(cell.topRight(), cell.bottomRight());

    const QRect inside = cell.adjusted(1, 1, -1, -1);
    if (MenuPage::IsTitle(column, row)) {
      painter.setFont(PanelFont(14, true));
      painter.setPen(kCaptionColour);
      PaintCaption(painter, inside, page_->Title());
    } else if (const std::string* const entry = page_->At(column, row); entry != nullptr) {
      // The first field of an entry is the caption of its button.
      PaintCommandButton(painter, inside, CCsvParser(*entry).fields[0], page_->IsSelected(column, row));
    } else if (page_->IsFree(column, row)) {
      // The free cell is drawn as a button without text, so that there is something to click
      // before an insertion at the end.
      PaintCommandButton(painter, inside, "", page_->IsSelected(column, row));
    }
  }

  MenuPage* page_ = nullptr;
};

// The first field padded to 15 bytes, then the third, which stays empty where an entry has fewer
// than three.
std::string Described(const std::string& entry) {
  const std::vector<std::string> fields = CCsvParser(entry).fields;
  return platform::Format("%-15s：%s"_sj, fields[0].c_str(), fields.size() < 3 ? "" : fields[2].c_str());
}

bool Confirms(const std::string& question) {
  return platform::Ask(0, question, "確認"_sj, platform::Icon::Question, platform::Buttons::OkCancel) ==
         platform::Answer::Ok;
}

}  // namespace

void EditCommandMenu() {
  const std::vector<CommandPageText> saved = ReadCommandPageTexts(GetUserSettingsFile("CmdPanel.def", kBaseData));
  if (saved.empty()) return;
  std::vector<CommandPageText> offered = ReadCommandPageTexts(GetInstalledFile("CmdPanelBase.def", kBaseData));
  // The source list shows the titles of the saved pages, so each of them needs a page here, even
  // an empty one.
  offered.resize(std::max(offered.size(), saved.size()));
  // Without the breaks, a line in the list of commands has the same index as its entry.
  for (CommandPageText& page : offered) std::erase(page.entries, kRowBreak);

  std::vector<MenuPage> pages(saved.begin(), saved.end());
  std::vector<std::string> titles;
  for (const CommandPageText& page : saved) titles.push_back(page.title);
  int shown = 0;
  int source = 0;
  int chosen = 0;
  bool isModified = false;
  const auto page = [&]() -> MenuPage& { return pages[static_cast<std::size_t>(shown)]; };
  const auto commands = [&]() -> const std::vector<std::string>& {
    return offered[static_cast<std::size_t>(source)].entries;
  };
  const auto described = [&] {
    std::vector<std::string> lines;
    for (const std::string& entry : commands()) lines.push_back(Described(entry));
    return lines;
  };
  // The edit is a member of MenuPage, Replace or Insert, and works on the selected cell. The
  // operator |= always runs its right side, so later edits are made even when isModified is
  // already true.
  const auto take = [&](bool (MenuPage::*edit)(const std::string&), const char* refusal) {
    if (chosen >= 0 && chosen < std::ssize(commands())) {
      isModified |= (page().*edit)(commands()[static_cast<std::size_t>(chosen)]);
    } else {
      platform::Ask(0, refusal, "確認"_sj, platform::Icon::Information);
    }
  };
  const auto reset = [&] {
    // Read again, because offered has lost its breaks, and with them the columns. A page that the
    // installed file does not have is left alone, without a question.
    const std::vector<CommandPageText> base = ReadCommandPageTexts(GetInstalledFile("CmdPanelBase.def", kBaseData));
    const auto place = static_cast<std::size_t>(shown);
    if (place >= base.size() ||
        !Confirms(platform::Format("[%s] メニューを初期状態に戻します"_sj, titles[place].c_str())))
      return;
    // Assigned in place, so the grid's pointer stays good. The title is kept, and the selection
    // goes back to it.
    pages[place] = MenuPage({titles[place], base[place].entries});
    isModified = true;
  };

  Grid grid;
  Dialog window(
      "コマンドメニュー編集"_sj,
      {Beside(
           {Box(nullptr,
                {List(1400, "メニュー切り替え"_sj, shown, titles), Own(1809, grid, [&] { grid.Show(page()); })}),
            Box(nullptr,
                {Button(1803, "↑上へ移動"_sj, [&] { isModified |= page().Move(-1); }),
                 Button(1003, "↓下へ移動"_sj, [&] { isModified |= page().Move(1); }),
                 Button(1804, "削除"_sj, [&] { isModified |= page().Delete(); }),
                 Button(1805, "変更"_sj,
                        [&] { take(&MenuPage::Replace, "設定コマンド一覧から変更するコマンドを選択してください"_sj); }),
                 Button(1806, "挿入"_sj,
                        [&] { take(&MenuPage::Insert, "設定コマンド一覧から挿入するコマンドを選択してください"_sj); }),
                 Button(1807, "初期値に戻す"_sj, reset)}),
            Box(nullptr, {List(1401, "設定コマンド一覧"_sj, source, titles), List(1136, "", chosen, described, 20)})}),
       OkCancel("OK", "キャンセル"_sj)});
  // The index belonged to the list of the other page; -1 makes the buttons ask for a new choice.
  window.On(1401, [&] { chosen = -1; });
  window.Accepts([&] {
    if (!isModified) return true;
    if (!Confirms("コマンドメニューを変更します。\n次回ＣＡＤ起動時から有効になります。"_sj)) return false;
    std::vector<CommandPageText> changed;
    for (std::size_t i = 0; i < pages.size(); ++i) {
      // The saved page takes the same way through MenuPage, so breaks dropped at its end do not
      // count as a change. An entry moved down and up again is not written either.
      if (std::vector<std::string> entries = pages[i].Entries(); entries != MenuPage(saved[i]).Entries())
        changed.push_back({titles[i], std::move(entries)});
    }
    // The answer also decides whether the window closes.
    return SaveCommandPageTexts(changed);
  });
  window.Run();
}
