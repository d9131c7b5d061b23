#include "lib/parts/part_windows.h"

#include <QListWidget>
#include <QMouseEvent>
#include <QRubberBand>

#include <numeric>

#include "lib/cadapi/cadapi.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/wording.h"

namespace {

constexpr QSize kPreviewSize(240, 160);
constexpr const char* kRegistration = "シンボル登録"_sj;

rows::Row PreviewOf(int id, const PartDrawing& drawing, const PartLook& look) {
  return rows::Preview(id, kPreviewSize, [&](PX_DB& picture) { drawing.Show(picture, look); });
}

// 名称の選択: a name that is there already, at first the last one.
void ChooseName(const PartGroup& group, std::string& name) {
  std::vector<std::string> names;
  for (const MasterPart& part : group.Parts()) names.push_back(part.name);
  if (names.empty()) return;
  auto place = static_cast<int>(std::min(std::ranges::find(names, name), names.end() - 1) - names.begin());
  Dialog window("名称の選択"_sj, {rows::OnDoubleClick(1, rows::List(1000, "", place, names, 16)), rows::OkCancel()});
  if (window.Run() == 1) name = names[static_cast<std::size_t>(place)];
}

}  // namespace

std::vector<rows::Thumbnail> ThumbnailsOf(const PartGroup& group, bool reversed, const PartLook& look) {
  const auto kept = std::make_shared<const PartGroup>(group);  // pictures are drawn when they are seen
  std::vector<rows::Thumbnail> thumbnails;
  for (const MasterPart& part : kept->Parts()) {
    thumbnails.push_back({part.name, [kept, look, &part](PX_DB& picture) {
                            if (const PartDrawing drawing = kept->Open(part)) drawing.Show(picture, look);
                          }});
  }
  if (reversed) std::ranges::reverse(thumbnails);
  return thumbnails;
}

// ---- order ----

namespace {

// Takes a row before the one on which it is dropped. Beyond the list it may go to the top or the end.
class RowDrag : public QObject {
 public:
  RowDrag(QListWidget& list, std::function<void(int from, int to)> move)
      : list_(list), move_(std::move(move)), line_(QRubberBand::Line, list.viewport()) {
    list.viewport()->installEventFilter(this);
  }

 private:
  bool eventFilter(QObject* /*viewport*/, QEvent* event) override {
    const auto& mouse = static_cast<QMouseEvent&>(*event);
    switch (event->type()) {
      case QEvent::MouseButtonPress: from_ = mouse.button() == Qt::LeftButton ? RowAt(mouse.pos()) : -1; return false;
      case QEvent::MouseMove:
        if (from_ >= 0) Show(mouse.pos());
        return from_ >= 0;
      case QEvent::MouseButtonRelease:
        if (std::exchange(isMoving_, false)) {  // once the list has seen the button go up
          QMetaObject::invokeMethod(
              &list_, [this, from = from_, at = mouse.pos()] { Drop(from, at); }, Qt::QueuedConnection);
        }
        from_ = -1;
        return false;
      default: return false;
    }
  }

  int RowAt(QPoint at) const {
    const bool isInside = list_.viewport()->rect().contains(at);
    return isInside ? list_.indexAt(at).row() : -1;
  }

  void Show(QPoint at) {
    const int row = RowAt(at);
    isMoving_ |= row != from_;
    line_.setVisible(isMoving_ && row >= 0);
    if (row >= 0) line_.setGeometry(0, list_.visualItemRect(list_.item(row)).top(), list_.viewport()->width(), 2);
  }

  void Drop(int from, QPoint at) {
    line_.hide();
    const QRect room = list_.viewport()->rect();
    int to = RowAt(at);
    if (to > from) --to;
    if (to < 0 && at.y() < room.top()) {
      to = Confirms("最上へ移動します"_sj, "確認"_sj) ? 0 : from;
    } else if (to < 0 && at.x() >= room.left() && at.x() <= room.right()) {
      to = Confirms("最下へ移動します"_sj, "確認"_sj) ? list_.count() - 1 : from;
    }
    if (to >= 0 && to != from) move_(from, to);
  }

  QListWidget& list_;
  const std::function<void(int, int)> move_;
  QRubberBand line_;
  int from_ = -1;
  bool isMoving_ = false;
};

}  // namespace

