#include "lib/shared/wording.h"

#include "platform/text.h"

namespace {

constinit std::span<const Phrase> ownPhrases;

}  // namespace

Wording::Wording(std::span<const Phrase> phrases) { ownPhrases = phrases; }

const char* Worded(const char* text) {
  if (ownPhrases.empty()) return text;
  static std::string worded;
  worded.clear();
  for (std::string_view rest = text; !rest.empty();) {
    const auto begins = [&](const Phrase& phrase) { return rest.starts_with(phrase.text); };
    const auto phrase = std::ranges::find_if(ownPhrases, begins);
    const bool isOwn = phrase != ownPhrases.end();
    const std::size_t length = isOwn ? std::strlen(phrase->text) : platform::CharacterLength(rest);
    worded += isOwn ? std::string_view(phrase->own) : rest.substr(0, length);
    rest.remove_prefix(length);
  }
  return worded.c_str();
}
