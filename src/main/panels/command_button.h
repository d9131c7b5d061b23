// A large button of the command panel.
#pragma once

#include <QWidget>

#include <string>
#include <string_view>

class QPainter;

void PaintCommandButton(QPainter& painter, const QRect& area, std::string_view caption, bool pressed);

class CommandButton final : public QWidget {
 public:
  // The command panel lays its buttons out by these two: kHeight is the distance from one button
  // to the next below it, and kWidth the least width of a column at a side of the window.
  static constexpr int kWidth = 76;
  static constexpr int kHeight = 32;

  CommandButton(std::string caption, int command, std::string_view toolTip, QWidget* panel);

  int Command() const { return command_; }
  // The panel makes a column as wide as the largest of these in it, though in a narrow window the
  // button may get less.
  int NaturalWidth() const;
  void ShowPressed(bool pressed);  // while its command runs

 private:
  void Press();
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;

  std::string caption_;
  int command_;
  bool pressed_ = false;
  bool mouseDown_ = false;
  bool spaceDown_ = false;
};
