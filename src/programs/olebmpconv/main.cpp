// Turns the first object that is embedded in a compound document into pixels: "olebmpconv /X640 /Y480 PATH" writes
// PATH.bmp, as pixels lie in memory (without a file header), and removes PATH. No program that could draw the object
// itself is at hand: what counts is the picture that the object carries for that case.
#include <QGuiApplication>
#include <QImage>
#include <QPainter>

#include <charconv>
#include <cstring>
#include <optional>

#include "bitmap.h"
#include "compound_file.h"
#include "metafile.h"
#include "platform/files.h"

namespace {

constexpr int kMostPixels = 32767;  // along a side

QImage ReadPicture(const EmbeddedPicture& picture, QSize size) {
  switch (picture.format) {
    case EmbeddedPicture::kBitmap: return ReadBitmap(picture.data);
    case EmbeddedPicture::kMetafile: return PlayMetafile(picture.data, size);
    default: return {};
  }
}

std::string PackedBitmap(const QImage& pixels) {
  const std::int32_t head[] = {
      40, pixels.width(), pixels.height(), 1 | 24 << 16, 0, static_cast<std::int32_t>(pixels.sizeInBytes()), 0, 0, 0,
      0};
  std::string bitmap(reinterpret_cast<const char*>(head), sizeof head);
  for (int row = pixels.height(); --row >= 0;) {
    bitmap.append(reinterpret_cast<const char*>(pixels.constScanLine(row)),
                  static_cast<std::size_t>(pixels.bytesPerLine()));
  }
  return bitmap;
}

std::optional<int> Switch(std::string_view argument, std::string_view name) {
  int pixels = 0;
  if (!argument.starts_with(name)) return {};
  const char* const end = argument.data() + argument.size();
  const auto [rest, error] = std::from_chars(argument.data() + name.size(), end, pixels);
  if (error != std::errc() || rest != end || pixels < 1 || pixels > kMostPixels) return {};
  return pixels;
}

int Fail(const char* why) {
  std::fprintf(stderr, "olebmpconv: %s\n", why);
  return 1;
}

}  // namespace

int main(int count, char** arguments) {
  const std::optional<int> width = count > 3 ? Switch(arguments[1], "/X") : std::nullopt;
  const std::optional<int> height = count > 3 ? Switch(arguments[2], "/Y") : std::nullopt;
  if (!width || !height) return Fail("usage: olebmpconv /Xwidth /Yheight path");
  std::string path = arguments[3];
  for (int i = 4; i < count; ++i) path = path + ' ' + arguments[i];  // it may have blanks

  qputenv("QT_QPA_PLATFORM", "offscreen");  // it needs fonts, but no display
  const QGuiApplication application(count, arguments);

  const std::optional<EmbeddedPicture> picture = FindEmbeddedPicture(path);
  if (!picture) return Fail("no compound document with an embedded object that has a picture");
  const QImage drawn = ReadPicture(*picture, {*width, *height});
  if (drawn.isNull()) return Fail("the object's picture is of a kind that cannot be drawn");

  QImage pixels(*width, *height, QImage::Format_BGR888);
  pixels.fill(Qt::white);
  QPainter painter(&pixels);
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.drawImage(pixels.rect(), drawn);
  painter.end();

  const std::string bitmap = PackedBitmap(pixels);
  platform::FileWriter file(path + ".bmp");
  if (!file.Write(bitmap.data(), bitmap.size()) || !file.Commit()) return Fail(std::strerror(file.Error()));
  std::filesystem::remove(path);
  return 0;
}
