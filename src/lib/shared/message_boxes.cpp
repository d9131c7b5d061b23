#include "lib/shared/message_boxes.h"

#include "lib/shared/plugin_frame.h"

void Say(std::string_view text, std::string_view caption, platform::Icon icon) {
  platform::Ask(OwnerWindow(), text, caption, icon);
}

void Warn(std::string_view text, std::string_view caption) { Say(text, caption, platform::Icon::Warning); }

bool Confirms(std::string_view question, std::string_view caption, platform::Buttons buttons, platform::Icon icon) {
  const platform::Answer answer = platform::Ask(OwnerWindow(), question, caption, icon, buttons);
  return answer == platform::Answer::Yes || answer == platform::Answer::Ok;
}
