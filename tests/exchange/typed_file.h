// Files typed by hand, after the description of their format, so that a wrong layout shows that reader and writer
// share. "jww/README.md" tells how they are written.
#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <sstream>
#include <stdexcept>

#include "platform/text.h"

namespace typed_file {

// Puts the numbers one behind the other in the machine's byte order. Base 0 also takes
// hexadecimal, and reads a leading zero as octal: 010 is 8.
template <class T>
std::string Numbers(const std::string& values) {  // "2,0,0x8001"
  std::string bytes;
  std::istringstream list(values);
  for (std::string value; std::getline(list, value, ',');) {
    const T number = static_cast<T>(std::is_integral_v<T> ? std::stoll(value, nullptr, 0) : std::stod(value));
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
  }
  return bytes;
}

inline std::string Field(const std::string& kind, const std::string& value, int version) {
  const QString text = QString::fromStdString(value);
  if (kind == "byte") return Numbers<std::uint8_t>(value);
  if (kind == "word") return Numbers<std::uint16_t>(value);
  if (kind == "dword") return Numbers<std::uint32_t>(value == "version" ? std::to_string(version) : value);
  if (kind == "single") return Numbers<float>(value);
  if (kind == "real") return Numbers<double>(value);
  if (kind == "raw") return platform::FromQt(text);
  // The one length byte counts bytes of the converted text; from version 700 on it counts UTF-16
  // units behind a mark. "ABC" becomes 03 41 42 43, or FF FE FF 03 41 00 42 00 43 00. Either way a
  // text has to stay shorter than 255.
  if (kind == "text" && version < 700) return static_cast<char>(platform::FromQt(text).size()) + platform::FromQt(text);
  if (kind == "text") {
    return std::string("\xFF\xFE\xFF") + static_cast<char>(text.size()) +
           std::string(reinterpret_cast<const char*>(text.utf16()), 2 * static_cast<std::size_t>(text.size()));
  }
  throw std::runtime_error("unknown kind of field: " + kind);
}

}  // namespace typed_file

inline std::string TypedFile(const std::filesystem::path& path, int version = 0) {
  std::ifstream file(path);
  if (!file) throw std::runtime_error("no file " + path.string());
  std::string bytes;
  for (std::string line; std::getline(file, line);) {
    std::istringstream words(line);
    std::string fields;
    int times = 1;
    for (std::string word; words >> word && word[0] != '#';) {
      if (word.back() == '*') {
        // stoi stops at the mark, so "16*" gives 16. The count must stand before any version mark,
        // for it would overwrite the 0 that a mark sets.
        times = std::stoi(word);
      } else if (word.back() == '+') {
        if (version < std::stoi(word)) times = 0;
      } else if (word.back() == '-') {
        if (version >= std::stoi(word)) times = 0;
      } else {
        std::string value;
        words >> std::quoted(value);
        if (word == "to") {
          // Fills with zeros up to an offset within this file, or cuts back to it. This happens at
          // once, before the line's own fields are added and whatever its count or version marks
          // say.
          bytes.resize(std::stoul(value));
        } else {
          fields += typed_file::Field(word, value, version);
        }
      }
    }
    for (; times > 0; --times) bytes += fields;
  }
  return bytes;
}
