// Memory for the texts of records that are on their way into a drawing.
#include <unordered_map>

#include "lib/drawdb/db/store.h"

namespace {

constexpr std::size_t kBlockSize = 256;

std::unordered_map<const char*, std::unique_ptr<char[]>> blocks;

}  // namespace

void drawdb::FreeTextBlock(const char* text) noexcept {
  if (!blocks.empty()) blocks.erase(text);
}

char* PXioGet256Mem() {
  return drawdb::OrNothing([] {
    auto block = std::make_unique<char[]>(kBlockSize);
    char* const text = block.get();
    blocks.emplace(text, std::move(block));
    return text;
  });
}

int PXioCopyString(const PX_NODE* source, PX_ELEMENT* target) {
  if (source == nullptr || target == nullptr) return 0;
  if (source->record.type != PX_TYPE_TEXT) return 1;
  char* const text = PXioGet256Mem();
  if (text == nullptr) return 0;
  std::strcpy(text, source->record.characters);  // the drawing keeps no longer ones
  target->characters = text;
  return 1;
}
