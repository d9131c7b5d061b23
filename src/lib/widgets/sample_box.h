// A drop-down list whose entries have a number and a look.
#pragma once

#include <QComboBox>

#include <functional>
#include <string>

class SampleBox final : public QComboBox {
 public:
  struct Entries {
    const char* name = "";  // of each, in front of its number
    int first = 0;          // number
    int count = 0;
    std::vector<int> offered = {};  // numbers of those that may be chosen; none: all
    std::function<void(QPainter& painter, const QRect& area, int number, const QColor& ink)> paint;
    std::function<std::string(int number)> note = [](int) { return std::string(); };  // at the right
  };

  void SetEntries(Entries entries);
  int Count() const { return entries_.count; }
  int First() const { return entries_.first; }
  bool Offers(int number) const;
  QSize sizeHint() const override { return {roomy_, QComboBox::sizeHint().height()}; }
  QSize minimumSizeHint() const override { return {compact_, QComboBox::sizeHint().height()}; }

 protected:
  void paintEvent(QPaintEvent*) override;

 private:
  class EntryPainter;
  void PaintEntry(QPainter& painter, QRect area, const QString& text, int number, const QColor& ink) const;

  Entries entries_;
  int roomy_ = 0;
  int compact_ = 0;
};
