#include "lib/shared/area_filling.h"

Region AreaFilling::AllAreas() const {
  std::vector<PX_ELEMENT> border;
  for (const Outline& area : Areas()) border.insert(border.end(), area.begin(), area.end());
  return Region(border);
}

void AreaFilling::FinishAreas() {
  const bool isPolygon = Way() == RegionWay::kPoints && Given() > 2;
  if (isPolygon) ClosePolygon();
  if (Areas().empty() || (isPolygon && IsOutlineBegun())) return;  // other areas don't wait for it
  DropOutline();
  Show();
  places_ = true;
}

void AreaFilling::OnPointEvent(DPOINT point) {
  if (!places_) return RegionInput::OnPointEvent(point);
  LongWork work("処理中です。しばらくお待ち下さい。"_sj);
  if (Fill(AllAreas(), point, work)) DropAreas();
}
