#include "platform/ui/single_instance.h"

#include <QFile>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QThread>

#include <fstream>

#include "platform/modules.h"

namespace platform {

namespace {

constexpr int kPatience = 5000;  // milliseconds: the first copy may just be starting
constexpr int kPause = 50;
constexpr qint64 kLongestText = 1 << 16;

QString SocketIn(const std::filesystem::path& folder) { return QFile::decodeName((folder / "socket").c_str()); }

}  // namespace

// Nobody else may enter the folder, so whoever speaks here is the same user.
SingleInstance::SingleInstance(std::string_view name) {
  const QString runtime = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
  folder_ = (runtime.isEmpty() ? UserFolder() : std::filesystem::path(QFile::encodeName(runtime).toStdString())) / name;
  std::error_code ignored;  // without a lock this is not the first copy
  std::filesystem::create_directories(folder_, ignored);
  const std::filesystem::path lock = folder_ / "lock";
  std::ofstream(lock, std::ios::app);
  lock_.Take(lock);
}

SingleInstance::~SingleInstance() = default;

bool SingleInstance::HandOver(std::string_view text) const {
  QLocalSocket socket;
  for (int waited = 0; waited < kPatience; waited += kPause) {
    socket.connectToServer(SocketIn(folder_), QIODevice::ReadWrite);
    if (socket.waitForConnected(kPatience)) break;
    QThread::msleep(kPause);
  }
  if (socket.write(text.data(), static_cast<qint64>(text.size())) < 0) return false;
  socket.write("\n", 1);
  return socket.waitForReadyRead(kPatience);  // the answer is that it was taken
}

void SingleInstance::Listen(std::function<void(const std::string& text)> take) {
  server_ = std::make_unique<QLocalServer>();
  server_->setSocketOptions(QLocalServer::UserAccessOption);
  QLocalServer::removeServer(SocketIn(folder_));  // left by a copy that crashed: the lock is ours
  QObject::connect(server_.get(), &QLocalServer::newConnection, server_.get(), [this, take = std::move(take)] {
    QLocalSocket* const socket = server_->nextPendingConnection();
    socket->setReadBufferSize(kLongestText);
    QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
    QObject::connect(socket, &QLocalSocket::readyRead, socket, [socket, take] {
      if (!socket->canReadLine()) return;
      const QByteArray line = socket->readLine();
      socket->write("\n", 1);
      socket->flush();
      take(line.chopped(1).toStdString());
    });
  });
  server_->listen(SocketIn(folder_));
}

}  // namespace platform
