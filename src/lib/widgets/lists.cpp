// Rows that choose one of several texts.
#include <QComboBox>
#include <QListWidget>
#include <QScrollBar>
#include <QSignalBlocker>
#include <QStyledItemDelegate>
#include <QToolButton>

#include "lib/widgets/control.h"
#include "lib/widgets/panel_look.h"
#include "lib/widgets/typed_entry.h"

namespace rows {

namespace {

using Texts = std::vector<std::string>;

// What the variable holds of its list: a place, or the text there.
struct Chosen {
  std::function<int(const Texts& texts)> place;  // outside the list for none
  std::function<void(int place, const std::string& text)> take;
  std::function<std::function<void()>()> keep;
};

class ListRow : public Control {
 public:
  ListRow(int id, Caption caption, Chosen chosen, Entries entries, QWidget* widget)
      : Control(id, widget, std::move(caption)), chosen_(std::move(chosen)), entries_(std::move(entries)) {}

  void Show(bool) override {
    if (Texts texts = entries_(); texts != texts_) {
      const bool wasChosen = IsPlace(chosen_.place(texts_));
      texts_ = std::move(texts);
      QStringList shown;
      for (const std::string& text : texts_) shown.append(platform::ToQt(text));
      Fill(shown);
      // What was chosen may be gone with the entries that a row above has changed.
      if (wasChosen && !IsPlace(chosen_.place(texts_)) && !texts_.empty()) chosen_.take(0, texts_[0]);
    }
    const int place = chosen_.place(texts_);
    Select(IsPlace(place) ? place : -1);
  }

  std::function<void()> Keep() const override { return chosen_.keep(); }

  bool Work(std::string_view text) override {
    const auto entry = std::ranges::find(texts_, text);
    if (entry != texts_.end()) Take(static_cast<int>(entry - texts_.begin()));
    return entry != texts_.end();
  }

  std::string Shown() const override {
    const int place = chosen_.place(texts_);
    return IsPlace(place) ? texts_[static_cast<std::size_t>(place)] : "";
  }

 protected:
  virtual void Fill(const QStringList& texts) = 0;
  virtual void Select(int place) = 0;

  void Take(int place) {
    if (!IsPlace(place)) return;
    chosen_.take(place, texts_[static_cast<std::size_t>(place)]);
    Changed();
  }

 private:
  bool IsPlace(int place) const { return place >= 0 && place < static_cast<int>(texts_.size()); }

  const Chosen chosen_;
  const Entries entries_;
  Texts texts_;
};

class EntriesBox final : public QComboBox {
 public:
  EntriesBox() { FindTypedEntries(*this); }

  // Qt keeps the one that it had without entries. Long ones, as of fonts, are read where the list drops down.
  QSize minimumSizeHint() const override {
    constexpr int kMost = 140;
    return sizeHint().boundedTo({kMost, QWIDGETSIZE_MAX});
  }
};

class DropDown : public ListRow {
 public:
  DropDown(int id, Caption caption, Chosen chosen, Entries entries, QComboBox* box)
      : ListRow(id, std::move(caption), std::move(chosen), std::move(entries), box), box_(box) {
    box->setSizeAdjustPolicy(QComboBox::AdjustToContents);  // a row above may change the entries
    QObject::connect(box, &QComboBox::activated, [this](int place) { Take(place); });
  }

 protected:
  void Step(int by) { Take(box_->currentIndex() + by); }

 private:
  void Fill(const QStringList& texts) override {
    box_->clear();
    box_->addItems(texts);
  }
  void Select(int place) override { box_->setCurrentIndex(place); }

  QComboBox* const box_;
};

class SteppedDropDown final : public DropDown {
 public:
  SteppedDropDown(int id, Caption caption, Chosen chosen, Entries entries)
      : DropDown(id, std::move(caption), std::move(chosen), std::move(entries), new EntriesBox),
        arrows_{Arrow(Qt::LeftArrow, -1), Arrow(Qt::RightArrow, 1)} {}

  std::vector<QWidget*> Pieces() const override {
    std::vector<QWidget*> pieces = DropDown::Pieces();
    pieces.insert(pieces.end(), std::begin(arrows_), std::end(arrows_));
    return pieces;
  }

 private:
  QWidget* Arrow(Qt::ArrowType type, int step) {
    auto* const button = new QToolButton;
    button->setArrowType(type);
    button->setAutoRepeat(true);
    QObject::connect(button, &QToolButton::clicked, [this, step] { Step(step); });
    return button;
  }

  QWidget* const arrows_[2];
};

void FillList(QListWidget& list, const QStringList& texts) {
  const QSignalBlocker quiet(list);
  list.clear();
  list.addItems(texts);
  constexpr int kWidest = 380;
  const int room = 2 * list.frameWidth() + list.verticalScrollBar()->sizeHint().width();
  list.setMinimumWidth(std::max(list.minimumWidth(), std::min(list.sizeHintForColumn(0) + room, kWidest)));
}

class OpenList final : public ListRow {
 public:
  OpenList(int id, Caption caption, Chosen chosen, Entries entries, QListWidget* list)
      : ListRow(id, std::move(caption), std::move(chosen), std::move(entries), list), list_(list) {
    list->setFont(PanelFont(14));  // of one width, for entries that stand in columns
    // The focus alone makes a row the current one, but chooses none; a click below the last one takes no choice away.
    QObject::connect(list, &QListWidget::itemSelectionChanged,
                     [this, list] { list->selectedItems().isEmpty() ? Show(false) : Take(list->currentRow()); });
  }

