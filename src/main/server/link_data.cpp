#include "main/server/link_data.h"

#include "main/server/internal.h"
#include "platform/text.h"

namespace {

constexpr int kLinked = 210;  // the tag of elements with link data
constexpr char kLinkKey[] = "Z01LINK";
constexpr std::size_t kBuffer = 30;  // of callers, for a key or a value

struct Entry {
  std::string key;
  std::string value;
};

std::string UpToBlank(std::string_view field) { return std::string(field.substr(0, field.find(' '))); }

// The entries as the element's text holds them: "TOVIK", a digit for the width of the values, one for the count,
// "000", then key and value of each in fields of fixed width.
class LinkText {
 public:
  explicit LinkText(const PX_NODE* element) {
    char text[256] = "";
    if (PXioGetTag(element, kLinked) != 0) PXioGetTagString(element, text);
    if (std::string_view(text).starts_with("TOVIK") && std::strlen(text) >= kHead) text_ = text;
  }

  int Count() const { return text_.empty() ? 0 : std::clamp(text_[kCount] - '0', 0, 9); }

  Entry At(int index) const {
    const std::string_view text = text_;
    const std::size_t place = PlaceOf(index);
    if (place + kKey > text.size()) return {};
    return {UpToBlank(text.substr(place, kKey)), UpToBlank(text.substr(place + kKey, ValueWidth()))};
  }

  // The value of a link proper may be longer than its field: nothing can follow it.
  bool Add(const Entry& entry) {
    if (text_.empty()) text_ = "TOVIK20000";
    if (Count() == 9) return false;
    ++text_[kCount];
    const std::size_t width = ValueWidth();
    text_ += Field(entry.key, kKey) +
             Field(entry.value, entry.key == kLinkKey ? std::max(entry.value.size(), width) : width);
    return true;
  }

  void Change(int index, const Entry& entry) {
    const std::size_t place = PlaceOf(index);
    text_.resize(std::max(text_.size(), place), ' ');
    text_.replace(place, kKey + ValueWidth(), Field(entry.key, kKey) + Field(entry.value, ValueWidth()));
  }

  const std::string& Text() const { return text_; }

 private:
  static constexpr std::size_t kWidth = 5;
  static constexpr std::size_t kCount = 6;
  static constexpr std::size_t kHead = 10;
  static constexpr std::size_t kKey = 8;

  std::size_t ValueWidth() const { return text_[kWidth] == '1' ? 10 : 16; }
  std::size_t PlaceOf(int index) const { return kHead + static_cast<std::size_t>(index) * (kKey + ValueWidth()); }

  static std::string Field(std::string_view text, std::size_t width) {
    std::string field(text.substr(0, platform::WholeLength(text, width)));
    field.resize(width, ' ');
    return field;
  }

  std::string text_;
};

// ---- messages ----

std::optional<Entry> EntryOf(const KO_LINK_BLOCK& block) {
  if (block.element == nullptr || block.key == nullptr || block.value == nullptr) return {};
  const Entry entry{block.key, block.value};
  if (entry.key.size() >= kBuffer || (entry.value.size() >= kBuffer && entry.key != kLinkKey)) return {};
  return entry;
}

std::intptr_t Store(const KO_LINK_BLOCK& block, const LinkText& text) {
  if (PXioSetTagString(block.element, text.Text().c_str()) == 0) return 0;
  PXioSetTag(block.element, kLinked, 1);
  MarkDocumentModified(CadWndOfId(block.view));
  return 1;
}

std::intptr_t AddEntry(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_LINK_BLOCK>(lParam);
  const std::optional<Entry> entry = EntryOf(block);
  LinkText text(block.element);
  return entry && text.Add(*entry) ? Store(block, text) : 0;
}

std::intptr_t ReadEntry(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_LINK_BLOCK>(lParam);
  const LinkText text(block.element);
  if (text.Count() == 0) return 1;  // the buffers stay as they are
  if (block.index < 0 || block.index >= text.Count()) return 0;
  const Entry entry = text.At(block.index);
  platform::CopyText(block.key, kBuffer, entry.key);
  platform::CopyText(block.value, kBuffer, entry.value);
  return 1;
}

std::intptr_t ChangeEntry(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_LINK_BLOCK>(lParam);
  const std::optional<Entry> entry = EntryOf(block);
  LinkText text(block.element);
  if (!entry || block.index < 0 || block.index >= text.Count()) return 0;
  text.Change(block.index, *entry);
  return Store(block, text);
}

std::intptr_t CountEntries(std::intptr_t, std::intptr_t lParam) {
  return LinkText(BlockAt<const KO_LINK_BLOCK>(lParam).element).Count();
}

std::intptr_t DeleteEntries(std::intptr_t, std::intptr_t lParam) {
  const auto& block = BlockAt<const KO_LINK_BLOCK>(lParam);
  PXioSetTagString(block.element, nullptr);
  PXioSetTag(block.element, kLinked, 0);
  MarkDocumentModified(CadWndOfId(block.view));
  return 1;
}

constexpr Handler kHandlers[] = {
    {KOMSG_DDE_NEWADD, AddEntry},     {KOMSG_DDE_READDATA, ReadEntry},    {KOMSG_DDE_UPDATEDATA, ChangeEntry},
    {KOMSG_DDE_GETNUM, CountEntries}, {KOMSG_DDE_DELDATA, DeleteEntries},
};

// ---- searching ----

bool Matches(const LinkText& text, const char* key, const char* value) {
  if (key == nullptr && value == nullptr) return true;
  if (key != nullptr && value != nullptr && *key == '\0' && *value == '\0') return true;
  for (int i = 0; i < text.Count(); ++i) {
    const Entry entry = text.At(i);
    if ((key == nullptr || entry.key == key) && (value == nullptr || entry.value == value)) return true;
    if (entry.key == kLinkKey) return false;
  }
  return false;
}

}  // namespace

HandlerTable LinkHandlers() { return kHandlers; }

PX_MARK* FindLinkedElements(PX_DB* db, const char* key, const char* value) {
  PX_MARK* mark = nullptr;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, nullptr, db); node != nullptr;
       node = PXioReadElement(node, 1, nullptr, db)) {
    if (PXioGetTag(node, kLinked) == 0) continue;
    const LinkText text(node);
    if (text.Text().empty() || !Matches(text, key, value)) continue;
    if (mark == nullptr) mark = PXioCreateMark(db);
    PXioSetMark(node, mark);
  }
  return mark;
}

bool LinkClickAtPoint(CCadwinView* view, DPOINT point) {
  PX_DB* const db = CadWndInfo(view)->Db();
  PX_MARK* const linked = FindLinkedElements(db, kLinkKey, nullptr);
  if (linked == nullptr) return false;
  const SearchGuard before;
  const PX_SEARCH seen = SearchFor(0xCFFFF);
  PXioDbSetSerch(&seen);
  PX_MARK* const hit = PXioGetElementMarkByPointWithMark(point, PickReach(), linked, db, SpaceOf(view));
  PXioDestroyMark(linked);
  return PXioDestroyMark(hit) != 0;
}
