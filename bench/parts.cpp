// The list of symbols that stands beside the program: how many a group has must not matter, only how many are seen.
#include <QCoreApplication>

#include "bench.h"
#include "lib/parts/part_windows.h"
#include "platform/files.h"

namespace {

constexpr int kInView = 12;

platform::DataFolder FolderWith(int symbols) {
  platform::DataFolder folder("bench_" + std::to_string(symbols));
  if (!folder.Get("list.ini", "DEFAULT", "MSTFILE").empty()) return folder;
  const std::string figure = "CIRC,-1,-1,-1,0,0,0,125\nLINE,-1,-1,-1,0,-125,0,125,0\n";
  std::string master;
  for (int i = 0; i < symbols; ++i) master += platform::Format("4001%08d,PAT,1.pat,symbol %d\n", i, i);
  const auto write = [&](const char* name, const std::string& text) {
    platform::FileWriter file(folder.Own(name));
    file.Write(text.data(), text.size());
    file.Commit();
  };
  write("1.pat", figure);
  write("list.mst", master);
  write("list.ini", "[DEFAULT]\nMSTFILE=list.mst\n");
  return folder;
}

void OpenList(int symbols) {
  int drawn = 0;
  const PartGroup group(FolderWith(symbols), "list.ini", "");
  std::vector<rows::Thumbnail> thumbnails = ThumbnailsOf(group);
  for (rows::Thumbnail& thumbnail : thumbnails) {
    thumbnail.fill = [&drawn, fill = std::move(thumbnail.fill)](PX_DB& picture) {
      ++drawn;
      fill(picture);
    };
  }
  int chosen = 0;
  Dialog window("", {rows::Gallery(1, chosen, std::move(thumbnails)), rows::OkCancel()});
  window.Open();
  while (drawn < kInView) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

const bench::Row kRow{"open a list of 2,000 symbols", 3, [] { OpenList(2000); }, [] { OpenList(200); }};

}  // namespace
