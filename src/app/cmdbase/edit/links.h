// Elements that are tied to records of other programs.
#pragma once

#include "lib/cadapi/cadapi.h"
#include "lib/shared/elements.h"
#include "lib/shared/message_boxes.h"

inline bool AnyLinked(PX_MARK* among) {
  const Mark linked(KoSERCH_TAGSTR(nullptr, nullptr));
  for (PX_NODE* const element : linked) {
    if (KoMARK_CHECK(among, element) != 0) return true;
  }
  return false;
}

inline bool MayCopy(PX_MARK* elements) {
  return !AnyLinked(elements) ||
         Confirms(KoGetMsgDB(6501), "Copy Check", platform::Buttons::YesNo, platform::Icon::Warning);
}
