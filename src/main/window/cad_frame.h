// The frame around a drawing window, and how a document closes.
#pragma once

#include <QMdiSubWindow>

class CCadwinView;

class CCadwinFrame final : public QMdiSubWindow {
 public:
  explicit CCadwinFrame(CCadwinView* view);
  CCadwinView* View() const { return view_; }

 protected:
  bool event(QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;

 private:
  CCadwinView* view_;
  bool closing_ = false;
};

bool CloseAllDocuments();  // false as soon as the user keeps one open
void OnDocumentActivated(QMdiSubWindow* window);
CCadwinFrame* FrameOf(const CCadwinView* view);
