#include "lib/widgets/arrangement.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>

#include "lib/widgets/control.h"

namespace rows {

namespace {

constexpr int kGapAboveOk = 4;

// ---- rows that hold others ----

class BesideRow final : public Control {
 public:
  explicit BesideRow(std::vector<Row> rows) : Control(0, nullptr) { parts = std::move(rows); }

  std::vector<QWidget*> Pieces() const override {
    std::vector<QWidget*> pieces;
    for (const Row& part : parts) std::ranges::copy(part->Pieces(), std::back_inserter(pieces));
    return pieces;
  }
};

class BoxRow : public Control {
 public:
  BoxRow(QWidget* frame, std::vector<Row> rows) : Control(0, frame) {
    parts = std::move(rows);
    LayOut(*frame, parts);
  }
};

class PageRow final : public BoxRow {
 public:
  PageRow(const char* caption, std::vector<Row> rows) : BoxRow(new QWidget, std::move(rows)), caption_(caption) {}

  void JoinTabs(QTabWidget& tabs) {
    tabs_ = &tabs;
    tabs.addTab(widget, platform::ToQt(caption_));
  }

 private:
  void SetVisible(bool isVisible) override { tabs_->setTabVisible(tabs_->indexOf(widget), isVisible); }

  const char* const caption_;
  QTabWidget* tabs_ = nullptr;
};

// ---- a line of widgets ----

bool IsText(const QWidget* piece) { return qobject_cast<const QLabel*>(piece) != nullptr; }
bool IsButton(const QWidget* piece) { return qobject_cast<const QAbstractButton*>(piece) != nullptr; }
bool IsPushButton(const QWidget* piece) { return qobject_cast<const QPushButton*>(piece) != nullptr; }
bool ClosesWindow(const QWidget* piece) {
  const int id = piece->objectName().toInt();
  return IsPushButton(piece) && (id == kOk || id == kCancel);
}
bool IsTall(const QWidget* piece) { return piece->sizePolicy().verticalPolicy() & QSizePolicy::ExpandFlag; }

bool IsSwitch(const QWidget* piece) {
  return qobject_cast<const QCheckBox*>(piece) != nullptr || qobject_cast<const QRadioButton*>(piece) != nullptr;
}

// A text in front, or the box that switches what follows.
bool BeginsWithCaption(std::span<QWidget* const> pieces) {
  if (pieces.size() < 2) return false;
  return IsText(pieces[0]) || (IsSwitch(pieces[0]) && !IsSwitch(pieces[1]));
}

bool IsColumnOfButtons(const QWidget* piece) { return piece->sizePolicy().horizontalPolicy() == QSizePolicy::Maximum; }

// Fields share the width, and so do columns of buttons among themselves; OK and its like stand at the right.
QHBoxLayout* LineOf(std::span<QWidget* const> pieces) {
  if (std::ranges::all_of(pieces, IsColumnOfButtons)) {
    for (QWidget* const column : pieces) column->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
  }
  auto* const line = new QHBoxLayout;
  const bool isHeading = std::ranges::all_of(pieces, IsText);  // of the fields below
  bool isFull = false;
  for (QWidget* const piece : pieces) {
    if (ClosesWindow(piece) && !std::exchange(isFull, true)) line->addStretch(1);
    const bool grows = (piece->sizePolicy().horizontalPolicy() & QSizePolicy::ExpandFlag) != 0;
    const bool isField = isHeading || (!IsText(piece) && (!IsButton(piece) || grows));
    line->addWidget(piece, isField);
    isFull |= isField;
  }
  if (!isFull) line->addStretch(1);
  return line;
}

// ---- columns ----

int CaptionWidth(const QGridLayout& column) {
  int width = 0;
  for (int line = 0; line < column.rowCount(); ++line) {
    QLayoutItem* const first = column.itemAtPosition(line, 0);
    if (first != nullptr && first != column.itemAtPosition(line, 1)) width = std::max(width, first->sizeHint().width());
  }
  return width;
}

std::string MakeOf(std::span<QWidget* const> pieces) {
  std::string make;
  for (const QWidget* const piece : pieces) make.append(piece->metaObject()->className()).append(" ");
  return make;
}

}  // namespace

void LayOut(QWidget& owner, const std::vector<Row>& rows) {
  auto* const column = new QGridLayout(&owner);
  column->setColumnStretch(1, 1);
  const bool onlyButtons = std::ranges::all_of(rows, [](const Row& row) { return IsPushButton(row->widget); });
  QTabWidget* tabs = nullptr;
  int line = 0;
  for (const Row& row : rows) {
    if (auto* const page = dynamic_cast<PageRow*>(row.get())) {
      if (tabs == nullptr) {
        column->addWidget(tabs = new QTabWidget, line++, 0, 1, 2);
        tabs->setUsesScrollButtons(false);  // there is room for all
      }
      page->JoinTabs(*tabs);
      continue;
    }
    tabs = nullptr;
    const std::vector<QWidget*> pieces = row->Pieces();
    std::span<QWidget* const> fields = pieces;
    if (std::ranges::any_of(pieces, ClosesWindow) && !onlyButtons) column->setRowMinimumHeight(line++, kGapAboveOk);
    const int from = BeginsWithCaption(pieces);
    if (from == 1) {
      column->addWidget(pieces[0], line, 0, IsTall(pieces[1]) ? Qt::AlignTop : Qt::Alignment());
      fields = fields.subspan(1);
    }
    if (fields.size() == 1 && (onlyButtons || !IsPushButton(fields[0]))) {
      column->addWidget(fields[0], line++, from, 1, 2 - from);
    } else {
      column->addLayout(LineOf(fields), line++, from, 1, 2 - from);
    }
  }
  if ((column->expandingDirections() & Qt::Vertical) == 0) column->setAlignment(Qt::AlignTop);
  if (onlyButtons) owner.setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Preferred);  // see IsColumnOfButtons
}

