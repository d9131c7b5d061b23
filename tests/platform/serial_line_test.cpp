#include "platform/serial_line.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

using platform::OpenSerialLine;

TEST(SerialLine, SendsBytesAsTheyAreOrIsRefused) {
  const int device = posix_openpt(O_RDWR | O_NOCTTY);
  ASSERT_TRUE(device >= 0 && grantpt(device) == 0 && unlockpt(device) == 0);
  const char* const name = ptsname(device);

  const int line = OpenSerialLine(name, {.baud = 19200, .hasMoreStopBits = true, .canPause = true});
  ASSERT_GE(line, 0);
  termios state{};
  tcgetattr(line, &state);
  EXPECT_EQ(cfgetospeed(&state), static_cast<speed_t>(B19200));
  EXPECT_TRUE(state.c_cflag & CSTOPB);
  EXPECT_TRUE(state.c_iflag & IXON);
  constexpr char kSent[] = "PU;\n\x04";
  EXPECT_EQ(write(line, kSent, sizeof kSent), static_cast<ssize_t>(sizeof kSent));
  char got[2 * sizeof kSent] = "";
  EXPECT_EQ(read(device, got, sizeof got), static_cast<ssize_t>(sizeof kSent));
  EXPECT_STREQ(got, kSent);
  close(line);

  EXPECT_EQ(OpenSerialLine(name, {.baud = 12345}), -1);
  EXPECT_EQ(OpenSerialLine(name, {.dataBits = 7}), -1) << "which this device cannot";
  EXPECT_EQ(OpenSerialLine("/dev/null", {}), -1);
  EXPECT_EQ(OpenSerialLine("/dev/no such line", {}), -1);
  close(device);
}
