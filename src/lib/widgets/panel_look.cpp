#include "lib/widgets/panel_look.h"

#include <QPainter>
#include <QWidget>

#include "lib/drawdb/drawdb.h"
#include "lib/widgets/host.h"
#include "platform/fonts.h"

QColor PanelColour() { return QColor::fromRgb(TheHost().panelColour()); }

void FillWithPanelColour(QWidget* widget) {
  QPalette colours = widget->palette();
  colours.setColor(QPalette::Window, PanelColour());
  widget->setPalette(colours);
  widget->setAutoFillBackground(true);
}

QColor StyleColour(int number) {
  if (number <= 0 || number >= kColours) return Qt::black;
  std::vector<PX_COLOUR> colours(kColours);
  PxioStyleGet(colours.data(), nullptr, nullptr);
  const PX_COLOUR& colour = colours[static_cast<std::size_t>(number)];
  return {colour.red, colour.green, colour.blue};
}

QFont PanelFont(int height, bool bold) {
  QFont font = platform::FontOf("ＭＳ ゴシック"_sj, std::max(height, 1));
  font.setBold(bold);
  return font;
}

QFont ButtonFont(int buttonHeight) {
  const int height = buttonHeight <= 13 ? buttonHeight - 2 : buttonHeight < 27 ? 12 : 14;
  return PanelFont(height, true);
}

void PaintButtonFace(QPainter& painter, const QRect& area, const FaceColours& face) {
  constexpr double kCorner = 6;
  const QRectF outer = QRectF(area).adjusted(0.5, 0.5, -0.5, -0.5);
  QLinearGradient gradient(outer.topLeft(), outer.bottomLeft());
  gradient.setColorAt(0, face.colours[0]);
  gradient.setColorAt(0.499, face.colours[1]);
  gradient.setColorAt(0.501, face.colours[2]);
  gradient.setColorAt(1, face.colours[3]);

  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QColor(105, 105, 105));
  painter.setBrush(gradient);
  painter.drawRoundedRect(outer, kCorner, kCorner);
  painter.setPen(Qt::white);
  painter.setBrush(Qt::NoBrush);
  painter.drawRoundedRect(outer.adjusted(1, 1, -1, -1), kCorner - 1, kCorner - 1);
  painter.restore();
}

void PaintCaption(QPainter& painter, const QRect& area, std::string_view text) {
  const QString caption = platform::ToQt(text);
  const bool fits = painter.fontMetrics().horizontalAdvance(caption) <= area.width();
  painter.drawText(area, Qt::TextSingleLine | Qt::AlignVCenter | (fits ? Qt::AlignHCenter : Qt::AlignLeft), caption);
}
