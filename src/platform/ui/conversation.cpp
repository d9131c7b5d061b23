#include "platform/ui/conversation.h"

#include <QDir>
#include <QLocalServer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <QTimer>

#include <chrono>
#include <fstream>

#include "platform/text.h"

namespace platform {

namespace {

constexpr int kPatience = 10'000;      // milliseconds
constexpr qint64 kLongestText = 4096;  // with the zero that ends it

}  // namespace

QString SocketOf(std::string_view service) {
  const QString name = ToQt(service);
  const QString runtime = QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation);
  return name.isEmpty() || name.contains(u'/') || runtime.isEmpty()
             ? QString()
             : QStringLiteral("%1/%2.service").arg(runtime, name);
}

Service::Service(std::string_view name, std::string topic, std::function<bool(const std::string& text)> take)
    : socket_(SocketOf(name)),
      topic_(std::move(topic)),
      take_(std::move(take)),
      server_(std::make_unique<QLocalServer>()) {
  if (socket_.isEmpty()) return;
  server_->setSocketOptions(QLocalServer::UserAccessOption);
  QObject::connect(server_.get(), &QLocalServer::newConnection, server_.get(),
                   [this] { Talk(server_->nextPendingConnection()); });
  Begin();
}

// The kernel frees the lock of a program that ends, also of one that crashed.
void Service::Begin() {
  constexpr std::chrono::seconds kPause(1);
  const std::filesystem::path lock = (socket_ + QStringLiteral(".lock")).toStdString();
  std::ofstream(lock, std::ios::app);
  if (!lock_.Take(lock)) {
    QTimer::singleShot(kPause, server_.get(), [this] { Begin(); });
    return;
  }
  QLocalServer::removeServer(socket_);  // left by a program that crashed
  server_->listen(socket_);
}

Service::~Service() = default;

// The first text names the topic.
void Service::Talk(QLocalSocket* socket) const {
  socket->setReadBufferSize(kLongestText);
  QObject::connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
  QObject::connect(socket, &QLocalSocket::readyRead, socket,
                   [this, socket, said = QByteArray(), isOpen = false]() mutable {
                     said += socket->readAll();
                     for (qsizetype end = said.indexOf('\0'); end >= 0; end = said.indexOf('\0')) {
                       const std::string text = said.first(end).toStdString();
                       said.remove(0, end + 1);
                       const bool taken = isOpen ? take_(text) : text == topic_;
                       isOpen = isOpen || taken;
                       socket->write(taken ? "1" : "0", 1);
                       socket->flush();
                     }
                     if (said.size() >= kLongestText) socket->abort();
                   });
}

Conversation::Conversation(std::string_view service, std::string_view topic)
    : socket_(std::make_unique<QLocalSocket>()) {
  const QString socket = SocketOf(service);
  if (socket.isEmpty()) return;
  socket_->connectToServer(socket);
  isOpen_ = socket_->waitForConnected(kPatience) && Say(topic);
}

Conversation::~Conversation() = default;

bool Conversation::Say(std::string_view text) {
  if (static_cast<qint64>(text.size()) >= kLongestText || text.find('\0') != std::string_view::npos) return false;
  socket_->write(text.data(), static_cast<qint64>(text.size()));
  socket_->write("", 1);
  char answer = '0';
  if (!socket_->waitForReadyRead(kPatience)) {
    socket_->abort();  // a late answer must not count for the next text
    return false;
  }
  return socket_->read(&answer, 1) == 1 && answer == '1';
}

}  // namespace platform
