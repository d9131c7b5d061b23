#include "app/piping/fittings/refusals.h"

#include "lib/shared/message_boxes.h"

void SayWhyNot(Fit fit) {
  switch (fit) {
    case Fit::DONE: return;
    case Fit::NOT_NEEDED:
    case Fit::NO_MASTER: return Say("指定の位置には継手を作画できません。"_sj);
    case Fit::NO_ANGLE: return Say("対応する角度の継手が存在しません。"_sj);
    case Fit::NO_SIZE: return Say("対応する口径の継手が存在しません。"_sj);
    case Fit::NO_SHAPE: return Say("対応する形状データが存在しません。"_sj);
  }
}

void SayWhatStays(const std::set<std::string>& fittings) {
  if (fittings.empty()) return;
  std::string text = "変更後の配管に合う継手がないため、次の継手は元のままです。"_sj;
  for (const std::string& fitting : fittings) text += "\n" + fitting;
  Say(text);
}