 private:
  void Fill(const QStringList& texts) override { FillList(*list_, texts); }
  void Select(int place) override {
    const QSignalBlocker quiet(list_);
    list_->setCurrentRow(place);
  }

  QListWidget* const list_;
};

class ManyChosen final : public Control {
 public:
  ManyChosen(int id, Caption caption, std::vector<int>& chosen, Entries entries, QListWidget* list)
      : Control(id, list, std::move(caption)), list_(list), chosen_(chosen), entries_(std::move(entries)) {
    list->setFont(PanelFont(14));
    list->setSelectionMode(QListWidget::MultiSelection);
    QObject::connect(list, &QListWidget::itemSelectionChanged, [this] {
      chosen_.clear();
      for (int place = 0; place < list_->count(); ++place) {
        if (list_->item(place)->isSelected()) chosen_.push_back(place);
      }
      Changed();
    });
  }

  void Show(bool) override {
    if (Texts texts = entries_(); texts != texts_) {
      texts_ = std::move(texts);
      QStringList shown;
      for (const std::string& text : texts_) shown.append(platform::ToQt(text));
      FillList(*list_, shown);
    }
    const QSignalBlocker quiet(list_);
    for (int place = 0; place < list_->count(); ++place) {
      list_->item(place)->setSelected(std::ranges::find(chosen_, place) != chosen_.end());
    }
  }
  std::function<void()> Keep() const override { return Keeping(chosen_); }

  bool Work(std::string_view text) override {
    const auto entry = std::ranges::find(texts_, text);
    if (entry == texts_.end()) return false;
    QListWidgetItem* const item = list_->item(static_cast<int>(entry - texts_.begin()));
    item->setSelected(!item->isSelected());
    return true;
  }
  std::string Shown() const override {
    std::string shown;
    for (const int place : chosen_) shown += (shown.empty() ? "" : ",") + texts_[static_cast<std::size_t>(place)];
    return shown;
  }

 private:
  QListWidget* const list_;
  std::vector<int>& chosen_;
  const Entries entries_;
  Texts texts_;
};

Chosen TextIn(std::string& value) {
  return {
      .place =
          [&value](const Texts& texts) { return static_cast<int>(std::ranges::find(texts, value) - texts.begin()); },
      .take = [&value](int, const std::string& text) { value = text; },
      .keep = [&value] { return Keeping(value); }};
}

// What is longer than its column ends in dots.
class ColumnDelegate final : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;
  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& /*index*/) const override {
    const auto* const list = qobject_cast<const QListView*>(option.widget);
    return list != nullptr ? list->gridSize() : QSize();
  }
};

Row MakeList(int id, Caption caption, Chosen chosen, Entries entries, int lines) {
  if (lines > 1) {
    return std::make_shared<OpenList>(id, std::move(caption), std::move(chosen), std::move(entries),
                                      new OfLines<QListWidget>(lines));
  }
  return std::make_shared<DropDown>(id, std::move(caption), std::move(chosen), std::move(entries), new EntriesBox);
}

}  // namespace

Row List(int id, Caption caption, int& value, Entries entries, int lines) {
  const Chosen chosen{.place = [&value](const Texts&) { return value; },
                      .take = [&value](int place, const std::string&) { value = place; },
                      .keep = [&value] { return Keeping(value); }};
  return MakeList(id, std::move(caption), chosen, std::move(entries), lines);
}

Row List(int id, Caption caption, std::vector<int>& chosen, Entries entries, int lines) {
  return std::make_shared<ManyChosen>(id, std::move(caption), chosen, std::move(entries),
                                      new OfLines<QListWidget>(lines));
}

Row Columns(int id, int columns, int lines, int& value, Entries entries) {
  constexpr int kWidth = 150;
  Row row = List(id, "", value, std::move(entries), lines);
  auto* const list = qobject_cast<QListWidget*>(row->widget);
  list->setFlow(QListView::LeftToRight);
  list->setWrapping(true);
  list->setResizeMode(QListView::Adjust);
  list->setGridSize({kWidth, list->fontMetrics().lineSpacing() + 2});
  list->setItemDelegate(new ColumnDelegate(list));
  list->setMinimumWidth(columns * kWidth + 2 * list->frameWidth() + list->verticalScrollBar()->sizeHint().width() + 1);
  list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  return row;
}

Row Choose(int id, Caption caption, std::string& value, Entries entries) {
  return MakeList(id, std::move(caption), TextIn(value), std::move(entries), 1);
}

Row ChooseInSteps(int id, Caption caption, std::string& value, Entries entries) {
  return std::make_shared<SteppedDropDown>(id, std::move(caption), TextIn(value), std::move(entries));
}

Row OnDoubleClick(int button, Row list) {
  QObject::connect(qobject_cast<QAbstractItemView*>(list->widget), &QAbstractItemView::doubleClicked,
                   [button, control = list.get()] { control->form->Work(button, {}); });
  return list;
}

}  // namespace rows
