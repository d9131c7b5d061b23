// Rows that choose an attribute by its look.
#include <QPainter>

#include "lib/widgets/control.h"
#include "lib/widgets/host.h"
#include "lib/widgets/sample_box.h"
#include "lib/widgets/samples.h"

namespace rows {

namespace {

// ---- what the kinds look like ----

struct Kind {
  const char* name;
  int count;
  void (*shape)(PX_ELEMENT& line, int number);  // makes a sample from a line across the field
  std::string (*note)(int number) = [](int) { return std::string(); };
};

std::string MarkerName(int number) {
  constexpr const char* kNames[] = {"X", "asterisk", "circle", "dot", "plus", "square", "triangle"};
  return kNames[number];
}

constexpr int kEndMarks = 15;

constexpr Kind kKinds[] = {
    // In the order of Pick.
    {"線種"_sj, kLineTypes, [](PX_ELEMENT& line, int number) { line.lineType = static_cast<std::uint8_t>(number); }},
    {"線幅"_sj, kLineWidths, [](PX_ELEMENT& line, int number) { line.lineWidth = static_cast<std::uint8_t>(number); },
     [](int number) { return platform::Format("%.2f mm", StylesInFront().widths[number]); }},
    {"始端"_sj, kEndMarks, [](PX_ELEMENT& line, int number) { line.startMark = static_cast<std::uint8_t>(number); }},
    {"終端"_sj, kEndMarks, [](PX_ELEMENT& line, int number) { line.endMark = static_cast<std::uint8_t>(number); }},
    {"点"_sj, 7,
     [](PX_ELEMENT& point, int number) {
       point.type = PX_TYPE_POINT;
       point.point = {.marker = static_cast<std::uint8_t>(number)};
     },
     MarkerName},
};

SampleBox::Entries EntriesOf(const Kind& kind) {
  return {.name = kind.name,
          .count = kind.count,
          .paint =
              [shape = kind.shape](QPainter& painter, const QRect& area, int number, const QColor& ink) {
                constexpr double kHalfMark = 4;  // pixels
                const double half = (area.width() / 2.0 - kHalfMark) / kPixelsPerMillimetre;
                PX_ELEMENT sample{};
                sample.type = PX_TYPE_LINE;
                sample.startMarkSize = sample.endMarkSize = 0.7;
                sample.line = {{-half, 0, 0}, {half, 0, 0}};
                shape(sample, number);
                DrawSample(painter, area, sample, ink);
              },
          .note = kind.note};
}

SampleBox::Entries EntriesOf(const std::vector<std::uint32_t>& colours, int first) {
  return {.name = "色"_sj,
          .first = first,
          .count = static_cast<int>(colours.size()),
          .paint = [colours, first](QPainter& painter, const QRect& area, int number, const QColor&) {
            painter.setPen(Qt::darkGray);
            painter.setBrush(QColor::fromRgb(colours[static_cast<std::size_t>(number - first)]));
            painter.drawRect(area.adjusted(0, 0, -1, -1));
          }};
}

std::vector<std::uint32_t> ColoursInFront(int first) {
  std::vector<std::uint32_t> colours;
  for (const PX_COLOUR& colour : std::span(StylesInFront().colours).subspan(static_cast<std::size_t>(first))) {
    colours.push_back(TheHost().visible(
        static_cast<std::uint32_t>((colour.red & 0xFF) << 16 | (colour.green & 0xFF) << 8 | (colour.blue & 0xFF))));
  }
  return colours;
}

// ---- the row ----

class PickerRow final : public Control {
 public:
  PickerRow(int id, Caption caption, int& value, std::function<SampleBox::Entries()> entries, SampleBox* box)
      : Control(id, box, std::move(caption)), box_(box), value_(value), entries_(std::move(entries)) {
    QObject::connect(box, &QComboBox::activated, [this](int place) {
      if (box_->Offers(box_->First() + place)) return Take(box_->First() + place);
      Show(false);  // keys may come to others
    });
  }

  void Show(bool) override {
    box_->SetEntries(entries_());
    box_->setCurrentIndex(std::clamp(value_ - box_->First(), 0, box_->Count() - 1));
  }

  std::function<void()> Keep() const override { return Keeping(value_); }

  bool Work(std::string_view text) override {
    const int number = std::atoi(std::string(text).c_str());
    if (std::to_string(number) != text || !box_->Offers(number)) return false;
    Take(number);
    return true;
  }

  std::string Shown() const override { return std::to_string(box_->First() + box_->currentIndex()); }

 private:
  void Take(int number) {
    value_ = number;
    Changed();
  }

  SampleBox* const box_;
  int& value_;
  const std::function<SampleBox::Entries()> entries_;
};

// ---- one entry, only to look at ----

class SampleView final : public QWidget {
 public:
  void Show(SampleBox::Entries entries, int number) {
    entries_ = std::move(entries);
    number_ = std::clamp(number, entries_.first, entries_.first + entries_.count - 1);
    update();
  }

  QSize sizeHint() const override { return {100, 18}; }
  QSize minimumSizeHint() const override { return {40, 18}; }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    if (!isEnabled()) painter.setOpacity(0.4);
    entries_.paint(painter, rect().adjusted(0, 2, 0, -2), number_, palette().color(QPalette::Text));
  }

 private:
  SampleBox::Entries entries_;
  int number_ = 0;
};

class SampleRow final : public Control {
 public:
  SampleRow(std::function<SampleBox::Entries()> entries, Live<int> number, SampleView* view)
      : Control(0, view), view_(view), entries_(std::move(entries)), number_(std::move(number)) {}

  void Show(bool) override { view_->Show(entries_(), number_()); }

 private:
  SampleView* const view_;
  const std::function<SampleBox::Entries()> entries_;
  const Live<int> number_;
};

}  // namespace

Row Sample(Pick kind, Live<int> number) {
  const auto entries = [kind] { return EntriesOf(kKinds[static_cast<std::size_t>(kind)]); };
  return std::make_shared<SampleRow>(entries, std::move(number), new SampleView);
}

Row ColourSample(Live<int> number) {
  const auto entries = [] { return EntriesOf(ColoursInFront(0), 0); };
  return std::make_shared<SampleRow>(entries, std::move(number), new SampleView);
}

Row Picker(int id, Caption caption, Pick kind, int& value, std::vector<int> offered) {
  const auto entries = [kind, offered = std::move(offered)] {
    SampleBox::Entries all = EntriesOf(kKinds[static_cast<std::size_t>(kind)]);
    all.offered = offered;
    return all;
  };
  return std::make_shared<PickerRow>(id, std::move(caption), value, entries, new SampleBox);
}

Row Colour(int id, Caption caption, int& value, int first, Live<std::vector<std::uint32_t>> colours) {
  const auto entries = [first, colours = std::move(colours)] {
    const std::vector<std::uint32_t> own = colours();
    return EntriesOf(own.empty() ? ColoursInFront(first) : own, first);
  };
  return std::make_shared<PickerRow>(id, std::move(caption), value, entries, new SampleBox);
}

}  // namespace rows
