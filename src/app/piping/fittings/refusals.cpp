#include "app/piping/fittings/refusals.h"

#include "lib/shared/plugin_frame.h"
#include "platform/ui/message_box.h"

void SayWhyNot(Fit fit) {
  const auto say = [](const char* text) { platform::Ask(OwnerWindow(), text, ""); };
  switch (fit) {
    case Fit::DONE: return;
    case Fit::NOT_NEEDED:
    case Fit::NO_MASTER: return say("指定の位置には継手を作画できません。"_sj);
    case Fit::NO_ANGLE: return say("対応する角度の継手が存在しません。"_sj);
    case Fit::NO_SIZE: return say("対応する口径の継手が存在しません。"_sj);
    case Fit::NO_SHAPE: return say("対応する形状データが存在しません。"_sj);
  }
}
