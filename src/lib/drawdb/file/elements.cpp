#include "lib/drawdb/file/elements.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>

#include "lib/drawdb/db/element_fields.h"
#include "lib/drawdb/file/archive.h"
#include "lib/drawdb/file/links.h"

namespace drawdb {

// What a file holds of an element, before its members.
struct ElementEntry {
  PX_ELEMENT element{};
  std::string_view text;
  std::int32_t members = 0;
  std::int32_t figureGroup = 0;  // counted from 1
  std::vector<PX_LINK> links;
};

namespace {

constexpr int kDeepest = 1000;  // groups within groups
constexpr std::int32_t kEnd = -1;

struct Form {
  std::uint16_t type;
  std::uint8_t size;  // how much of the record is kept
  bool hasMembers = false;
  bool hasFigureGroup = false;
};

constexpr Form kForms[] = {
    {PX_TYPE_LINE, 81},
    {PX_TYPE_POINT, 74},
    {PX_TYPE_CIRCLE, 89},
    {PX_TYPE_ARC, 108},
    {PX_TYPE_TEXT, 164},
    {PX_TYPE_ELLIPSE, 113},
    {PX_TYPE_ELLIPTIC_ARC, 132},
    {PX_TYPE_GROUP, 11, true},
    {PX_TYPE_GROUP2, 35, true},
    {PX_TYPE_FIGURE_GROUP, 68},
    {PX_TYPE_SYMBOL, 81, false, true},
    {PX_TYPE_VIEWPORT, 129},
    {PX_TYPE_DRAW_GROUP, 81, true, true},
};

const Form* FindForm(std::uint16_t type) {
  const auto* form = std::find_if(std::begin(kForms), std::end(kForms), [=](const Form& f) { return f.type == type; });
  return form == std::end(kForms) ? nullptr : form;
}

bool IsImage(std::uint16_t type) { return type == PX_TYPE_IMAGE || type == 51 || type == PX_TYPE_RASTER; }

// The size that an entry names. The count of members belongs to it only where the figure group follows.
std::int32_t SizeOf(const Form& form, const ElementEntry& entry) {
  std::size_t size = form.size;
  if (form.type == PX_TYPE_TEXT) size += 4 + entry.text.size();
  if (form.hasFigureGroup) size += form.hasMembers ? 8 : 4;
  return static_cast<std::int32_t>(size);
}

template <class Archive>
void Transfer(Archive& file, ElementEntry& entry) {
  std::uint16_t type = entry.element.type;
  const Form* form = FindForm(type);
  std::uint8_t preceded = 0;
  std::int32_t size = form != nullptr ? SizeOf(*form, entry) : 0;
  file.Number(preceded);
  file.Number(size);
  if (preceded != 0) file.Gap(static_cast<std::uint32_t>(size));
  file.Number(type);
  entry.element.type = type;

  form = FindForm(type);
  std::int32_t known = sizeof type;
  if (form != nullptr) {
    auto* record = reinterpret_cast<char*>(&entry.element);
    file.Range(record + sizeof type, record + form->size);
    if (type == PX_TYPE_TEXT) {
      auto length = static_cast<std::int32_t>(entry.text.size());
      file.Number(length);
      file.Block(entry.text, length);
    }
    if (form->hasMembers) file.Number(entry.members);
    if (form->hasFigureGroup) file.Number(entry.figureGroup);
    known = SizeOf(*form, entry);
  }
  if (size < known) return file.Fail();
  file.Gap(static_cast<std::size_t>(size - known));  // what another version may have added

  std::int32_t zero = 0;
  file.Number(zero);
  if (zero != 0) file.Fail();
  Transfer(file, entry.links);
}

// ---- what can be used ----

// The third coordinate only says in which order elements are drawn.
void MendOrder(PX_ELEMENT& element) {
  const ElementFields* fields = FieldsOf(element.type);
  if (fields == nullptr) return;
  for (const std::uint8_t point : fields->points) {
    if (point == 0 || std::isfinite(PointAt(element, point).z)) continue;
    std::memset(reinterpret_cast<char*>(&element) + point + offsetof(DPOINT, z), 0, sizeof(DPOINT::z));
  }
}

bool IsUsable(const PX_ELEMENT& element) { return FindForm(element.type) != nullptr && HasUsableNumbers(element); }

}  // namespace

// ---- loading ----

bool ElementLoader::LoadFigureGroups(const platform::RiffReader& chunk) {
  LoadArchive file(chunk);
  std::int32_t count = 0;
  file.Number(count);
  for (std::int32_t i = 0; i < count && !file.HasFailed(); ++i) {
    std::uint8_t end = 0;
    std::int32_t number = 0;
    std::int32_t members = 0;
    file.Number(end);
    file.Number(number);  // they are numbered as they stand
    file.Number(members);
    ElementEntry head;
    Transfer(file, head);
    if (end != 0 || head.element.type != PX_TYPE_FIGURE_GROUP) file.Fail();
    if (file.HasFailed()) break;
    figureGroups_.push_back(Add(head, nullptr));
    LoadMembers(file, figureGroups_.back(), members, 1);
  }
  std::int32_t end = 0;
  file.Number(end);
  if (end != kEnd) file.Fail();
  if (!file.HasFailed()) JoinInstances();
  return !file.HasFailed();
}

bool ElementLoader::LoadElements(const platform::RiffReader& chunk) {
  LoadArchive file(chunk);
  std::int32_t count = 0;
  for (; !file.IsAtEnd(); ++count) LoadElement(file, nullptr, 0);
  if (file.HasFailed()) return false;
  JoinInstances();
  if (count < db_.info->elementCount) dropped_ = true;
  return true;
}

void ElementLoader::LoadElement(LoadArchive& file, PX_NODE* group, int depth) {
  ElementEntry entry;
  Transfer(file, entry);
  if (IsImage(entry.element.type)) images_ = true;
  if (images_ || depth > kDeepest) file.Fail();
  if (file.HasFailed()) return;
  if (IsUsable(entry.element) && entry.element.type != PX_TYPE_FIGURE_GROUP) {
    PX_NODE* node = Add(entry, group);
    LoadMembers(file, node, entry.members, depth + 1);
  } else {
    dropped_ = true;
  }
}

void ElementLoader::LoadMembers(LoadArchive& file, PX_NODE* group, std::int32_t count, int depth) {
  if (count < 0) file.Fail();
  for (std::int32_t i = 0; i < count && !file.HasFailed(); ++i) LoadElement(file, group, depth);
}

PX_NODE* ElementLoader::Add(ElementEntry& entry, PX_NODE* group) {
  PX_ELEMENT& element = entry.element;
  MendOrder(element);
  char characters[kLongestText + 1] = "";
  if (element.type == PX_TYPE_TEXT) {
    platform::CopyText(characters, entry.text.substr(0, entry.text.find('\0')));
    element.characters = characters;
    if (element.text.alignment == 0) element.text.alignment = 10;
    if (platform::FieldText(element.text.font) == "System") element.text.font[0] = '\0';
  } else if ((element.type == PX_TYPE_CIRCLE || element.type == PX_TYPE_ARC) && element.circle.radius < 0) {
    element.circle.radius = 0;
  }
  PX_NODE* node = Append(&db_, element, group);
  for (const PX_LINK& link : entry.links) Carry(node, link);
  if (entry.figureGroup != 0) instances_.emplace_back(node, entry.figureGroup);
  return node;
}

// A symbol may stand before its figure group, so they are joined when all are there.
void ElementLoader::JoinInstances() {
  for (const auto& [node, number] : instances_) {
    const auto index = static_cast<std::size_t>(number) - 1;
    if (index < figureGroups_.size() && SetFigureGroup(node, figureGroups_[index])) continue;
    dropped_ = true;
    if (node->record.type != PX_TYPE_SYMBOL) continue;  // a group still has its members
    db_.store->Unlink(node);
    db_.store->Free(node);
  }
  instances_.clear();
}

// ---- saving ----

bool ElementSaver::IsSaved(const PX_NODE& element) {
  return !HasMembers(element.record.type) || element.members.count > 0;
}

void ElementSaver::SaveFigureGroups() {
  file_.Number(static_cast<std::int32_t>(numbers_.size()));
  for (const PX_NODE& head : db_.store->figureGroups) {
    const auto number = numbers_.find(&head);
    if (number == numbers_.end()) continue;
    file_.Number<std::uint8_t>(0);
    file_.Number<std::int32_t>(number->second);
    file_.Number(head.members.count);
    Save(head);
  }
  file_.Number(kEnd);
}

void ElementSaver::SaveElements() {
  for (const PX_NODE& element : db_.store->elements) {
    if (IsSaved(element)) Save(element);
  }
}

void ElementSaver::Save(const PX_NODE& node) {
  SaveRecord(node);
  for (const PX_NODE& member : node.members) Save(member);
}

void ElementSaver::SaveRecord(const PX_NODE& node) {
  if (FindForm(node.record.type) == nullptr) {
    images_ = true;
    return;
  }
  ElementEntry entry;
  entry.element = node.record;
  if (node.record.type == PX_TYPE_TEXT) {
    entry.element.text.gap = 0;
    entry.element.text.slot = 0;
    if (node.record.characters != nullptr) entry.text = node.record.characters;
  }
  entry.members = node.members.count;
  if (const auto number = numbers_.find(FigureGroupOf(&node)); number != numbers_.end()) {
    entry.figureGroup = number->second;
  }
  for (const PX_CARRIED* carried = node.carried; carried != nullptr; carried = carried->next) {
    entry.links.push_back(carried->link);
  }
  SaveArchive file(file_);
  Transfer(file, entry);
}

}  // namespace drawdb
