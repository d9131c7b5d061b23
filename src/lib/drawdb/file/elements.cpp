#include "lib/drawdb/file/elements.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>
#include <string_view>

#include "lib/drawdb/db/element_geometry.h"
#include "lib/drawdb/file/old_entry.h"
#include "lib/records/element_fields.h"
#include "platform/text.h"

namespace drawdb {

namespace {

constexpr int kDeepest = 1000;  // groups within groups
constexpr std::int32_t kEnd = -1;
constexpr std::uint16_t kOldEnd = 0xFFFF;
constexpr std::uint16_t kFlatVersion = 100;     // of files without third coordinates
constexpr std::size_t kMostWaiting = 1U << 16;  // bytes, before they go into the file

// ---- what can be used ----

// The third coordinate only says in which order elements are drawn.
void MendOrder(PX_ELEMENT& element, bool clears) {
  const ElementFields* fields = FieldsOf(element.type);
  if (fields == nullptr) return;
  ChangeFields<DPOINT>(element, fields->points, [&](DPOINT p) {
    if (clears || !std::isfinite(p.z)) p.z = 0;
    return p;
  });
}

// Older programs wrote numbers beyond the tables of styles.
void MendStyle(PX_ELEMENT& element) {
  if (element.layer >= kLayers) element.layer = kLayers - 1;
  if (element.type > PX_TYPE_ELLIPTIC_ARC) return;
  if (element.colour >= kColours) element.colour = 4;
  if (element.type == PX_TYPE_TEXT) return;
  if (element.lineType >= kLineTypes) element.lineType = 0;
  if (element.lineWidth >= kLineWidths) element.lineWidth = 0;
}

// Where the record of a picture describes it as it lay in memory. In a drawing most of that is empty.
void DescribePicture(PX_ELEMENT& element, std::size_t size, bool packed, bool inFile) {
  if (element.type == PX_TYPE_IMAGE) {
    std::memset(element.image.gap3, 0, sizeof element.image.gap3);
    element.image.fileSize = static_cast<std::int32_t>(size);
    element.image.packed = packed && inFile ? 1 : 0;
  } else if (element.type == PX_TYPE_RASTER) {
    const std::int32_t addresses[] = {0, inFile ? static_cast<std::int32_t>(size) : 0, 0, 0};
    std::memcpy(element.raster.addresses, addresses, sizeof addresses);
  }
}

}  // namespace

bool IsHeld(Generation generation, std::uint16_t type) {
  switch (type) {
    case PX_TYPE_IMAGE: return generation <= Generation::kVtu;
    case PX_TYPE_RASTER:
    case PX_TYPE_VIEWPORT:
    case PX_TYPE_DRAW_GROUP: return generation == Generation::kVtx;
    default: return RecordSize(type) > 0;
  }
}

// ---- loading ----

bool ElementLoader::LoadFigureGroups(const platform::RiffReader& chunk) {
  LoadArchive file(chunk);
  std::int32_t count = INT_MAX;
  if (generation_ == Generation::kVtx) file.Number(count);
  for (; count > 0 && BeginsFigureGroup(file); --count) {
    std::int32_t members = 0;
    file.Number(members);
    ElementEntry head;
    if (!BeginsEntry(file)) file.Fail();
    Transfer(file, head, generation_);
    if (head.element.type != PX_TYPE_FIGURE_GROUP) file.Fail();
    if (file.HasFailed()) break;
    figureGroups_.push_back(Add(head, nullptr));
    LoadMembers(file, figureGroups_.back(), members, 1);
  }
  if (generation_ == Generation::kVtx) {
    std::int32_t end = 0;
    file.Number(end);
    if (end != kEnd) file.Fail();
  }
  if (!file.HasFailed()) JoinInstances();
  return !file.HasFailed();
}

// They are numbered as they stand, whatever number they have in the file.
bool ElementLoader::BeginsFigureGroup(LoadArchive& file) const {
  std::uint8_t lead = 0;
  std::uint16_t shortNumber = 0;
  std::int32_t number = 0;
  switch (generation_) {
    case Generation::kVtx:
      file.Number(lead);
      file.Number(number);
      if (lead != 0) file.Fail();
      break;
    case Generation::kVtu: file.Number(number); break;
    default: file.Number(shortNumber);
  }
  return !file.HasFailed() && number != kEnd && shortNumber != kOldEnd;
}

// The older generations say by a word before each element whether there is one.
bool ElementLoader::BeginsEntry(LoadArchive& file) const {
  if (file.IsAtEnd()) return false;
  std::uint16_t end = 0;
  if (generation_ != Generation::kVtx) file.Number(end);
  return end == 0;
}

bool ElementLoader::LoadElements(const platform::RiffReader& chunk, const LayerScales* scales) {
  scales_ = scales;
  LoadArchive file(chunk);
  std::int32_t count = 0;
  for (; BeginsEntry(file); ++count) LoadElement(file, nullptr, 0);
  if (file.HasFailed()) return false;
  JoinInstances();
  if (generation_ == Generation::kVtx && count < db_.info->elementCount) dropped_ = true;
  return true;
}

void ElementLoader::LoadElement(LoadArchive& file, PX_NODE* group, int depth) {
  ElementEntry entry;
  Transfer(file, entry, generation_);
  if (depth > kDeepest) file.Fail();
  if (file.HasFailed()) return;
  const std::uint16_t type = entry.element.type;
  const bool known = IsHeld(Generation::kVtx, type) && type != PX_TYPE_FIGURE_GROUP;
  if (known && HasUsableNumbers(entry.element)) {
    Rescale(entry.element);
    PX_NODE* node = Add(entry, group);
    LoadMembers(file, node, entry.members, depth + 1);
  } else if (known || generation_ == Generation::kVtx) {  // the older ones hold placeholders
    dropped_ = true;
  }
}

void ElementLoader::Rescale(PX_ELEMENT& element) const {
  if (scales_ == nullptr) return;
  const double scale = (*scales_)[element.layer / 16 % scales_->size()] / scales_->front();
  if (std::isfinite(scale) && scale > 0 && scale != 1) geometry::Place(element, {.scaleX = scale, .scaleY = scale});
}

void ElementLoader::LoadMembers(LoadArchive& file, PX_NODE* group, std::int32_t count, int depth) {
  if (count < 0) file.Fail();
  for (std::int32_t i = 0; i < count && !file.HasFailed(); ++i) {
    if (!BeginsEntry(file)) return file.Fail();
    LoadElement(file, group, depth);
  }
}

PX_NODE* ElementLoader::Add(ElementEntry& entry, PX_NODE* group) {
  PX_ELEMENT& element = entry.element;
  const bool flat = generation_ == Generation::kVtu && db_.info->version <= kFlatVersion;
  MendOrder(element, flat);
  if (generation_ != Generation::kVtx) MendStyle(element);
  char characters[kLongestText + 1];
  if (element.type == PX_TYPE_TEXT) {
    platform::CopyText(characters, entry.text.substr(0, entry.text.find('\0')));
    element.characters = characters;
    if (element.text.alignment == 0) element.text.alignment = 10;
    if (platform::FieldText(element.text.font) == "System") element.text.font[0] = '\0';
  }
  PictureHolder picture;
  if (!entry.picture.empty()) {
    picture = MakePicture(entry.picture, element.type == PX_TYPE_IMAGE && element.image.packed == 1);
    element.picture = picture.get();
  }
  DescribePicture(element, entry.picture.size(), false, false);
  PX_NODE* node = Append(&db_, element, group);
  for (const PX_LINK& link : entry.links) Carry(node, link);
  if (entry.figureGroup != 0) instances_.emplace_back(node, entry.figureGroup);
  return node;
}

bool ElementLoader::LoadRaster(const platform::RiffReader& chunk) {
  LoadArchive file(chunk);
  ElementEntry entry;
  TransferVtuRaster(file, entry);
  if (file.HasFailed()) return false;
  if (entry.element.type == 0) return true;
  if (HasUsableNumbers(entry.element)) {
    Add(entry, nullptr);
  } else {
    dropped_ = true;
  }
  return true;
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

ElementSaver::ElementSaver(platform::RiffWriter& chunk, const PX_DB& db, Generation generation)
    : file_(chunk), db_(db), generation_(generation) {
  if (generation == Generation::kVtx) {
    numbers_ = NumberUsedFigureGroups(&db);
  } else {
    for (const PX_NODE& head : db.store->figureGroups) numbers_.emplace(&head, static_cast<int>(numbers_.size()) + 1);
  }
}

bool ElementSaver::IsSaved(const PX_NODE& element) const {
  return IsHeld(generation_, element.record.type) && (!HasMembers(element.record.type) || CountMembers(element) > 0);
}

std::int32_t ElementSaver::CountMembers(const PX_NODE& group) const {
  std::int32_t count = 0;
  for (const PX_NODE& member : group.members) count += IsHeld(generation_, member.record.type) ? 1 : 0;
  return count;
}

std::int32_t ElementSaver::CountElements() const {
  std::int32_t count = 0;
  for (const PX_NODE& element : db_.store->elements) count += IsSaved(element) ? 1 : 0;
  return count;
}

void ElementSaver::SaveFigureGroups() {
  if (generation_ == Generation::kVtx) file_.Number(static_cast<std::int32_t>(numbers_.size()));
  for (const PX_NODE& head : db_.store->figureGroups) {
    const auto number = numbers_.find(&head);
    if (number == numbers_.end()) continue;
    BeginFigureGroup(number->second);
    file_.Number(CountMembers(head));
    Save(head);
    file_.Flush(kMostWaiting);
  }
  if (generation_ <= Generation::kVtu) {
    file_.Number(kEnd);
  } else {
    file_.Number(kOldEnd);
  }
  file_.Flush();
}

void ElementSaver::BeginFigureGroup(std::int32_t number) {
  if (generation_ == Generation::kVtx) file_.Number(std::uint8_t{0});
  if (generation_ <= Generation::kVtu) {
    file_.Number(number);
  } else {
    file_.Number(static_cast<std::uint16_t>(number));
  }
}

void ElementSaver::SaveElements() {
  for (const PX_NODE& element : db_.store->elements) {
    if (IsSaved(element)) {
      Save(element);
    } else if (generation_ == Generation::kVtu && element.record.type == PX_TYPE_RASTER && raster_ == nullptr) {
      raster_ = &element;
    } else if (!IsHeld(generation_, element.record.type)) {
      leftOut_ = true;
    }
    file_.Flush(kMostWaiting);
  }
  if (generation_ != Generation::kVtx) file_.Number(kOldEnd);
  file_.Flush();
}

void ElementSaver::SaveRaster() {
  SaveEntry(*raster_, [](auto& file, ElementEntry& entry) { TransferVtuRaster(file, entry); });
  file_.Flush();
}

void ElementSaver::Save(const PX_NODE& node) {
  if (generation_ != Generation::kVtx) file_.Number(std::uint16_t{0});
  SaveEntry(node, [this](auto& file, ElementEntry& entry) { Transfer(file, entry, generation_); });
  for (const PX_NODE& member : node.members) {
    if (IsHeld(generation_, member.record.type)) {
      Save(member);
    } else {
      leftOut_ = true;
    }
  }
}

template <class Transfer>
void ElementSaver::SaveEntry(const PX_NODE& node, Transfer transfer) {
  ElementEntry entry;
  entry.element = node.record;
  if (node.record.characters != nullptr) entry.text = node.record.characters;
  if (node.record.picture != nullptr) {
    std::size_t size = 0;
    const void* file = PXioGetPictureFile(node.record.picture, &size);
    entry.picture = {static_cast<const char*>(file), size};
    DescribePicture(entry.element, size, node.record.picture->packed, true);
  }
  entry.members = CountMembers(node);
  if (const auto number = numbers_.find(FigureGroupOf(&node)); number != numbers_.end()) {
    entry.figureGroup = number->second;
  }
  for (const PX_CARRIED* carried = node.carried; carried != nullptr; carried = carried->next) {
    entry.links.push_back(carried->link);
  }
  if (generation_ == Generation::kVtx) return transfer(file_, entry);

  // What the entry says is read back, so that nothing gets lost unnoticed.
  const PX_ELEMENT whole = entry.element;
  const std::size_t carried = entry.links.size();
  const std::size_t start = file_.Written().size();
  transfer(file_, entry);
  LoadArchive written(file_.Written().substr(start));
  ElementEntry found;
  transfer(written, found);
  if (found.links.size() < carried || !LookSame(whole, found.element)) leftOut_ = true;
}

}  // namespace drawdb
