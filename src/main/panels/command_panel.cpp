// The panel whose buttons start the commands.
#include <QComboBox>

#include <numeric>

#include "lib/widgets/panel_look.h"
#include "main/panels/command_button.h"
#include "main/panels/command_pages.h"
#include "main/panels/panels.h"
#include "main/system/system.h"
#include "main/window/window.h"

namespace {

constexpr int kMargin = 10;
constexpr int kTop = 4;
constexpr int kLeastBoxWidth = 100;

// Makes the buttons of all pages once and then only shows, hides and places them. An index in
// titles_ is also the index in pages_. Without pages titles_ stays null, which has to be tested
// before LayOut or any use of the list.
class CommandPanel final : public QWidget, public platform::MessageTarget {
 public:
  CommandPanel(const std::vector<CommandPage>& pages, int current, QWidget* parent) : QWidget(parent) {
    FillWithPanelColour(this);
    if (pages.empty()) return;

    titles_ = new QComboBox(this);
    titles_->setFont(PanelFont(16, true));
    titles_->setFocusPolicy(Qt::NoFocus);
    titles_->setMaxVisibleItems(32);
    for (const CommandPage& page : pages) titles_->addItem(platform::ToQt(page.title));
    // Must be known before MakePage runs, which takes it as the width of column 0.
    boxWidth_ = std::max(kLeastBoxWidth, titles_->sizeHint().width());
    for (const CommandPage& page : pages) pages_.push_back(MakePage(page));
    // A saved page that no longer exists falls back to the first. This stands before the connect,
    // so that choosing the page here neither lays out nor moves the focus; LayOut is called once
    // at the end instead.
    titles_->setCurrentIndex(current >= 0 && current < titles_->count() ? current : 0);
    QObject::connect(titles_, &QComboBox::currentIndexChanged, this, [this] {
      LayOut();
      GiveFocusToView();
    });
    LayOut();
  }

  int CurrentPage() const { return titles_ == nullptr ? 0 : titles_->currentIndex(); }

  std::intptr_t OnMessage(const platform::Message& message) override {
    switch (message.id) {
      case KOMSG_FRAME_PANEL_NOTIFY: PostCommand(static_cast<int>(message.wParam)); return 0;
      case KOMSG_FRAME_SYSCMD_BRACKET:
        if (titles_ == nullptr) return -1;
        // Goes through the hidden pages too, so that a button looks right when its page is chosen
        // while the command still runs. Several buttons may have the same command.
        for (const Page& page : pages_) {
          for (const Place& place : page.buttons) {
            if (place.button->Command() == message.wParam) place.button->ShowPressed(message.lParam != 0);
          }
        }
        return 0;
      default: return 0;
    }
  }

  // Counts the rows of the fullest page, so that changing the page does not change the height
  // asked for: three rows give 4 + 3 * 32 = 100.
  QSize sizeHint() const override {
    std::size_t rows = 1;
    for (const Page& page : pages_) rows = std::max(rows, page.rows);
    // At a side of the window it stands in columns, of which two are usual.
    return {3 * CommandButton::kWidth, kTop + static_cast<int>(rows) * CommandButton::kHeight};
  }
  // No other panel takes the room of its rows.
  QSize minimumSizeHint() const override { return {CommandButton::kWidth + kMargin, sizeHint().height()}; }

 private:
  // The position in the file, not on the screen. In row 0 the columns count from 1, because column
  // 0 is taken by the list of pages.
  struct Place {
    CommandButton* button;
    std::size_t row, column;
  };
  struct Page {
    std::vector<Place> buttons;
    std::size_t rows;
    std::vector<int> columnWidths;  // the list of pages stands at the end of the first row
  };

  // Buttons A, B in the first row and C, D in the second get columns 1, 2 and 0, 1. The widths are
  // then the larger of the list and C, the larger of A and D, and B.
  Page MakePage(const CommandPage& contents) {
    Page page{.rows = contents.rows.size(), .columnWidths = {boxWidth_}};
    for (std::size_t row = 0; row < contents.rows.size(); ++row) {
      std::size_t column = row == 0 ? 1 : 0;
      for (const CommandEntry& entry : contents.rows[row]) {
        auto* const button = new CommandButton(entry.caption, entry.command, entry.toolTip, this);
        page.buttons.push_back({button, row, column});
        // Columns grow by one at a time, so a single new width is always enough.
        if (column == page.columnWidths.size()) page.columnWidths.push_back(0);
        page.columnWidths[column] = std::max(page.columnWidths[column], button->NaturalWidth());
        ++column;
      }
    }
    return page;
  }

