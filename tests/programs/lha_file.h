// LHA archives, written as simply as the format allows.
#pragma once

#include <cstdint>
#include <string>

#include "platform/text.h"

inline std::uint16_t LhaChecksum(const std::string& bytes) {
  unsigned sum = 0;
  for (const char byte : bytes) {
    sum ^= static_cast<std::uint8_t>(byte);
    for (int bit = 0; bit < 8; ++bit) sum = (sum & 1) != 0 ? sum >> 1 ^ 0xA001 : sum >> 1;
  }
  return static_cast<std::uint16_t>(sum);
}

// Packed, but without gain: one block in which each letter has a code of 8 bits, its own value.
inline std::string PackedForLha(const std::string& bytes) {
  std::string packed;
  int used = 0;
  const auto put = [&](unsigned value, int bits) {
    for (; bits > 0; ++used) {
      if (used % 8 == 0) packed += '\0';
      packed.back() = static_cast<char>(packed.back() | (value >> --bits & 1) << (7 - used % 8));
    }
  };
  put(static_cast<unsigned>(bytes.size()), 16);
  put(0, 5), put(10, 5);  // all lengths of codes are told by 10, which means 8
  put(256, 9);            // letters, and no copies of what was before
  put(0, 4), put(0, 4);   // so no places of copies
  for (const char byte : bytes) put(static_cast<std::uint8_t>(byte), 8);
  return packed;
}

struct LhaMember {
  std::string name;  // code page 932, with backslashes
  std::string bytes;
  bool isPacked = false;
  int checksumFault = 0;
};

inline std::string LhaFile(const std::vector<LhaMember>& members) {
  std::string file;
  const auto number = [](std::uint32_t value, int size) {
    return std::string(reinterpret_cast<const char*>(&value), static_cast<std::size_t>(size));
  };
  for (const LhaMember& member : members) {
    const std::string data = member.isPacked ? PackedForLha(member.bytes) : member.bytes;
    const std::string head = (member.isPacked ? "-lh5-" : "-lh0-") +
                             number(static_cast<std::uint32_t>(data.size()), 4) +
                             number(static_cast<std::uint32_t>(member.bytes.size()), 4) + number(0x5A210000, 4) +
                             "\x20" + number(0, 1) + static_cast<char>(member.name.size()) + member.name +
                             number(LhaChecksum(member.bytes) + static_cast<std::uint32_t>(member.checksumFault), 2);
    std::uint8_t sum = 0;
    for (const char byte : head) sum = static_cast<std::uint8_t>(sum + byte);
    file += static_cast<char>(head.size());
    file += static_cast<char>(sum);
    file += head + data;
  }
  return file + '\0';
}
