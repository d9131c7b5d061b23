#pragma once

#include <QByteArray>

#include <optional>
#include <string>

// What an embedded object looks like, for programs that cannot draw it.
struct EmbeddedPicture {
  enum Format : std::uint32_t { kMetafile = 3, kBitmap = 8 };
  std::uint32_t format = 0;
  QByteArray data;
};

std::optional<EmbeddedPicture> FindEmbeddedPicture(const std::string& path);  // of the first object that has one
