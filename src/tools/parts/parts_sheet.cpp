// A contact sheet of parts with their names, as lists show them: parts-sheet FOLDER SETTINGS PICTURE [GROUP…]
// FOLDER is one of the program's data, as DENKID; without a group the sheet shows all.
#include <QGuiApplication>
#include <QPainter>

#include <cstdio>

#include "lib/parts/part_group.h"
#include "lib/widgets/samples.h"

namespace {

constexpr int kColumns = 12;
constexpr QSize kCell(130, 104);
constexpr int kNameHeight = 16;

struct Entry {
  std::string name;
  std::optional<PartDrawing> drawing;  // nothing: the name of a group
};

}  // namespace

int main(int count, char** arguments) {
  const QGuiApplication application(count, arguments);
  if (count < 4) {
    std::fprintf(stderr, "parts-sheet FOLDER SETTINGS PICTURE [GROUP ...]\n");
    return 2;
  }
  const platform::DataFolder folder(arguments[1]);
  std::vector<std::string> names;
  for (int i = 4; i < count; ++i) names.push_back(platform::FromUtf8(arguments[i]));
  if (names.empty()) names = PartGroup::Names(folder, arguments[2]);

  std::vector<Entry> entries;
  int unreadable = 0;
  for (const std::string& name : names) {
    const PartGroup group(folder, arguments[2], name);
    entries.push_back({name, std::nullopt});
    for (const MasterPart& part : group.Parts()) {
      entries.push_back({part.name, group.Open(part)});
      if (*entries.back().drawing) continue;
      std::fprintf(stderr, "%s can't be read\n", part.code.c_str());
      ++unreadable;
    }
  }

  const int rows = (static_cast<int>(entries.size()) + kColumns - 1) / kColumns;
  QImage sheet(kColumns * kCell.width(), rows * kCell.height(), QImage::Format_RGB32);
  sheet.fill(Qt::white);
  QPainter painter(&sheet);
  for (int i = 0; i < static_cast<int>(entries.size()); ++i) {
    const Entry& entry = entries[static_cast<std::size_t>(i)];
    const QRect cell(QPoint(i % kColumns * kCell.width(), i / kColumns * kCell.height()), kCell);
    const QRect picture = cell.adjusted(2, 2, -2, -kNameHeight - 2);
    if (entry.drawing && *entry.drawing) {
      painter.drawImage(picture,
                        DrawPicture([&](PX_DB& drawing) { entry.drawing->Show(drawing, {}); }, picture.size()));
    }
    painter.drawText(entry.drawing ? cell.adjusted(0, kCell.height() - kNameHeight, 0, 0) : cell, Qt::AlignCenter,
                     platform::ToQt(entry.name));
  }
  painter.end();
  return unreadable == 0 && entries.size() > names.size() && sheet.save(QString::fromLocal8Bit(arguments[3])) ? 0 : 1;
}
