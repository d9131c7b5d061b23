#include "main/view/side_views.h"

#include <QBasicTimer>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>

#include "lib/records/sheet.h"
#include "main/server/pages.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/view/grid.h"
#include "platform/canvas.h"

namespace {

class SideView : public QWidget {
 public:
  SideView(const char* title, QSize size) : QWidget(MainFrameWidget(), Qt::Tool | Qt::WindowDoesNotAcceptFocus) {
    setWindowTitle(platform::ToQt(title));
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setMouseTracking(true);
    resize(size);
  }

  // Soon: who draws one line after the other does not wait for this one each time.
  void Outdate() {
    constexpr int kPause = 300;  // milliseconds
    if (isVisible()) changed_.start(kPause, this);
  }

 protected:
  virtual VIEWSTATE StateFor(const CCadwinView& view) = 0;
  virtual void PaintOver(CCadwinView& view, QPainter& painter) = 0;

  const VIEWSTATE& State() const { return state_; }
  QPoint Centre() const { return {width() / 2, height() / 2}; }
  void DrawAnew() {
    shown_ = {};
    update();
  }

  QPointF PixelOf(DPOINT point) const {
    return Centre() + QPointF(point.x + state_.originX, -(point.y + state_.originY)) * state_.scale;
  }
  DPOINT PointAt(QPointF pixel) const {
    const QPointF way = (pixel - Centre()) / state_.scale;
    return {way.x() - state_.originX, -way.y() - state_.originY, 0};
  }

 private:
  struct Shown {
    platform::WindowId view = 0;
    int spaceMode = 0;
    QSize size;
    bool operator==(const Shown&) const = default;
  };

  void paintEvent(QPaintEvent* /*event*/) override {
    QPainter painter(this);
    CCadwinView* const view = GetCurrentCadWnd();
    if (view == nullptr) return painter.fillRect(rect(), palette().window());
    const Shown now{view->Id(), view->document.spaceMode, size()};
    if (std::exchange(shown_, now) != now) Draw(*view);
    painter.drawImage(0, 0, surface_.Picture());
    PaintOver(*view, painter);
  }

  void Draw(const CCadwinView& view) {
    state_ = StateFor(view);
    surface_.Resize(width(), height(), devicePixelRatioF());
    platform::Canvas canvas(surface_.Picture());
    canvas.Fill(GetDrawBkColor());
    const PDBINFO& document = view.document;
    const PX_DRAWPARAM pass = DrawParamOf(*document.Db(), document.spaceMode, state_, rect());
    const SeenIn window(document);
    PXioDraw(document.Db(), &pass, &canvas);
  }

  void timerEvent(QTimerEvent* /*event*/) override {
    if (PXioIsChanging(GetCurrentCadDb()) != 0) return;  // the next time
    changed_.stop();
    DrawAnew();
  }

  CViewDrawSurface surface_;
  VIEWSTATE state_;
  Shown shown_;
  QBasicTimer changed_;
};

// A frame marks what the drawing window shows. A click moves that, a rectangle drawn with the mouse fills it.
class Overview final : public SideView {
 public:
  Overview()
      : SideView("Layout View", {GetCadSystem().config.Menu.WINDOW_LAYOUTVIEW_WIDTH,
                                 GetCadSystem().config.Menu.WINDOW_LAYOUTVIEW_HEIGHT}) {}

 private:
  VIEWSTATE StateFor(const CCadwinView& view) override {
    constexpr int kMargin = 10;
    const PX_DB& drawing = *view.document.Db();
    return ViewOfArea(SheetOf(*drawing.info, SeenScale(drawing, view.document.spaceMode)),
                      size() - QSize(kMargin, kMargin));
  }

  void PaintOver(CCadwinView& view, QPainter& painter) override {
    DRECT seen;
    GetCadWndViewArea(&view, seen);
    const QRectF frame(PixelOf({seen.left, seen.top, 0}), PixelOf({seen.right, seen.bottom, 0}));
    painter.setPen(Qt::green);
    painter.drawRect(frame & QRectF(rect().adjusted(0, 0, -1, -1)));
    if (from_) painter.drawRect(QRectF(*from_, to_));
  }

  void mousePressEvent(QMouseEvent* event) override {
    if (event->button() == Qt::LeftButton) from_ = to_ = event->position();
  }

  void mouseMoveEvent(QMouseEvent* event) override {
    to_ = event->position();
    if (from_) update();
  }

