// The frame around a drawing window, and how a document closes.
#pragma once

#include <QMdiSubWindow>

class CCadwinView;
class QScrollBar;

class CCadwinFrame final : public QMdiSubWindow {
 public:
  explicit CCadwinFrame(CCadwinView* view);
  CCadwinView* View() const { return view_; }
  void ShowScrollBars(bool on);  // if the user wants any
  void CentreScrollBars();       // the view has left the place that they moved on from

 protected:
  bool event(QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;

 private:
  CCadwinView* view_;
  QScrollBar* bars_[2];  // along the lower and the right edge
  bool closing_ = false;
};

bool CloseAllDocuments();  // false as soon as the user keeps one open
void OnDocumentActivated(QMdiSubWindow* window);
CCadwinFrame* FrameOf(const CCadwinView* view);
