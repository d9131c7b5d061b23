/*
 * Makes JPEG files with Qt, expands them into image elements and checks the place, size and
 * colours of the bitmaps that result. The fixture writes the bytes to a folder of its own, since
 * the function under test reads from a path. For the check, ImageOf() turns the picture back into
 * a BMP file that Qt can read. After each success the test has to free the picture, while a
 * failure must leave none behind.
 */
#include <stdlib.h>
#include <QBuffer>
#include <QImage>

#include <fstream>
#include <random>

#include "../db/drawing.h"

namespace {

std::string Jpeg(int width, int height, bool grey = false) {
  QImage image(width, height, QImage::Format_RGB32);
  image.fill(QColor(200, 40, 40));
  // The blue row on top tells top from bottom, so a picture stored upside down is noticed.
  for (int x = 0; x < width; ++x) image.setPixelColor(x, 0, Qt::blue);
  if (grey) image = image.convertToFormat(QImage::Format_Grayscale8);
  QBuffer file;
  file.open(QIODevice::WriteOnly);
  EXPECT_TRUE(image.save(&file, "JPG", 95));
  return file.data().toStdString();
}

class JpegImage : public testing::Test {
 protected:
  JpegImage() {
    // mkdtemp writes the unique name over the six X, so this has to be an array that can be
    // changed.
    char name[] = "/tmp/jpeg-test-XXXXXX";
    folder_ = mkdtemp(name);
    path_ = folder_ + "/photo.jpg";
  }
  ~JpegImage() override { std::filesystem::remove_all(folder_); }

  int Expand(const std::string& bytes, PX_ELEMENT& element, int options = PX_JPEG_256_COLOURS) {
    std::ofstream(path_, std::ios::binary) << bytes;
    return PXioExpandJpegData(path_.c_str(), &element, options);
  }

  std::string folder_;
  std::string path_;
};

// The picture without the file head that Qt wants to see.
QImage ImageOf(const PX_ELEMENT& element) {
  std::size_t size = 0;
  const auto* bitmap = static_cast<const char*>(PXioGetPictureFile(element.picture, &size));
  // Bytes 10 to 13 say where the rows begin. 0x436 is 1078, which is 14 for this head, 40 for the
  // bitmap's head and 256 colours of 4 bytes. With 24 bits there are no such colours, and clearing
  // byte 11 leaves 0x36, which is 54.
  std::string file("BM\0\0\0\0\0\0\0\0\x36\x04\0\0", 14);
  if (element.image.bitsPerPixel == 24) file[11] = 0;  // the rows begin where others have their colours
  file.append(bitmap, size);
  return QImage::fromData(QByteArray::fromStdString(file), "BMP");
}

}  // namespace

TEST_F(JpegImage, LiesAboutTheOriginWithAllItsColours) {
  for (const auto& [width, height] : {std::pair{640, 480}, {5, 3}, {33, 70}}) {
    for (const bool grey : {false, true}) {
      // Starts as a line with values set: layer and colour must survive, and the z of 9 must not
      // show up in the corner of the image.
      PX_ELEMENT element = Empty(PX_TYPE_LINE);
      element.layer = 7;
      element.colour = 3;
      element.line.end.z = 9;
      ASSERT_EQ(Expand(Jpeg(width, height, grey), element), 1);
      EXPECT_EQ(element.type, PX_TYPE_IMAGE);
      EXPECT_TRUE(element.layer == 7);
      EXPECT_TRUE(element.colour == 3);
      const PX_IMAGE& image = element.image;
      // The halves are whole numbers, so 5 by 3 pixels reach from -2,1 to 2,-1. The true size is
      // kept in pixelWidth and pixelHeight.
      EXPECT_THAT((std::vector<double>{image.corner.x, image.corner.y, image.oppositeCorner.x, image.oppositeCorner.y}),
                  testing::ElementsAre(-(width / 2), height / 2, width / 2, -(height / 2)));
      EXPECT_TRUE(image.oppositeCorner.z == 0);
      EXPECT_TRUE(image.pixelWidth == width);
      EXPECT_TRUE(image.pixelHeight == height);
      EXPECT_TRUE(image.bitsPerPixel == 8);

      const QImage shown = ImageOf(element);
      ASSERT_EQ(shown.size(), QSize(width, height));
      const QColor low = shown.pixelColor(width / 2, height - 1);
      const QColor wanted = grey ? QColor(88, 88, 88) : QColor(200, 40, 40);
      EXPECT_LT(std::abs(low.red() - wanted.red()) + std::abs(low.green() - wanted.green()), 40);
      // Blue has less red than the fill, and as grey it is darker too, so this holds for both
      // kinds of file.
      EXPECT_LT(shown.pixelColor(width / 2, 0).red(), low.red());
      PXioFreePicture(element.picture);
    }
  }
}

