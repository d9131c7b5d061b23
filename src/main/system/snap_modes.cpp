#include "lib/cadapi/cadapi.h"
#include "main/system/system.h"

int SnapModes() { return GetCadSystem().setup.LMsFg; }

void SetSnapModes(int modes) {
  if ((modes & KO_SNAP_END_OR_CROSSING) != 0) {  // each has a button of its own
    modes = (modes & ~KO_SNAP_END_OR_CROSSING) | KO_SNAP_END | KO_SNAP_CROSSING;
  }
  GetCadSystem().setup.LMsFg = modes;
}

void ToggleSnapMode(int mode) {
  if (SnapModes() != mode) SetSnapModes(SnapModes() ^ mode);
}