void Align(const std::vector<Row>& rows) {
  std::vector<QGridLayout*> boxes;
  std::map<std::string, std::vector<std::vector<QWidget*>>> tables;
  int captions = 0;
  for (const Row& row : rows) {
    Align(row->parts);
    if (dynamic_cast<BoxRow*>(row.get()) != nullptr) {
      auto* const column = static_cast<QGridLayout*>(row->widget->layout());
      if (CaptionWidth(*column) > 0) boxes.push_back(column);
      captions = std::max(captions, CaptionWidth(*column));
    } else if (std::vector<QWidget*> pieces = row->Pieces(); pieces.size() > 2) {
      const bool isHeading = &row != &rows.back() && std::ranges::all_of(pieces, IsText);
      const std::string make = MakeOf(isHeading ? (&row)[1]->Pieces() : pieces);
      tables[make].push_back(std::move(pieces));
    }
  }
  for (QGridLayout* const column : boxes) column->setColumnMinimumWidth(0, captions);
  for (const auto& [make, lines] : tables) {
    if (lines.size() == 1) continue;
    for (std::size_t i = 0; i < lines[0].size(); ++i) {
      int width = 0;
      for (const auto& pieces : lines) {
        width = std::max({width, pieces[i]->sizeHint().width(), pieces[i]->minimumWidth()});  // pictures have no hint
      }
      for (const auto& pieces : lines) pieces[i]->setMinimumWidth(width);
    }
  }
}

Row Beside(std::vector<Row> rows) { return std::make_shared<BesideRow>(std::move(rows)); }

Row Box(const char* caption, std::vector<Row> rows) {
  if (caption != nullptr) return std::make_shared<BoxRow>(new QGroupBox(platform::ToQt(caption)), std::move(rows));
  const auto box = std::make_shared<BoxRow>(new QWidget, std::move(rows));
  box->widget->layout()->setContentsMargins({});
  return box;
}

Row Page(const char* caption, std::vector<Row> rows) { return std::make_shared<PageRow>(caption, std::move(rows)); }

Row Enabled(If condition, Row row) {
  row->enabled.push_back(condition);
  for (const Row& part : row->parts) Enabled(condition, part);
  return row;
}

Row Visible(If condition, Row row) {
  row->visible.push_back(condition);
  for (const Row& part : row->parts) Visible(condition, part);
  return row;
}

}  // namespace rows
