#include <random>

#include "tiff_file.h"

namespace {

using Image = std::vector<std::uint8_t>;

std::size_t RowSize(int width) { return (static_cast<std::size_t>(width) + 15) / 16 * 2; }

Image Draw(int width, int rows, const std::function<bool(int, int)>& isBlack) {
  Image image(RowSize(width) * static_cast<std::size_t>(rows));
  for (int y = 0; y < rows; ++y) {
    for (int x = 0; x < width; ++x) {
      if (!isBlack(x, y)) continue;
      image[static_cast<std::size_t>(y) * RowSize(width) + static_cast<std::size_t>(x) / 8] |=
          static_cast<std::uint8_t>(0x80 >> x % 8);
    }
  }
  return image;
}

}  // namespace

TEST(Raster, KeepsEveryPixelWhenItIsCompressed) {
  std::mt19937 random(5);
  int longest = 1;
  bool black = false;
  int left = 0;
  const std::pair<const char*, std::function<bool(int, int)>> pictures[] = {
      {"white", [](int, int) { return false; }},
      {"black", [](int, int) { return true; }},
      {"first pixels", [](int x, int) { return x == 0; }},
      {"every second row", [](int, int y) { return y % 2 == 0; }},
      {"slanted", [](int x, int y) { return (x + 2 * y) % 11 < 4; }},
      {"runs", [&](int, int) {
         if (left-- > 0) return black;
         left = static_cast<int>(random() % static_cast<unsigned>(longest));
         return black = !black;
       }}};
  for (const int width : {1, 2, 7, 8, 9, 15, 16, 17, 31, 100, 2559, 2560, 2625, 9001, 66001}) {
    const auto check = [&](const char* name, const Image& image, int rows) {
      for (const std::uint16_t compression : {4, 1}) {
        Raster raster(width, rows, image);
        raster.raster.compression = compression;
        int error = 9;
        ASSERT_EQ(PXioCompRstrData(nullptr, &raster, 0, &error), 1);
        EXPECT_EQ(error, 0);
        std::size_t size = 0;
        const auto* file = static_cast<const char*>(PXioGetPictureFile(raster.picture, &size));
        Raster again(std::string(file, size));
        ASSERT_EQ(PXioExpandRstrData(nullptr, &again, 1), 1) << name << " " << width;
        EXPECT_TRUE(again.raster.pixelWidth == width);
        ASSERT_TRUE(Pixels(again) == Pixels(raster)) << name << " " << width << " " << compression;
      }
    };
    for (const auto& [name, isBlack] : pictures) {
      for (const int run : {3, 40, 6000}) {
        longest = run;
        check(name, Draw(width, 9, isBlack), 9);
        if (std::string_view(name) != "runs") break;
      }
    }
    check("last pixels", Draw(width, 9, [&](int x, int y) { return x == width - 1 - y % 3; }), 9);
  }
  const Image high = Draw(3, 66001, [](int x, int y) { return (x + y / 7) % 2 == 0; });
  Raster raster(3, 66001, high);
  raster.raster.compression = 4;
  ASSERT_EQ(PXioCompRstrData(nullptr, &raster, 0, nullptr), 1);
  std::size_t size = 0;
  const auto* file = static_cast<const char*>(PXioGetPictureFile(raster.picture, &size));
  EXPECT_EQ(Pixels(Raster(std::string(file, size))), Pixels(raster));
}

TEST(Raster, TellsWhyItIsNotCompressed) {
  int error = 0;
  PX_ELEMENT empty = Empty(PX_TYPE_RASTER);
  empty.raster.compression = 4;
  EXPECT_EQ(PXioCompRstrData(nullptr, &empty, 0, &error), 0);
  EXPECT_EQ(error, 5);
  Raster raster(8, 1, {0x80, 0});
  raster.raster.compression = 3;
  EXPECT_EQ(PXioCompRstrData(nullptr, &raster, 0, &error), 0);
  EXPECT_EQ(error, 3);
  EXPECT_EQ(PXioGetPictureFile(raster.picture, nullptr), nullptr);
}

TEST(Raster, HasItsFileAndSizeWhenADrawingTakesIt) {
  Raster raster(10, 2, {0x80, 0x40, 0, 0});
  raster.raster.resolutionX = raster.raster.resolutionY = {3000, 25};
  raster.raster.resolutionUnit = 3;
  Drawing drawing;
  ASSERT_NE(PXioAppendElement(&raster, &drawing), nullptr);
  std::size_t size = 0;
  const auto* file = static_cast<const char*>(PXioGetPictureFile(raster.picture, &size));
  Raster again(std::string(file, size));
  ASSERT_EQ(PXioExpandRstrData(nullptr, &again, 0), 1);
  EXPECT_NEAR(again.raster.width, 10 * 10 * 25 / 3000.0, 1e-12);
  EXPECT_EQ(Pixels(again), "#........#|..........");
}