  void mouseReleaseEvent(QMouseEvent* event) override {
    if (event->button() != Qt::LeftButton || !from_) return;
    constexpr double kClick = 4;  // pixels
    const DPOINT from = PointAt(*std::exchange(from_, std::nullopt));
    const DPOINT to = PointAt(event->position());
    const bool isClick = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) * State().scale <= kClick;
    isClick ? CentreActiveView(to) : ZoomActiveViewToRect({from.x, from.y, to.x, to.y});
    update();
  }

  std::optional<QPointF> from_;
  QPointF to_;
};

class Magnifier final : public SideView {
 public:
  Magnifier() : SideView("ルーペ表示"_sj, {300, 300}) {}

  void PlaceAtCursor() {
    aimedAt_ = {};
    DrawAnew();
    move(QCursor::pos() - Centre());
    show();
  }

 private:
  static constexpr double kTimes = 5;

  VIEWSTATE StateFor(const CCadwinView& view) override {
    const std::pair now(view.Id(), view.document.spaceMode);
    if (std::exchange(aimedAt_, now) == now) return State();
    const bool isKnown = !view.mouse.isNull();  // the mouse has been there
    const DPOINT cursor = ToWorld(&view, isKnown ? view.mouse : view.Centre());
    return {-cursor.x, -cursor.y, view.document.View().scale * kTimes};
  }

  // What hovers is painted as if the view were here.
  void PaintOver(CCadwinView& view, QPainter& painter) override {
    painter.setWindow(rect().translated(view.Centre().toPoint() - Centre()));
    const VIEWSTATE before = std::exchange(view.document.View(), State());
    {
      platform::Canvas canvas(painter);
      DrawGrid(*view.document.Db(), DrawParamOf(&view), canvas);
      PaintTempDisplay(&view, canvas);
    }
    const QPointF cursor = ToPixel(&view, cursor_);
    view.document.View() = before;
    constexpr QPointF kArm(8, 0);
    painter.setCompositionMode(QPainter::CompositionMode_Difference);
    painter.setPen(Qt::white);
    painter.drawLine(cursor - kArm, cursor + kArm);
    painter.drawLine(cursor - kArm.transposed(), cursor + kArm.transposed());
  }

  void mouseMoveEvent(QMouseEvent* event) override {
    CCadwinView* const view = GetCurrentCadWnd();
    if (view == nullptr) return;
    cursor_ = PointAt(event->position());
    view->MoveCursorTo(ToPixel(view, cursor_), State().scale / view->document.View().scale);
    update();
  }

  void mousePressEvent(QMouseEvent* event) override {
    mouseMoveEvent(event);
    CCadwinView* const view = GetCurrentCadWnd();
    if (view != nullptr && event->button() == Qt::LeftButton) view->Click(view->mouse);
  }

  std::pair<platform::WindowId, int> aimedAt_;  // the view and its space
  DPOINT cursor_{};
};

QPointer<Overview> overview;
QPointer<Magnifier> magnifier;

}  // namespace

bool IsOverviewShown() { return overview != nullptr && overview->isVisible(); }

void ShowOverview(bool isShown) {
  if (overview == nullptr) {
    overview = new Overview;
    const QRect frame = MainFrameWidget()->frameGeometry();
    overview->move(frame.bottomRight() - QPoint(overview->width(), overview->height()) - QPoint(40, 60));
  }
  overview->setVisible(isShown);
  overview->Outdate();
}

void ToggleOverview() { ShowOverview(!IsOverviewShown()); }

bool IsMagnifierShown() { return magnifier != nullptr && magnifier->isVisible(); }

void ShowMagnifier() {
  if (magnifier == nullptr) magnifier = new Magnifier;
  magnifier->PlaceAtCursor();
}

void HideMagnifier() {
  if (magnifier != nullptr) magnifier->hide();
}

void ToggleMagnifier() { IsMagnifierShown() ? HideMagnifier() : ShowMagnifier(); }

void HideSideViews() {
  if (overview != nullptr) overview->hide();
  HideMagnifier();
}

void OutdateSideViews() {
  if (overview != nullptr) overview->Outdate();
  if (magnifier != nullptr) magnifier->Outdate();
}

void UpdateSideViews() {
  if (overview != nullptr) overview->update();
  if (magnifier != nullptr) magnifier->update();
}
