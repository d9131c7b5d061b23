#include "lib/plot/plot_server.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "../drawdb/db/drawing.h"
#include "../main/system/message_boxes.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"
#include "print_server.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// A server that hears everything, and goes after so many messages.
class Server {
 public:
  Server(const std::filesystem::path& socket, std::vector<std::string> answers, std::size_t patience = 99)
      : answers_(std::move(answers)), patience_(patience) {
    sockaddr_un address{.sun_family = AF_UNIX};
    socket.string().copy(address.sun_path, sizeof address.sun_path - 1);
    EXPECT_EQ(bind(listener_, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    EXPECT_EQ(listen(listener_, 1), 0);
    thread_ = std::thread([this] { Serve(); });
  }
  ~Server() { Heard(); }

  std::vector<std::string> Heard() {  // when the client has gone
    shutdown(listener_, SHUT_RDWR);
    if (thread_.joinable()) thread_.join();
    return heard_;
  }

 private:
  void Serve() {
    const int client = accept(listener_, nullptr, nullptr);
    char message[1000];
    while (heard_.size() < patience_) {
      const ssize_t size = recv(client, message, sizeof message, 0);
      if (size <= 0) break;
      heard_.emplace_back(message, size);
      const std::string answer = heard_.size() <= answers_.size() ? answers_[heard_.size() - 1] : "OK";
      send(client, answer.c_str(), answer.size() + 1, MSG_NOSIGNAL);
    }
    close(client);
    close(listener_);
  }

  std::vector<std::string> answers_;
  std::size_t patience_;
  int listener_ = socket(AF_UNIX, SOCK_SEQPACKET, 0);
  std::vector<std::string> heard_;
  std::thread thread_;
};

void OnceOpen(std::function<void(Dialog& window)> work) {  // the next window
  QTimer::singleShot(50, [work = std::move(work)] {
    Dialog* const window = Dialog::Front();
    window != nullptr ? work(*window) : OnceOpen(work);
  });
}

class PlotServer : public testing::Test {
 protected:
  PlotServer() {
    char name[] = "/tmp/plot-server-XXXXXX";
    folder_ = mkdtemp(name);
    setenv("XDG_RUNTIME_DIR", folder_.c_str(), 1);
    setenv("XDG_DATA_HOME", folder_.c_str(), 1);
    settings_.Text("ServerName") = "EAST";
    settings_.Text("DriverName") = "HP-GL";
  }
  ~PlotServer() override {
    unsetenv("XDG_RUNTIME_DIR");
    unsetenv("XDG_DATA_HOME");
    std::filesystem::remove_all(folder_);
  }

  void Finish(const std::string& plot) {
    std::filesystem::create_directories(plot::ServerFile().parent_path());
    std::ofstream(plot::ServerFile()) << plot;
  }

  MessageBoxes boxes_;
  std::filesystem::path folder_;
  Drawing drawing_;
  plot::Environment settings_{plot::Environment::kRaster, *drawing_.info};
};

}  // namespace

TEST_F(PlotServer, GetsPlotsInParts) {
  using namespace std::string_literals;
  const std::filesystem::path socket = folder_ / "EAST.PlotWSvr.service";
  const std::string part(256, 'x');
  Finish(part + 'y');
  settings_.Whole("PlotServerOutMode") = 1;
  {
    Server server(socket, {});
    plot::SendToServer(settings_, "図"_sj);
    EXPECT_THAT(server.Heard(),
                ElementsAre("REDEVE\0"s, testing::StartsWith("COMPUTER="), "DRV=HP-GL\0"s, "VER=1\0"s,
                            "DOCNAME="s + "図"_sj + '\0', "START\0"s, part + '\0', "y\0"s, "DATAEND\0"s));
  }
  Finish("");
  settings_.Whole("PlotServerOutMode") = 0;
  constexpr struct {
    std::size_t patience;  // messages until the server goes
    const char* said;
  } kCases[] = {{0, "ERROR:260"}, {1, "ERROR:261"}, {2, "ERROR:262"}, {3, "ERROR:263"}, {4, "ERROR:265"}, {5, nullptr}};
  for (const auto& [patience, said] : kCases) {
    std::filesystem::remove(socket);
    const Server server(socket, {}, patience);
    plot::SendToServer(settings_, "");
    EXPECT_EQ(boxes_.said.size(), said != nullptr ? 1U : 0U);
    for (const std::string& text : std::exchange(boxes_.said, {})) EXPECT_THAT(text, HasSubstr(said));
  }
  plot::SendToServer(settings_, "");
  settings_.Text("ServerName") = "../EAST";
  plot::SendToServer(settings_, "");
  EXPECT_THAT(boxes_.said, ElementsAre(HasSubstr("ERROR:290"), HasSubstr("ERROR:290")));
}

TEST_F(PlotServer, ItsDriversAreChosenFromAList) {
  settings_.Text("ServerName") = "WEST";
  Server server(folder_ / "EAST.PlotWSvr.service", {"OK", "GP-GL", "HP-GL", "DATAEND"});
  OnceOpen([&](Dialog& window) {
    EXPECT_EQ(window.Shown(200), "ｻｰﾊﾞｰが見つかりません"_sj);
    OnceOpen([](Dialog& rename) {
      rename.Work(100, "EAST");
      rename.Work(1, "");
    });
    window.Work(100, "");
    EXPECT_EQ(window.Shown(200), "HP-GL");
    window.Work(200, "GP-GL");
    window.Work(1, "");
  });
  plot::ChooseServer(settings_);
  EXPECT_EQ(settings_.Text("ServerName"), "EAST");
  EXPECT_EQ(settings_.Text("DriverName"), "GP-GL");
  EXPECT_THAT(boxes_.said, ElementsAre(HasSubstr("ERROR:292")));
}

TEST_F(PlotServer, QueuesAreTried) {
  const PrintServer printers;
  settings_.Text("NetwareName") = "gone";
  OnceOpen([](Dialog& window) {
    window.Work(6530, "");
    window.Work(6666, "plotter");
    window.Work(6530, "");
    window.Work(1, "");
  });
  plot::ChooseQueue(settings_);
  EXPECT_EQ(settings_.Text("NetwareName"), "plotter");
  EXPECT_THAT(boxes_.said, ElementsAre(HasSubstr("ERROR:240"), "ﾈｯﾄﾜｰｸ接続に成功しました"_sj));
}