std::optional<std::vector<std::size_t>> AskForOrder(const std::vector<std::string>& names, int& chosen) {
  std::vector<std::size_t> order(names.size());
  std::iota(order.begin(), order.end(), 0);
  int place = chosen;
  const auto listed = [&] {
    std::vector<std::string> texts;
    for (const std::size_t i : order) texts.push_back(names[i]);
    return texts;
  };
  const auto swap = [&](int a, int b) {
    std::swap(order[static_cast<std::size_t>(a)], order[static_cast<std::size_t>(b)]);
  };
  Dialog window(Worded("表示順番の変更（各設定後 [OK] ｸﾘｯｸしてください。）"_sj),
                {rows::List(1000, "", place, listed, 20),
                 rows::UpDown(1002, place, static_cast<int>(names.size()), swap), rows::OkCancel()});
  const auto move = [&](int from, int to) {
    const auto first = order.begin();
    to > from ? std::rotate(first + from, first + from + 1, first + to + 1)
              : std::rotate(first + to, first + from, first + from + 1);
    place = to;
    window.Refresh();
  };
  RowDrag drag(*window.window()->findChild<QListWidget*>(), move);
  if (window.Run() != 1) return std::nullopt;
  chosen = place;
  return order;
}

bool ChangeOrder(PartGroup& group, int& chosen) {
  std::vector<std::string> names;
  for (const MasterPart& part : group.Parts()) names.push_back(part.name);
  const std::optional<std::vector<std::size_t>> order = AskForOrder(names, chosen);
  if (!order || std::ranges::is_sorted(*order)) return false;
  std::vector<MasterPart> parts;
  for (const std::size_t i : *order) parts.push_back(group.Parts()[i]);
  return group.Store(parts);
}

// ---- deleting and registering ----

bool DeletePart(PartGroup& group, int chosen, const PartLook& look) {
  const MasterPart part = group.Parts().at(static_cast<std::size_t>(chosen));
  if (!part.isOwn) {
    Warn("このシンボルはシステムで提供されているシンボルです。\nこのシンボルは削除することができません。"_sj,
         "シンボル削除"_sj);
    return false;
  }
  const PartDrawing drawing = group.Open(part);
  std::vector<rows::Row> shown{
      rows::Note(part.name),
      rows::Note(
          "以下のシンボルを削除します。よろしいですか？\n             (※ 一度削除すると、元には戻せません。)"_sj),
      rows::OkCancel("削除"_sj)};
  if (drawing) shown.insert(shown.begin(), PreviewOf(1005, drawing, look));
  if (Dialog(Worded("削除の確認 [削除] ｸﾘｯｸしてください。"_sj), std::move(shown)).Run() != 1) return false;
  std::vector<MasterPart> parts = group.Parts();
  parts.erase(parts.begin() + chosen);
  return group.Store(parts);
}

const MasterPart* RegisterPart(PartGroup& group, const PartDrawing& drawing, const PartLook& look) {
  constexpr std::size_t kLongestName = 36;
  std::string name;
  Dialog window("新規登録"_sj, {PreviewOf(1005, drawing, look),
                                rows::Beside({rows::Text(1004, "登録名称"_sj, name, kLongestName),
                                              rows::Button(1003, "一覧より参照"_sj, [&] { ChooseName(group, name); })}),
                                rows::OkCancel()});
  window.Accepts([&] {
    if (PartGroup::IsName(name)) return true;
    Warn(platform::Trimmed(name).empty() ? "シンボルに名前をつけてください"_sj : "名前に「,」と「\"」は使えません。"_sj,
         kRegistration);
    return false;
  });
  if (window.Run() != 1) return nullptr;
  const MasterPart* const taken = group.FindName(name);
  if (taken == nullptr) return group.Add(drawing, name);
  const std::string code = taken->code;
  const bool isRedrawn = Confirms(
      "同じ名前のシンボルが存在します。\n上書きしてよろしいですか？\n注；上書きしたシンボルは元に戻せません。"_sj,
      "上書の確認"_sj);
  return isRedrawn && group.Redraw(*taken, drawing) ? group.Find(code) : nullptr;
}
