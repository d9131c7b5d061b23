#include "platform/serial_line.h"

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

namespace platform {

namespace {

// The system takes what the device can do and says nothing of the rest, so what it took is read again.
bool SetUp(int file, const SerialLine& line) {
  constexpr tcflag_t kCharacter = CSIZE | PARENB | PARODD | CSTOPB;
  constexpr tcflag_t kSizes[] = {CS5, CS6, CS7, CS8};
  termios state{};
  if (line.dataBits < 5 || line.dataBits > 8 || tcgetattr(file, &state) != 0) return false;
  cfmakeraw(&state);
  state.c_cflag = (state.c_cflag & ~kCharacter) | CLOCAL | CREAD | kSizes[line.dataBits - 5];
  if (line.parity != SerialLine::kNone) state.c_cflag |= PARENB;
  if (line.parity == SerialLine::kOdd) state.c_cflag |= PARODD;
  if (line.hasMoreStopBits) state.c_cflag |= CSTOPB;
  if (line.canPause) state.c_iflag |= IXON;
  termios taken{};
  return cfsetspeed(&state, static_cast<speed_t>(line.baud)) == 0 && tcsetattr(file, TCSANOW, &state) == 0 &&
         tcgetattr(file, &taken) == 0 && ((taken.c_cflag ^ state.c_cflag) & kCharacter) == 0 &&
         cfgetospeed(&taken) == cfgetospeed(&state);
}

}  // namespace

int OpenSerialLine(const std::filesystem::path& device, const SerialLine& line) {
  // Without O_NONBLOCK it would wait for a device that is switched off.
  const int file = open(device.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
  if (file >= 0 && SetUp(file, line) && fcntl(file, F_SETFL, O_RDWR) == 0) return file;
  if (file >= 0) close(file);
  return -1;
}

}  // namespace platform
