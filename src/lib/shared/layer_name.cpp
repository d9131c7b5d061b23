#include "lib/shared/layer_name.h"

#include "lib/cadapi/cadapi.h"
#include "lib/widgets/layer_list.h"

void NameLayer(int layer, const char* name, const char* group) {
  constexpr const char* kUnregistered = "未登録"_sj;
  char nameNow[257] = "";
  char groupNow[257] = "";
  if (layer < 0 || layer >= kLayers || KoGetLayName(layer, nameNow, groupNow) == 0) return;
  const bool isUnnamed =
      *nameNow == '\0' || nameNow == platform::Format("ﾚｲﾔ %d"_sj, layer + 1) || nameNow == UsualLayerName(layer);
  const bool isGroupless = *groupNow == '\0' || std::string_view(groupNow) == kUnregistered;
  if (!isUnnamed || !isGroupless) return;
  KoSetLayName(layer, name, group);
  PX_LAYERINFO layers;
  KoGET_DB_LAY(&layers);
  layers.display.Set(layer);
  layers.detect.Set(layer);
  KoSET_DB_LAY(&layers);
}

void ShowLayer(int layer) {
  PX_LAYERINFO layers;
  KoGET_DB_LAY(&layers);
  if (layers.display.Has(layer) && layers.detect.Has(layer)) return;
  layers.display.Set(layer);
  layers.detect.Set(layer);
  KoSET_DB_LAY(&layers);
}
