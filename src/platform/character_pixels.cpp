#include "platform/character_pixels.h"

#include "platform/canvas.h"

namespace platform {

namespace {

constexpr std::size_t kMostFaces = 256;  // each step of a zoom brings new ones

struct HashFace {
  std::size_t operator()(const TextFace& face) const {
    std::size_t hash = std::hash<std::string>()(face.name);
    for (const double number : {face.height, face.widthRatio, face.angle}) {
      hash = hash * 31 + std::hash<double>()(number);
    }
    return hash * 4 + face.bold * 2U + face.italic;
  }
};

}  // namespace

const Coverage& CharacterPixels::Of(char16_t character, const std::function<Coverage(char16_t)>& make) {
  const auto known = shapes_.find(character);
  return known != shapes_.end() ? known->second : shapes_.emplace(character, make(character)).first->second;
}

Coverage CoverageIn(const QImage& picture, QPoint upperLeft) {
  QRect ink;
  const auto covered = [&](int x, int y) { return static_cast<std::uint8_t>(qGreen(picture.pixel(x, y))); };
  for (int y = 0; y < picture.height(); ++y) {
    for (int x = 0; x < picture.width(); ++x) {
      if (covered(x, y) != 0) ink |= QRect(x, y, 1, 1);
    }
  }
  Coverage shape{.area = ink.translated(upperLeft), .rows = {}};
  for (int y = ink.top(); y <= ink.bottom(); ++y) {
    for (int x = ink.left(); x <= ink.right(); ++x) shape.rows.push_back(covered(x, y));
  }
  return shape;
}

std::shared_ptr<CharacterPixels> PixelsOf(const TextFace& face) {
  static std::unordered_map<TextFace, std::shared_ptr<CharacterPixels>, HashFace> faces;
  if (faces.size() >= kMostFaces && !faces.contains(face)) faces.clear();
  std::shared_ptr<CharacterPixels>& pixels = faces[face];
  if (pixels == nullptr) pixels = std::make_shared<CharacterPixels>();
  return pixels;
}

}  // namespace platform
