// A drop-down list.
#include <QAbstractItemView>
#include <QComboBox>
#include <QWheelEvent>

#include "lib/widgets/panel_look.h"
#include "lib/widgets/typed_entry.h"
#include "main/panels/part_widget.h"
#include "main/view/view.h"

namespace {

class DropDown final : public QComboBox {
 public:
  using QComboBox::QComboBox;

 private:
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }  // scrolls the panel, never the choice
};

// Wraps a combo box whose index is the value of the part. The user's choice and Work both go
// through Choose, whereas Refresh only copies the part into the box and reports nothing.
class ListPart final : public PartWidget {
 public:
  ListPart(BoxPart& part, QWidget* parent) : PartWidget(part, parent), list_(new DropDown(this)) {
    list_->setFocusPolicy(Qt::NoFocus);
    list_->setFont(PanelFont(14));
    list_->setPalette(QPalette(Qt::white));
    int widest = 0;
    for (const std::string& entry : PartEntries(part)) {
      const QString text = platform::ToQt(entry);
      list_->addItem(text);
      // Entries with stars are still listed when they are not to widen the list; they are just not
      // measured.
      if (part.starsAreWide || !entry.starts_with("***")) {
        widest = std::max(widest, list_->fontMetrics().horizontalAdvance(text));
      }
    }
    constexpr int kEdgesAndScrollBar = 30;
    list_->view()->setMinimumWidth(widest + kEdgesAndScrollBar);
    FindTypedEntries(*list_);
    // Qt sends activated for a choice by the user, also of the same entry again, but not for
    // setCurrentIndex. Refresh can therefore not set off a report.
    QObject::connect(list_, &QComboBox::activated, this, [this](int index) { Choose(index); });
    Refresh();
  }

  void Refresh() override {
    list_->setCurrentIndex(Part().value);
    list_->setEnabled(Part().enabled);
  }

  bool Work(std::string_view value) override {
    // The whole text must match, including case. Without a match nothing changes and the caller
    // gets false.
    const int index = list_->findText(platform::ToQt(value), Qt::MatchExactly | Qt::MatchCaseSensitive);
    if (index >= 0) Choose(index);
    return index >= 0;
  }

 private:
  void Choose(int index) {
    // Stored before the report, so that a command which then asks for the value gets the new one.
    Part().value = index;
    GiveFocusToView();
    Report(PBOX_EV_LIST, index);
  }
  void resizeEvent(QResizeEvent*) override { list_->setGeometry(rect()); }

  DropDown* list_;
};

}  // namespace

PartWidget* MakeListPart(BoxPart& part, QWidget* parent) { return new ListPart(part, parent); }
