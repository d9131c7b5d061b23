// "ラスターの回転": turns the scanned sheet by quarters about its middle.
#include <numbers>

#include "lib/curves/curves.h"
#include "lib/widgets/widgets.h"
#include "main/dialogs/dialogs.h"
#include "main/server/raster_sheet.h"
#include "main/server/server.h"
#include "main/system/system.h"
#include "main/view/cad_view.h"
#include "main/window/window.h"

using namespace rows;

void TurnRaster() {
  constexpr int kNoRaster = 7227;
  struct Turn {
    int id;
    const char* caption;
    int quarters;
  };
  constexpr Turn kTurns[] = {
      {1000, "右へ９０度回転"_sj, -1}, {1001, "左へ９０度回転"_sj, 1}, {1002, "１８０度回転"_sj, 2}};

  PX_DB* const db = GetCurrentCadDb();
  PX_NODE* raster = nullptr;
  ForEachRaster(db, [&](PX_NODE* first) {
    raster = first;
    return false;
  });
  if (raster == nullptr) {
    platform::Ask(0, GetMessageText(kNoRaster), "Error!");
    return;
  }
  std::vector<Row> rows{Note("ラスターの回転を行います。回転方法を選択してください"_sj)};
  for (const Turn& turn : kTurns) rows.push_back(Button(turn.id, turn.caption));
  rows.push_back(OkCancel(nullptr));
  Dialog window("ラスターの回転"_sj, rows);
  for (const Turn& turn : kTurns) window.On(turn.id, [&window, id = turn.id] { window.End(id); });
  const auto* const chosen = std::ranges::find(kTurns, window.Run(), &Turn::id);
  if (chosen == std::end(kTurns)) return;

  PX_ELEMENT element;
  PXioReadElement(raster, 0, &element, db);
  element.raster.angle = geometry::NormalizeAngle(element.raster.angle + chosen->quarters * std::numbers::pi / 2);
  element.raster.cosine = std::cos(element.raster.angle);
  element.raster.sine = std::sin(element.raster.angle);
  KO_ELEMENT_REQUEST request{.view = GetCurrentCadWnd()->Id(), .element = raster, .record = &element};
  platform::Send(GetMainFrameWnd(), {KOMSG_CHG_ELEMENT, 0, reinterpret_cast<std::intptr_t>(&request)});
}
