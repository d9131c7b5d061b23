// The layers of the page in front, beside the program: a click makes one the layer for new elements.
#include "lib/drawdb/drawdb.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/panels/panels.h"
#include "main/server/server.h"
#include "main/window/window_table.h"

using namespace rows;

namespace {

// layers and lines run side by side, and chosen is a place in both, or -1 when the current layer
// is not among them.
struct Shown {
  std::string page;
  std::vector<int> layers;
  std::vector<std::string> lines;
  int chosen = -1;
};

Shown LayersInFront() {
  if (GetCurrentCadDb() == nullptr) return {};
  const LayerList list = LayersOf(*GetCurrentCadDb());
  const LayerPage& page = *std::ranges::find(list.pages, list.page, &LayerPage::id);
  std::map<int, std::string> names;  // in the order of their numbers, whatever their groups
  for (const LayerGroup& group : page.groups) {
    for (const LayerEntry& layer : group.layers) names[layer.number] = layer.name;
  }
  Shown shown{.page = "ﾍﾟｰｼﾞ:"_sj + (page.title.empty() ? std::to_string(page.id) : page.title)};
  for (const auto& [number, name] : names) {
    // The size before the push is the place of this layer: with layers 0, 4 and 7 and 4 as the
    // current one, chosen becomes 1, and its line begins with 5.
    if (number == list.layer) shown.chosen = static_cast<int>(shown.layers.size());
    shown.layers.push_back(number);
    shown.lines.push_back(platform::Format("%-4d %s", number + 1, name.c_str()));
  }
  return shown;
}

// The list row refers to chosen in here, and the window stays open after ShowCurrentLayers has
// returned, so this must live as long and is assigned to, not replaced.
Shown shown;

std::unique_ptr<Dialog>& TheWindow() {
  static auto* const window = new std::unique_ptr<Dialog>;  // must not outlive the desktop's connection
  return *window;
}

void TakeLayer() {
  PDBINFO& info = *CadWndInfo(GetCurrentCadWnd());
  SetCurrentLayer(info, info.Db()->pages.current, shown.layers[static_cast<std::size_t>(shown.chosen)]);
  PostEvent(PEV_INFO);
  RefreshToolPanel();
}

}  // namespace

void ShowCurrentLayers() {
  shown = LayersInFront();
  // Functions, not texts: Refresh then asks for the new page and lines.
  const auto page = [] { return shown.page; };
  const auto lines = [] { return shown.lines; };
  TheWindow() = std::make_unique<Dialog>(
      "表示レイヤ設定"_sj,
      std::vector<Row>{Note(page), List(1136, "", shown.chosen, lines, 20), Button(2, "閉じる"_sj)});
  TheWindow()->On(1136, TakeLayer);
  TheWindow()->Open();
}

void SyncCurrentLayers() {
  // A closed window needs no update, as ShowCurrentLayers reads the layers anew.
  if (TheWindow() == nullptr || !TheWindow()->window()->isVisible()) return;
  shown = LayersInFront();
  TheWindow()->Refresh();
}
