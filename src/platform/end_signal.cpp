#include "platform/end_signal.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <fcntl.h>
#include <unistd.h>

#include <csignal>

namespace platform {

namespace {

int pipeEnds[2] = {-1, -1};

// A signal may come in the midst of anything, so it only leaves word.
void LeaveWord(int signal) {
  const int error = errno;
  const char number = static_cast<char>(signal);
  [[maybe_unused]] const ssize_t written = write(pipeEnds[1], &number, 1);
  errno = error;
}

}  // namespace

void BeforeEndSignal(std::function<void()> act) {
  if (pipeEnds[0] >= 0 || pipe2(pipeEnds, O_CLOEXEC | O_NONBLOCK) != 0) return;
  auto* const notifier = new QSocketNotifier(pipeEnds[0], QSocketNotifier::Read, QCoreApplication::instance());
  QObject::connect(notifier, &QSocketNotifier::activated, notifier, [notifier, act = std::move(act)] {
    notifier->setEnabled(false);
    char number = SIGTERM;
    [[maybe_unused]] const ssize_t count = read(pipeEnds[0], &number, 1);
    act();
    std::signal(number, SIG_DFL);
    std::raise(number);
  });
  for (const int signal : {SIGTERM, SIGHUP}) {
    if (std::signal(signal, LeaveWord) == SIG_IGN) std::signal(signal, SIG_IGN);  // "nohup" wants it so
  }
}

}  // namespace platform
