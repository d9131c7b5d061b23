/*
 * Fills a combo box with numbered entries and paints a name or number, a sample and a note for
 * them. SetEntries comes first: it picks the list of names, measures the widths behind the size
 * hints and hides what is not offered. The dropped-down list, through its delegate, and the closed
 * field, through paintEvent, both end in PaintEntry, which leaves the sample to the caller's paint
 * function. An entry's number is the first number plus its row.
 */
#include "lib/widgets/sample_box.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QListView>
#include <QStringListModel>
#include <QStylePainter>
#include <QStyledItemDelegate>

#include "platform/text.h"

namespace {

constexpr int kEntryHeight = 26;
constexpr int kEntriesInView = 16;
constexpr int kGap = 6;
constexpr int kSample = 80;
constexpr int kLeastSample = 14;
constexpr int kNumberNeeds = 60;  // a narrower field shows only the sample

// Boxes of a kind share their list.
QStringListModel* NamesOf(const char* name, int first, int count) {
  const QString key = QStringLiteral("%1 %2 %3").arg(platform::ToQt(name)).arg(first).arg(count);
  if (auto* const known = qApp->findChild<QStringListModel*>(key)) return known;
  QStringList names;
  for (int number = first; number < first + count; ++number) {
    names.append(platform::ToQt(name) + QString::number(number));
  }
  auto* const list = new QStringListModel(names, qApp);
  list->setObjectName(key);
  return list;
}

}  // namespace

class SampleBox::EntryPainter final : public QStyledItemDelegate {
 public:
  explicit EntryPainter(SampleBox& box) : QStyledItemDelegate(&box), box_(box) {}

  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    const bool isChosen = (option.state & QStyle::State_Selected) != 0;
    if (isChosen) painter->fillRect(option.rect, option.palette.highlight());
    const QColor ink = option.palette.color(isChosen ? QPalette::HighlightedText : QPalette::Text);
    box_.PaintEntry(*painter, option.rect, index.data().toString(), box_.First() + index.row(), ink);
  }

  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    return {QStyledItemDelegate::sizeHint(option, index).width(), kEntryHeight};
  }

 private:
  const SampleBox& box_;
};

void SampleBox::SetEntries(Entries entries) {
  entries_ = std::move(entries);
  QStringListModel* const names = NamesOf(entries_.name, entries_.first, entries_.count);
  // The same list means the same name, first number and count, so the delegate and the widths can
  // stay. Hidden rows and the samples may still differ and are renewed below.
  if (model() != names) {
    setModel(names);
    setItemDelegate(new EntryPainter(*this));
    setMaxVisibleItems(kEntriesInView);
    const auto widthOf = [&](const QString& text) { return fontMetrics().horizontalAdvance(text); };
    const int ends = widthOf(platform::ToQt(entries_.note(entries_.first))) + 4 * kGap +
                     style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    // Needs at least one entry for last(). The roomy width holds the whole name and a full sample;
    // the compact one holds just the last number and a narrow sample.
    roomy_ = ends + widthOf(names->stringList().last()) + kSample;
    compact_ = ends + widthOf(QString::number(entries_.first + entries_.count - 1)) + kLeastSample;
    view()->setMinimumWidth(roomy_);
    updateGeometry();
  }
  auto* const list = static_cast<QListView*>(view());
  // Rows are hidden in this box's view and not removed: the list is shared, and a row must keep
  // its distance from the first number.
  for (int place = 0; place < entries_.count; ++place) list->setRowHidden(place, !Offers(entries_.first + place));
  update();
}

bool SampleBox::Offers(int number) const {
  const bool isThere = number >= entries_.first && number < entries_.first + entries_.count;
  return isThere && (entries_.offered.empty() || std::ranges::find(entries_.offered, number) != entries_.offered.end());
}

void SampleBox::PaintEntry(QPainter& painter, QRect area, const QString& text, int number, const QColor& ink) const {
  area.adjust(kGap, 0, -kGap, 0);
  painter.setPen(ink);
  painter.drawText(area, Qt::AlignVCenter | Qt::AlignLeft, text);
  const QString note = platform::ToQt(entries_.note(number));
  painter.drawText(area, Qt::AlignVCenter | Qt::AlignRight, note);
  const auto widthOf = [&](const QString& part) {
    return part.isEmpty() ? 0 : painter.fontMetrics().horizontalAdvance(part) + kGap;
  };
  // Samples begin below each other, however long their numbers are.
  QString widest = text;
  if (!text.isEmpty()) {
    // The entry's own number is swapped for the last one to measure the text. With entries 1 to
    // 12, "Pen3" is measured as "Pen12", so its sample starts where that of 12 does. An empty text
    // takes no room at all.
    widest.chop(QString::number(number).size());
    widest += QString::number(entries_.first + entries_.count - 1);
  }
  entries_.paint(painter, area.adjusted(widthOf(widest), 3, -widthOf(note), -3), number, ink);
}

void SampleBox::paintEvent(QPaintEvent*) {
  QStylePainter painter(this);
  QStyleOptionComboBox option;
  initStyleOption(&option);
  painter.drawComplexControl(QStyle::CC_ComboBox, option);
  // Without a choice only the frame is drawn, as there is no number to paint.
  if (currentIndex() < 0) return;
  const QRect field = style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
  const int number = entries_.first + currentIndex();
  if (!isEnabled()) painter.setOpacity(0.4);
  // The closed field shows the bare number without the name, which leaves more room for the
  // sample.
  const QString text = field.width() < kNumberNeeds ? QString() : QString::number(number);
  PaintEntry(painter, field, text, number, option.palette.color(QPalette::Text));
}
