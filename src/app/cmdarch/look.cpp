#include "app/cmdarch/look.h"

#include "lib/shared/layer_name.h"

Look Resolved(Look look) {
  if (std::min({look.layer, look.colour, look.type, look.width}) >= 0) return look;
  KO_SYS_ATR now{};
  KoGET_SYS_ATR(&now);
  const auto resolve = [](int& value, int usual) { value = value < 0 ? usual : value; };
  resolve(look.layer, now.layer + 1);
  resolve(look.colour, now.colour);
  resolve(look.type, now.lineType);
  resolve(look.width, now.lineWidth);
  return look;
}

PX_ELEMENT WithLook(PX_ELEMENT element, const Look& look) {
  const Look now = Resolved(look);
  element.layer = static_cast<std::uint16_t>(std::max(now.layer, 1) - 1);
  element.colour = static_cast<std::uint16_t>(now.colour);
  if (element.type == PX_TYPE_TEXT) return element;
  element.lineType = static_cast<std::uint8_t>(now.type);
  element.lineWidth = static_cast<std::uint8_t>(now.width);
  return element;
}

SettingsFile ArchitectureSettings() { return SettingsFile::Configured("KEDS"); }

void NameArchitectureLayer(int layer, const std::string& name) { NameLayer(layer - 1, name.c_str(), "建築"_sj); }