  void resizeEvent(QResizeEvent*) override {
    if (titles_ != nullptr) LayOut();
  }

  // Shows the buttons of the current page and hides the others, then goes by the shape of the
  // panel: rows if it is at least as wide as high, otherwise columns.
  void LayOut() {
    for (std::size_t i = 0; i < pages_.size(); ++i) {
      const bool current = static_cast<int>(i) == titles_->currentIndex();
      for (const Place& place : pages_[i].buttons) place.button->setVisible(current);
    }
    const Page& page = pages_[static_cast<std::size_t>(titles_->currentIndex())];
    width() >= height() ? LayOutInRows(page) : LayOutInColumns(page);
  }

  void LayOutInRows(const Page& page) {  // from the right, so that the columns stand below the list of pages
    titles_->setGeometry(width() - boxWidth_ - kMargin, kTop, boxWidth_, CommandButton::kHeight - 6);
    // In a narrow window all but the first column become narrower.
    const double rest = std::accumulate(page.columnWidths.begin() + 1, page.columnWidths.end(), 0);
    // With a width of 500 and a first column of 100, 380 remain; if the others want 760, part is
    // 0.5 and a column of 90 gets 45. The lower limit of 1.0 avoids a division by zero when there
    // is only the first column.
    const double part = std::min(1.0, (width() - 2 * kMargin - page.columnWidths[0]) / std::max(rest, 1.0));
    const auto widthOf = [&](std::size_t column) {
      return column == 0 ? page.columnWidths[0] : static_cast<int>(part * page.columnWidths[column]);
    };
    for (const Place& place : page.buttons) {
      // Each column ends where the one before it begins: with widths 100 and 80 in a panel of 500,
      // column 2 has its right edge at 490 - 180 = 310.
      int right = width() - kMargin;
      for (std::size_t column = 0; column < place.column; ++column) right -= widthOf(column);
      const int buttonWidth = widthOf(place.column);
      place.button->setGeometry(right - buttonWidth, kTop - 2 + static_cast<int>(place.row) * CommandButton::kHeight,
                                buttonWidth, CommandButton::kHeight);
    }
  }

  // Turns the page on its side: a row of the file becomes a column here, below the list of pages.
  // All columns are as wide as the widest button of the page.
  void LayOutInColumns(const Page& page) {
    titles_->setGeometry(4, 2, CommandButton::kWidth, CommandButton::kHeight);
    int widest = CommandButton::kWidth;
    for (const Place& place : page.buttons) widest = std::max(widest, place.button->NaturalWidth());
    for (const Place& place : page.buttons) {
      // Takes back the place kept for the list in row 0, so that each column starts at y = 38. The
      // second button of the first row has column 2, thus 1 here, and stands at 70.
      const std::size_t inColumn = place.column - (place.row == 0 ? 1 : 0);
      place.button->setGeometry(4 + static_cast<int>(place.row) * widest,
                                38 + static_cast<int>(inColumn) * CommandButton::kHeight, widest,
                                CommandButton::kHeight);
    }
  }

  QComboBox* titles_ = nullptr;
  int boxWidth_ = kLeastBoxWidth;
  std::vector<Page> pages_;
};

}  // namespace

QWidget* CreateCmdPanel(int index, QWidget* parent) {
  const CCadSystem& system = GetCadSystem();
  return new CommandPanel(ReadCommandPages(GetUserSettingsFile("CmdPanel.def", 0)),
                          system.setup.iCmdPanelCurrPage[static_cast<std::size_t>(index)], parent);
}

// A null pointer or another kind of widget counts as page 0.
int GetCmdPanelPage(const QWidget* panel) {
  const auto* const commands = dynamic_cast<const CommandPanel*>(panel);
  return commands == nullptr ? 0 : commands->CurrentPage();
}

platform::WindowId PanelId(const QWidget* panel) {
  const auto* const target = dynamic_cast<const platform::MessageTarget*>(panel);
  return target == nullptr ? 0 : target->Id();
}
