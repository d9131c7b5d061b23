// The commands of this plug-in.
#include "app/cmdbase/draw/draw_commands.h"
#include "lib/shared/plugin_frame.h"

// The span stays valid after the return because the table behind it is static.
std::span<const CCadAppObj> PluginCommands() {
  static constexpr CCadAppObj kCommands[] = {
      {"線分"_sj, MakeLineCommand},
      {"円"_sj, MakeCircleCommand},
  };
  return kCommands;
}
