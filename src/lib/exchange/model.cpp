#include "lib/exchange/model.h"

#include <functional>

namespace {

void ForEachItems(Model& model, const std::function<void(Items&)>& use) {
  for (Figure& figure : model.figures) use(figure.items);
  use(model.sheet.items);
}

}  // namespace

void LinkPlacements(Model& model) {
  std::map<std::string_view, int> places;
  for (std::size_t i = 0; i < model.figures.size(); ++i) places.try_emplace(model.figures[i].name, static_cast<int>(i));
  ForEachItems(model, [&](Items& items) {
    for (Item& item : items) {
      auto* const placement = std::get_if<feature::Placement>(&item.feature);
      if (placement == nullptr) continue;
      const auto found = places.find(placement->name);
      placement->figure = found != places.end() ? found->second : -1;
    }
  });
}

std::vector<int> InOrder(const Model& model) {
  struct Open {
    int figure;
    std::size_t item = 0;
  };
  std::vector<int> order;
  std::vector<bool> isSeen(model.figures.size());
  for (std::size_t i = 0; i < model.figures.size(); ++i) {
    std::vector<Open> open{{static_cast<int>(i)}};
    if (isSeen[i]) continue;
    isSeen[i] = true;
    while (!open.empty()) {
      const Items& items = model.figures[static_cast<std::size_t>(open.back().figure)].items;
      if (open.back().item == items.size()) {
        order.push_back(open.back().figure);
        open.pop_back();
        continue;
      }
      const auto* const placement = std::get_if<feature::Placement>(&items[open.back().item++].feature);
      if (placement == nullptr || placement->figure < 0 || isSeen[static_cast<std::size_t>(placement->figure)])
        continue;
      isSeen[static_cast<std::size_t>(placement->figure)] = true;
      open.push_back({placement->figure});
    }
  }
  return order;
}
