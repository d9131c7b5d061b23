// Writes the frames of the command panel's buttons: a whole button and the right end of a wider one, each in its normal
// look and as it shows while its command runs. White is transparent.
#include <QDir>
#include <QImage>
#include <QPainter>

#include <cstdio>

namespace {

constexpr int kWidth = 76;
constexpr int kHeight = 32;

struct Frame {
  const char* file;
  bool rightEnd;  // open on the left, where it covers the end of the whole one
  bool pressed;
};

constexpr Frame kFrames[] = {
    {"001.bmp", false, false}, {"002.bmp", false, true}, {"003.bmp", true, false}, {"004.bmp", true, true}};

struct Face {
  QColor top, middle, bottom, edge, shine;
};

const Face kNormal{{238, 245, 251}, {214, 227, 241}, {181, 200, 222}, {122, 143, 168}, {250, 253, 254}};
const Face kPressed{{255, 214, 120}, {255, 226, 150}, {255, 240, 190}, {176, 128, 48}, {255, 232, 170}};

QImage Draw(const Frame& frame) {
  const Face& face = frame.pressed ? kPressed : kNormal;
  const QRectF outline(frame.rightEnd ? -20.5 : 1.5, 1.5, kWidth - (frame.rightEnd ? -18.0 : 3.0), kHeight - 3);
  QLinearGradient gradient(0, 0, 0, kHeight);
  gradient.setColorAt(0, face.top);
  gradient.setColorAt(0.5, face.middle);
  gradient.setColorAt(1, face.bottom);

  QImage image(kWidth, kHeight, QImage::Format_RGB32);
  image.fill(Qt::white);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(face.edge);
  painter.setBrush(gradient);
  painter.drawRoundedRect(outline, 6, 6);
  painter.setPen(face.shine);
  painter.setBrush(Qt::NoBrush);
  painter.drawRoundedRect(outline.adjusted(1, 1, -1, -1), 5, 5);
  return image;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 2 || !QDir().mkpath(QString::fromLocal8Bit(argv[1]))) {
    std::fprintf(stderr, "usage: button-images FOLDER\n");
    return 1;
  }
  const QDir folder(QString::fromLocal8Bit(argv[1]));
  for (const Frame& frame : kFrames) {
    const QString path = folder.filePath(QString::fromLatin1(frame.file));
    if (Draw(frame).save(path, "BMP")) continue;
    std::fprintf(stderr, "cannot write %s\n", qPrintable(path));
    return 1;
  }
}
