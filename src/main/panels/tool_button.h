// A button with the faces of the panels. One that is on stays pressed.
#pragma once

#include <QAbstractButton>

class ToolButton final : public QAbstractButton {
 public:
  explicit ToolButton(const char* caption);
  void SetCaption(const char* caption);
  QSize sizeHint() const override;

 private:
  void paintEvent(QPaintEvent*) override;

  const char* caption_;
};
