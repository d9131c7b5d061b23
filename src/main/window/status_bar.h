// The bar below the window: what the running command asks for, its name, and the number that is being typed.
#pragma once

#include <QLabel>
#include <QStatusBar>

#include <string>
#include <string_view>

class CCadStatusBar final : public QStatusBar {
 public:
  explicit CCadStatusBar(QWidget* parent);

  void SetPrompt(std::string_view text);  // empty: the idle prompt
  const std::string& Prompt() const { return prompt_; }
  void SetGuide(std::string_view text);
  std::string Guide() const { return platform::FromQt(guidePane_.text()); }
  void SetElementCount(int count);

  void TypeCharacter(char character);  // of a number; "-" begins a new one
  void ClearTypedInput();
  void EraseTypedCharacter();
  const std::string& TypedInput() const { return typed_; }

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  void ShowTyped();

  std::string prompt_;  // as it was given, with the hint in parentheses that the pane leaves out
  std::string typed_;
  QLabel promptPane_;
  QLabel guidePane_;
  QLabel typedPane_;
  QLabel countPane_;
};
