// Elements that are tied to records of other programs.
#pragma once

#include "lib/shared/elements.h"
#include "lib/shared/plugin_frame.h"
#include "platform/ui/message_box.h"

inline bool AnyLinked(PX_MARK* among) {
  const Mark linked(KoSERCH_TAGSTR(nullptr, nullptr));
  for (PX_NODE* const element : linked) {
    if (KoMARK_CHECK(among, element) != 0) return true;
  }
  return false;
}

inline bool MayCopy(PX_MARK* elements) {
  return !AnyLinked(elements) || platform::Ask(OwnerWindow(), KoGetMsgDB(6501), "Copy Check", platform::Icon::Warning,
                                               platform::Buttons::YesNo) == platform::Answer::Yes;
}
