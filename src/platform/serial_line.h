// Serial lines: plotters and other devices behind them, below /dev.
#pragma once

#include <filesystem>

#include "platform/export.h"

namespace platform {

struct SerialLine {
  int baud = 9600;
  int dataBits = 8;
  enum Parity { kNone, kEven, kOdd } parity = kNone;
  bool hasMoreStopBits = false;  // than one
  bool canPause = false;         // the device stops us by XOFF, until its XON
};

// A file that sends and receives bytes as they are. -1: it is no serial line, or cannot do this.
EXPORTED int OpenSerialLine(const std::filesystem::path& device, const SerialLine& line);

}  // namespace platform