// Smaller sizes are rounded up: a width of 41 becomes 21 at half, 11 at a quarter and 6 with both,
// which is an eighth. Without a colour option the result is grey, and 88 is the brightness of the
// red fill, 0.299 * 200 + 0.587 * 40 + 0.114 * 40.
TEST_F(JpegImage, IsReadAsAsked) {
  const std::string file = Jpeg(41, 30);
  const struct {
    int options;
    int width;
    int bits;
    QColor low;
  } cases[] = {
      {PX_JPEG_ALL_COLOURS, 41, 24, {200, 40, 40}},
      {PX_JPEG_16_COLOURS | PX_JPEG_256_COLOURS, 41, 24, {200, 40, 40}},
      {PX_JPEG_16_COLOURS | PX_JPEG_NO_DITHER, 41, 8, {200, 40, 40}},
      {0, 41, 8, {88, 88, 88}},
      {PX_JPEG_ALL_COLOURS | PX_JPEG_HALF, 21, 24, {200, 40, 40}},
      {PX_JPEG_FAST | PX_JPEG_QUARTER, 11, 8, {88, 88, 88}},
      {PX_JPEG_ALL_COLOURS | PX_JPEG_HALF | PX_JPEG_QUARTER, 6, 24, {200, 40, 40}},
  };
  for (const auto& c : cases) {
    PX_ELEMENT element{};
    ASSERT_EQ(Expand(file, element, c.options), 1) << c.options;
    EXPECT_TRUE(element.image.bitsPerPixel == c.bits) << c.options;
    const QImage shown = ImageOf(element);
    ASSERT_EQ(shown.width(), c.width) << c.options;
    const QColor low = shown.pixelColor(c.width / 2, shown.height() - 1);
    EXPECT_LT(std::abs(low.red() - c.low.red()) + std::abs(low.blue() - c.low.blue()), 12) << c.options;
    PXioFreePicture(element.picture);
  }
}

TEST_F(JpegImage, IsNothingWhereTheFileIsNone) {
  const std::string good = Jpeg(40, 30);
  // Stands for an empty file, no JPEG at all, one that breaks off early and one without its first
  // marker of two bytes.
  for (const std::string& bytes : {std::string(), std::string("text"), good.substr(0, 200), good.substr(2)}) {
    // Begins as a line so that the checks show the type being cleared on failure.
    PX_ELEMENT element = Empty(PX_TYPE_LINE);
    EXPECT_EQ(Expand(bytes, element), 0) << bytes.size();
    EXPECT_EQ(element.type, 0);
    EXPECT_EQ(element.picture, nullptr);
  }
  PX_ELEMENT element = Empty(PX_TYPE_LINE);
  EXPECT_EQ(PXioExpandJpegData((folder_ + "/missing.jpg").c_str(), &element), 0);
  EXPECT_EQ(element.type, 0);
}

TEST_F(JpegImage, SurvivesAnyChange) {
  const std::string good = Jpeg(40, 30);
  std::mt19937 random(4);
  for (int round = 0; round < 1000; ++round) {
    std::string bytes = good;
    for (int change = 0; change <= round % 3; ++change) {
      bytes[random() % bytes.size()] = static_cast<char>(random() % 4 == 0 ? 0xFF : random());
    }
    PX_ELEMENT element{};
    // Only a success leaves a picture to free, and what it shows does not matter here.
    if (Expand(bytes, element) != 0) PXioFreePicture(element.picture);
  }
}
