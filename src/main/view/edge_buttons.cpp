#include "main/view/edge_buttons.h"

#include <QPainter>

#include "main/panels/panels.h"
#include "main/view/cad_view.h"
#include "platform/fonts.h"

namespace {

constexpr int kThickness = 40;  // pixels
constexpr int kZoomLength = 48;
constexpr int kNear = 48;  // of an edge
constexpr int kLastPlace = 4;

struct Zoom {
  int command;
  const char* caption;
};
constexpr Zoom kZooms[] = {{1004, "拡大"_sj}, {1006, "基準"_sj}, {1005, "縮小"_sj}};

struct Arrow {
  Edge edge;
  int command;
  QPoint points[3];
};
constexpr Arrow kArrows[] = {{kTopEdge, 1000, {{9, 4}, {-9, 4}, {0, -5}}},
                             {kBottomEdge, 1001, {{9, -4}, {-9, -4}, {0, 5}}},
                             {kLeftEdge, 1002, {{4, 9}, {4, -9}, {-5, 0}}},
                             {kRightEdge, 1003, {{-4, 9}, {-4, -9}, {5, 0}}}};

class ScrollButton final : public QAbstractButton {
 public:
  ScrollButton(CCadwinView& window, int command, const QPoint* arrow, const char* caption, bool upright)
      : QAbstractButton(&window), window_(window), arrow_(arrow), upright_(upright) {
    setText(platform::ToQt(caption));
    setFocusPolicy(Qt::NoFocus);
    setCursor(Qt::ArrowCursor);
    setAutoRepeat(true);
    connect(this, &QAbstractButton::clicked, &window, [&window, command] { window.OnMessage({WM_COMMAND, command}); });
    hide();
  }

 private:
  void paintEvent(QPaintEvent* /*event*/) override {
    QPainter painter(this);
    painter.fillRect(rect(), palette().button());
    const QPoint centre = rect().center() - (isDown() ? QPoint(1, 1) : QPoint());
    if (arrow_ != nullptr) {
      painter.setBrush(palette().buttonText());
      painter.drawConvexPolygon(QPolygon{centre + arrow_[0], centre + arrow_[1], centre + arrow_[2]});
    } else {
      painter.setFont(platform::FontOf("ＭＳ ゴシック"_sj, 13));
      QString caption = text();
      if (upright_) caption = caption.left(1) + u'\n' + caption.mid(1);
      painter.drawText(rect(), Qt::AlignCenter, caption);
    }
    painter.setPen(isDown() ? palette().color(QPalette::Dark) : palette().color(QPalette::Light));
    painter.drawPolyline(QPolygon{rect().bottomLeft(), rect().topLeft(), rect().topRight()});
    painter.setPen(isDown() ? palette().color(QPalette::Light) : palette().color(QPalette::Dark));
    painter.drawPolyline(QPolygon{rect().bottomLeft(), rect().bottomRight(), rect().topRight()});
  }

  void enterEvent(QEnterEvent* /*event*/) override { window_.HideFigure(); }  // the mouse no longer points there

  CCadwinView& window_;
  const QPoint* arrow_;
  bool upright_;  // its text
};

}  // namespace

EdgeButtons::EdgeButtons(CCadwinView& window) : window_(window) {
  for (const Arrow& arrow : kArrows) {
    const bool upright = arrow.edge == kLeftEdge || arrow.edge == kRightEdge;
    for (int place = 0; place <= kLastPlace; ++place) {
      const bool zooms = place != 0 && place != kLastPlace;
      const Zoom& zoom = kZooms[zooms ? place - 1 : 0];
      buttons_.push_back({arrow.edge, place,
                          new ScrollButton(window, zooms ? zoom.command : arrow.command, zooms ? nullptr : arrow.points,
                                           zooms ? zoom.caption : "", upright)});
    }
  }
}

void EdgeButtons::Show(int edges) {
  for (const Button& button : buttons_) button.widget->setVisible((button.edge & edges) != 0);
}

void EdgeButtons::LayOut() {
  for (const Button& button : buttons_) {
    const bool upright = button.edge == kLeftEdge || button.edge == kRightEdge;
    const int whole = upright ? window_.height() : window_.width();
    const int arrow = std::max((whole - 3 * kZoomLength) / 2, 0);
    const int start = button.place == 0 ? 0 : arrow + (button.place - 1) * kZoomLength;
    const int length = button.place == 0 || button.place == kLastPlace ? arrow : kZoomLength;
    const int depth = button.edge == kBottomEdge  ? window_.height() - kThickness
                      : button.edge == kRightEdge ? window_.width() - kThickness
                                                  : 0;
    button.widget->setGeometry(upright ? QRect(depth, start, kThickness, length)
                                       : QRect(start, depth, length, kThickness));
  }
}

int EdgeButtons::EdgeAt(QPoint place) const {
  const QRect inside = window_.rect().adjusted(kNear, kNear, -kNear, -kNear);
  if (!window_.rect().contains(place)) return kNoEdge;
  return place.x() > inside.right()    ? kRightEdge
         : place.x() < inside.left()   ? kLeftEdge
         : place.y() < inside.top()    ? kTopEdge
         : place.y() > inside.bottom() ? kBottomEdge
                                       : kNoEdge;
}
