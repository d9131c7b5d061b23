// A layer by its number, group and name: to add it, to change it, or to change a group.
#include "lib/drawdb/drawdb.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/dialogs/layers.h"
#include "main/server/server.h"
#include "main/window/window.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

constexpr int kNumber = 300;
constexpr int kName = 302;
constexpr int kGroup = 303;
// Ten bytes of code page 932 hold five full-width characters.
constexpr std::size_t kLongestGroup = 10;  // bytes
constexpr std::size_t kLongestName = 255;

}  // namespace

// layer.number counts from 0 and the window from 1, so 4 is shown as 5. Group and name are edited
// in place, while the number goes through a copy that is written back only after OK.
bool AskForLayer(const LayerPage& page, LayerWish wish, LayerInput& layer) {
  PX_BITS<kLayers> taken{};
  std::vector<std::string> groups;
  for (const LayerGroup& group : page.groups) {
    groups.push_back(group.name);
    for (const LayerEntry& one : group.layers) taken.Set(one.number);
  }
  // The list offers just the free numbers, but the field can also be typed in, so a taken number
  // has to be caught again in Accepts.
  std::vector<std::string> freeNumbers;
  for (int i = 0; i < kLayers; ++i) {
    if (!taken.Has(i)) freeNumbers.push_back(std::to_string(i + 1));
  }
  const bool adds = wish == LayerWish::Add;
  // Starts at the caller's number and goes up to the first free one: from 0, with 0 and 1 taken,
  // it stops at 2, shown as 3.
  if (adds) {
    while (layer.number < kLayers && taken.Has(layer.number)) ++layer.number;
    layer.name = layer.number < kLayers ? UsualLayerName(layer.number) : "";
  }
  // When the search above ran past the end, the field shows the last number, which is taken, and
  // OK is refused until another is entered.
  double number = std::min(layer.number + 1, kLayers);

  Dialog window(
      adds ? "レイヤ追加（指定後 [OK] ｸﾘｯｸしてください。）"_sj : "レイヤ編集"_sj,
      {Visible([=] { return wish != LayerWish::Regroup; },
               Enabled([=] { return adds; }, Combo(kNumber, "ﾚｲﾔ番号"_sj, number, freeNumbers,
                                                   {.least = 1,
                                                    .most = kLayers,
                                                    .refusal = "レイヤ番号は 1 ～ 1024 の範囲で設定してください。"_sj,
                                                    .title = "レイヤ追加"_sj}))),
       ComboText(kGroup, "ｸﾞﾙｰﾌﾟ名称"_sj, layer.group, kLongestGroup, groups),
       Visible([=] { return wish != LayerWish::Regroup; }, Text(kName, "ﾚｲﾔ名称"_sj, layer.name, kLongestName)),
       OkCancel()});
  const auto refuse = [&](int row, const char* text) {
    platform::Ask(0, text, "レイヤ追加"_sj, platform::Icon::Warning);
    window.Focus(row);
    return false;
  };
  // The handler below runs when number has already changed, so the one before it is remembered
  // here.
  int last = static_cast<int>(number);
  window.On(kNumber, [&] {  // the usual name goes along
    // Compared with the usual name of the number before: a name that the user typed differs from
    // it and stays.
    if (layer.name == UsualLayerName(last - 1)) layer.name = UsualLayerName(static_cast<int>(number) - 1);
    last = static_cast<int>(number);
  });
  // Asked after the rows' own limits have passed, so the number lies in the range that taken can
  // be asked for.
  window.Accepts([&] {
    if (adds && taken.Has(static_cast<int>(number) - 1))
      return refuse(kNumber, "指定のレイヤ番号は存在しています。"_sj);
    if (layer.name.empty() && wish != LayerWish::Regroup) {
      return refuse(kName, "レイヤ名称に空白は設定できません。"_sj);
    }
    return true;
  });
  if (window.Run() != 1) return false;
  layer.number = static_cast<int>(number) - 1;
  return true;
}

void AddLayer() {
  const std::shared_ptr<PX_DB> drawing = CadWndInfo(GetCurrentCadWnd())->database;
  UpdateTempDraw(GetCurrentCadWnd(), 1);
  LayerList list = LayersOf(*drawing);
  const auto current = std::ranges::find(list.pages, list.page, &LayerPage::id);
  LayerInput layer;
  // A cancel leaves here, before any page is written.
  if (!AskForLayer(*current, LayerWish::Add, layer)) return;
  for (const LayerPage& page : list.pages) {
    // Pages without information of their own have the drawing's layers.
    if (current->isTitled ? page.id != current->id : page.isTitled) continue;
    for (const LayerGroup& group : page.groups) {  // the one that every page begins with has no name yet
      for (const LayerEntry& one : group.layers) {
        if (!one.isUsed) PXioSetLayerName(page.id, one.number, one.name.c_str(), drawing.get());
      }
    }
    PXioSetLayerName(page.id, layer.number, layer.name.c_str(), drawing.get());
    PX_LAYER_TABLE& table = PXioGetDbInfoPtr(page.id, drawing.get())->layers;
    platform::CopyText(table.shortTexts[layer.number], layer.group);
    table.display.Set(layer.number);
    table.detect.Set(layer.number);
  }
  ShowLayersChanged();
}
