// The keyboard shortcuts of the program, read from "CadWindow.key".
#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

class QKeyEvent;

struct KeyEntry {
  std::uint8_t flags;  // KEY_FLAG
  int key;             // a Qt key, or the character when the entry names no virtual key
  int command;
};

enum KEY_FLAG : std::uint8_t {
  KEY_VIRTUAL = 1,
  KEY_SHIFT = 4,
  KEY_CONTROL = 8,
  KEY_ALT = 16,
  KEY_TYPED_INPUT = 64,  // acts while a number is being typed
};

class CMainAccelerator {
 public:
  int Load(const std::filesystem::path& file);  // 0 when done, 1 when it had been done before, -1 without any key
  int CommandOf(const QKeyEvent& key) const;    // 0 for a key without a command
  int TypedInputCommandOf(const QKeyEvent& key) const;

 private:
  std::vector<KeyEntry> accelerators_;  // the first match counts
  std::vector<KeyEntry> typedInput_;
};
