// Elements that are tied to records of other programs.
#pragma once

#include "lib/shared/elements.h"

inline bool AnyLinked(PX_MARK* among) {
  const Mark linked(KoSERCH_TAGSTR(nullptr, nullptr));
  for (PX_NODE* const element : linked) {
    if (KoMARK_CHECK(among, element) != 0) return true;
  }
  return false;
}
