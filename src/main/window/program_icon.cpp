// The program's icon: a symbol in a circuit, as its drawings are full of them.
#include <QIcon>
#include <QPainter>

#include "main/window/main_frame.h"

QIcon ProgramIcon() {
  QIcon icon;
  for (const int size : {16, 24, 32, 48, 64, 128, 256}) {
    QPixmap picture(size, size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(size / 32.0, size / 32.0);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(24, 58, 92));
    painter.drawRoundedRect(QRectF(1, 1, 30, 30), 5, 5);
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(Qt::white, 2.5, Qt::SolidLine, Qt::FlatCap));
    painter.drawLine(QPointF(4, 25), QPointF(28, 25));
    painter.drawLine(QPointF(16, 25), QPointF(16, 18.5));
    painter.setPen(QPen(QColor(255, 200, 40), 2.5));
    painter.drawEllipse(QPointF(16, 12), 6.5, 6.5);
    painter.drawLine(QPointF(11.5, 7.5), QPointF(20.5, 16.5));
    painter.drawLine(QPointF(20.5, 7.5), QPointF(11.5, 16.5));
    painter.end();
    icon.addPixmap(picture);
  }
  return icon;
}
