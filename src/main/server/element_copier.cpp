#include "main/server/element_copier.h"

#include <cstring>

#include "lib/curves/likeness.h"
#include "lib/curves/placed_record.h"
#include "lib/curves/text_lines.h"
#include "lib/records/element_fields.h"
#include "lib/records/roles.h"
#include "lib/widgets/layer_list.h"
#include "main/server/pages.h"
#include "main/system/system.h"

bool ElementChange::Moves() const {
  constexpr double kSame = 1e-7;
  const auto is = [](double value, double wanted) { return std::fabs(value - wanted) <= kSame; };
  return !is(placement.scaleX, 1) || !is(placement.scaleY, 1) || !is(placement.cosine, 1) || !is(placement.sine, 0) ||
         !is(placement.from.x, placement.to.x) || !is(placement.from.y, placement.to.y);
}

void ElementChange::operator()(PX_ELEMENT& element) const {
  if (layer >= 0) element.layer = static_cast<std::uint16_t>(layer);
  if (page >= 0) element.page = page;
  if (paperSpace >= 0) element.paperSpace = paperSpace == 1;
  if (paperSpace == 1) element.page = 0;
  if (element.type != PX_TYPE_VIEWPORT) Place(element, placement);  // it only changes pages and layers
  const bool isRead = placement.IsMirror() || (placement.angle != 0 && geometry::IsOfDimension(element));
  if (element.type == PX_TYPE_TEXT && isRead) geometry::TurnUpright(element.text);
  if (GetCadSystem().config.POINTSCALEFG == 0) return;
  switch (element.type) {
    case PX_TYPE_POINT:
      element.point.size = (element.point.size != 0 ? element.point.size : 1) * placement.Size();
      break;
    case PX_TYPE_LINE:
    case PX_TYPE_ARC:
    case PX_TYPE_ELLIPTIC_ARC:
      element.startMarkSize *= placement.Size();
      element.endMarkSize *= placement.Size();
      break;
  }
}

namespace {

// ---- data that tells where an element belongs ----

constexpr int kTag = 8;
constexpr int kGroupLink = 38;
constexpr int kElementLink = 39;
constexpr int kLastLink = 43;

bool IsHatched(const PX_ELEMENT& element) {
  return element.type == PX_TYPE_GROUP && element.subType >= PX_ROLE_HATCHING && element.subType <= PX_ROLE_NAMED_HATCH;
}

// An element that leaves its place no longer belongs to what it was linked with there.
void CutLinks(PX_NODE* node, const PX_ELEMENT& original, const ElementChange& change, bool isCopy) {
  if (original.type >= PX_TYPE_LINE && original.type <= PX_TYPE_ELLIPTIC_ARC) {
    if (change.Moves() || change.Relocates()) PXioSetExtrData(node, kElementLink, nullptr);
  } else if (IsHatched(original)) {
    for (int link = kGroupLink; link <= kLastLink && change.Moves(); ++link) PXioSetExtrData(node, link, nullptr);
  } else if (original.type == PX_TYPE_GROUP && isCopy) {
    PXioSetExtrData(node, kGroupLink, nullptr);
  }
}

struct Page {
  int number;
  const PX_DB* db;  // null: what lies there is taken as it is kept
};

// Groups tell in their data how they are drawn. `from` is the node itself, or the one that it is a copy of.
void PlaceCarried(PX_NODE* node, const PX_NODE* from, const PX_ELEMENT& original, const Page& before,
                  const geometry::Placement& placement, const Page& now) {
  geometry::Record record;
  if (HasMembers(original.type) && PXioGet256UserData(node, record.data()) != 0) {
    const geometry::Record kept = record;
    ToSeen(record, before.number, before.db);
    PlaceRecord(record, placement);
    FromSeen(record, now.number, now.db);
    if (record != kept) PXioSet256UserData(node, record.data());
  }
  if (!placement.IsMirror() || PXioGetOwner(from) == nullptr) return;
  const int tag = PXioGetTag(node, kTag);
  if (tag == 0 || PXioGet256UserData(PXioGetOwner(from), record.data()) == 0) return;
  const int placed = PlacedTag(tag, record, placement);
  if (placed != tag) PXioSetTag(node, kTag, placed);
}

// Where the page that they come to has none: lists and take-offs name the layers.
void BringLayerName(const PX_ELEMENT& original, const PX_DB* from, const PX_ELEMENT& placed, const PX_DB* to) {
  const PX_DBHEAD* const theirs = PXioGetDbInfoPtr(original.page, from);
  PX_DBHEAD* const ours = PXioGetDbInfoPtr(placed.page, to);
  if (theirs == nullptr || ours == nullptr || theirs == ours || placed.layer != original.layer) return;
  const auto name = theirs->layerNames.find(original.layer);
  if (name == theirs->layerNames.end()) return;
  std::string& own = ours->layerNames[placed.layer];
  if (!own.empty() && own != UsualLayerName(placed.layer)) return;
  own = name->second;
  platform::CopyText(ours->layers.shortTexts[placed.layer],
                     platform::FieldText(theirs->layers.shortTexts[original.layer]));
}

PX_DICPARAM Measured(const PX_ELEMENT& text) {
  PX_DICPARAM question{.text = &text};
  PXioDicFunction(PX_DIC_CORNERS, &question);
  return question;
}

// Of a mirrored or turned group, the texts that stay in line and upright; before its members change.
void NotePlacements(PX_NODE* group, const PX_DB* db, const geometry::Placement& placement, OwnPlacements& own) {
  if (!placement.IsMirror() && placement.angle == 0) return;
  std::vector<PX_NODE*> nodes;
  std::vector<PX_ELEMENT> members;
  PX_ELEMENT member;
  for (PX_NODE* node = nullptr; (node = PXioReadNextMember2(group, node, &member, db)) != nullptr;) {
    nodes.push_back(node);
    members.push_back(member);
  }
  const std::vector<geometry::Placement> placements = PlacementsWithin(members, placement, Measured);
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    if (members[i].type == PX_TYPE_TEXT && !placements[i].IsMirror()) own.emplace(nodes[i], placements[i]);
  }
}

PX_ELEMENT Changed(const PX_NODE* node, const PX_ELEMENT& original, ElementChange change, const OwnPlacements& own) {
  PX_ELEMENT element = original;
  if (const auto found = own.find(node); found != own.end()) change.placement = found->second;
  change(element);
  geometry::Record group;
  if (change.Moves() && PXioGet256UserData(PXioGetOwner(node), group.data()) != 0) {
    SettleOnRun(element, PXioGetTag(node, kTag), group, change.placement);
  }
  if (IsHatched(original) && change.Moves()) element.subType = 0;
  return element;
}

}  // namespace

std::vector<PX_NODE*> ElementsOf(const PX_MARK* mark) {
  std::vector<PX_NODE*> elements;
  PX_NODE* node = nullptr;
  while ((node = PXioGetExtNextMark(node, mark)) != nullptr) {
    const PX_NODE* group = PXioGetOwner(node);
    while (group != nullptr && PXioChkMark(group, mark) == 0) group = PXioGetOwner(group);
    if (group == nullptr) elements.push_back(node);
  }
  return elements;
}

bool ChangeWhole(PX_NODE* element, const ElementChange& change, PX_DB* db) {
  std::vector<PX_NODE*> nodes{element};
  OwnPlacements own;
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    PX_NODE* const node = nodes[i];
    PX_ELEMENT original;
    PXioReadElement(node, 0, &original, db);
    const PX_ELEMENT changed = Changed(node, original, change, own);
    if (PXioChangeElement(node, &changed, db) == nullptr) return false;
    BringLayerName(original, db, changed, db);
    CutLinks(node, original, change, false);
    PlaceCarried(node, node, original, {original.page, db}, change.placement, {changed.page, db});
    NotePlacements(node, db, change.placement, own);
    for (PX_NODE* member = nullptr; (member = PXioReadNextMember2(node, member, nullptr, db)) != nullptr;) {
      nodes.push_back(member);
    }
  }
  return true;
}

// ---- copies ----

PX_NODE* ElementCopier::Copy(PX_NODE* element, PX_NODE* group) {
  std::vector<std::pair<PX_NODE*, PX_NODE*>> copies{{element, CopyAlone(element, group)}};
  for (std::size_t i = 0; i < copies.size(); ++i) {
    const auto [original, copy] = copies[i];
    if (copy == nullptr) {
      Remove(copies[0].second);
      return nullptr;
    }
    for (PX_NODE* member = nullptr; (member = PXioReadNextMember2(original, member, nullptr, from_)) != nullptr;) {
      copies.emplace_back(member, CopyAlone(member, copy));
    }
  }
  return copies[0].second;
}

bool ElementCopier::CopyAll(const std::vector<PX_NODE*>& elements, PX_NODE* group) {
  std::vector<PX_NODE*> copies;
  for (PX_NODE* element : elements) {
    copies.push_back(Copy(element, group));
    if (copies.back() != nullptr) continue;
    for (PX_NODE* copy : copies) Remove(copy);
    return false;
  }
  return true;
}

void ElementCopier::Remove(PX_NODE* copy) {
  if (PXioDeleteElement(copy, to_) == 0) PXioUndoDelMemberElement(copy, to_);
}

PX_NODE* ElementCopier::CopyAlone(PX_NODE* element, PX_NODE* group) {
  PX_ELEMENT original;
  PXioSetTransFg(readMapped_);
  PXioReadElement(element, 0, &original, from_);
  NotePlacements(element, from_, change_.placement, ownPlacements_);
  PXioSetTransFg(1);
  PX_ELEMENT record = element == replaced_ ? replacement_ : Changed(element, original, change_, ownPlacements_);
  if (record.type == PX_TYPE_RASTER && from_->info->scale > 0 &&
      to_->info->scale > 0) {  // its size is the one on paper
    record.raster.scaleX *= to_->info->scale / from_->info->scale;
    record.raster.scaleY *= to_->info->scale / from_->info->scale;
  }
  BringLayerName(original, from_, record, to_);
  PX_NODE* const figureGroup = FigureGroupOf(element, record);
  PXioSetTransFg(writeMapped_);
  PX_NODE* copy = nullptr;
  if (group != nullptr) {
    copy = PXioAppendMemberElement(group, &record, to_);
    if (figureGroup != nullptr && PXioSetFgroupHeader(copy, figureGroup) == 0) {  // it would show itself
      Remove(copy);
      copy = nullptr;
    }
  } else {
    copy = Append(element, record, figureGroup);
  }
  PXioSetTransFg(1);
  if (copy == nullptr) return nullptr;
  PXioElementParamCopy(element, copy);
  CutLinks(copy, original, change_, true);
  PlaceCarried(copy, element, original, {original.page, readMapped_ ? from_ : nullptr}, change_.placement,
               {record.page, writeMapped_ ? to_ : nullptr});
  return copy;
}

PX_NODE* ElementCopier::Append(PX_NODE* element, const PX_ELEMENT& record, PX_NODE* figureGroup) {
  if (keepsPlaces_ && PXioGetOwner(element) == nullptr) {
    return figureGroup != nullptr ? PXioInsertFgroup(element, figureGroup, &record, to_)
                                  : PXioInsertElement(element, &record, to_);
  }
  return figureGroup != nullptr ? PXioAppendFgroup(figureGroup, &record, to_) : PXioAppendElement(&record, to_);
}

namespace {

// ---- figure groups are found by their names ----

std::string NameOf(const PX_NODE* figureGroup) {
  char name[256] = "";
  PXioGetTagString(figureGroup, name);
  return name;
}

// A mirror image has a name of its own; mirrored once more it is what it was.
std::string MirroredName(std::string name, bool sideways) {
  constexpr std::size_t kMost = 255;
  const std::string_view mark = sideways ? "(左右反転)"_sj : "(上下反転)"_sj;
  if (name.empty()) return name;
  if (name.ends_with(mark)) return name.substr(0, name.size() - mark.size());
  name.resize(platform::WholeLength(name, kMost - mark.size()));
  return name.append(mark);
}

bool ShowsTheSame(PX_NODE* a, const PX_ELEMENT& first, PX_NODE* b, const PX_ELEMENT& second, const PX_DB* db) {
  if (!geometry::AreAlike(first, second) || PXioGetFgroupHeaderIdx(a, db) != PXioGetFgroupHeaderIdx(b, db)) {
    return false;
  }
  PX_NODE* left = nullptr;
  PX_NODE* right = nullptr;
  PX_ELEMENT inLeft{};
  PX_ELEMENT inRight{};
  do {
    left = PXioReadNextMember2(a, left, &inLeft, db);
    right = PXioReadNextMember2(b, right, &inRight, db);
    if ((left == nullptr) != (right == nullptr)) return false;
  } while (left != nullptr && ShowsTheSame(left, inLeft, right, inRight, db));
  return left == nullptr;
}

// One that the drawing had before, with the same name and the same figure.
PX_NODE* FindEqual(PX_NODE* figureGroup, PX_DB* db) {
  const std::string name = NameOf(figureGroup);
  PX_ELEMENT wanted;
  PX_ELEMENT record;
  PXioSetTransFg(0);
  PXioReadFgroupElement(figureGroup, 0, &wanted, db);
  PX_NODE* found = PXioReadFgroupElement(nullptr, 0, &record, db);
  while (found != nullptr &&
         (found == figureGroup || NameOf(found) != name || !ShowsTheSame(found, record, figureGroup, wanted, db))) {
    found = PXioReadFgroupElement(found, 1, &record, db);
  }
  PXioSetTransFg(1);
  return found;
}

}  // namespace

// What a symbol's copy shows: the same, its copy in the other drawing, or its mirror image.
PX_NODE* ElementCopier::FigureGroupOf(const PX_NODE* symbol, PX_ELEMENT& copy) {
  PX_NODE* const head = PXioGetFgroupHeaderIdx(symbol, from_);
  const bool mirrors = change_.placement.IsMirror();
  if (head == nullptr || (from_ == to_ && !mirrors)) return head;
  const bool sideways = mirrors && std::cos(copy.symbol.angle) < 0;  // else the symbol would stand on its head
  if (sideways) copy.symbol.angle = geometry::NormalizeAngle(copy.symbol.angle + std::numbers::pi);
  PX_NODE*& figureGroup = figureGroups_[sideways][head];
  if (figureGroup != nullptr) return figureGroup;

  PX_ELEMENT record;
  PXioReadFgroupElement(head, 0, &record, from_);
  ElementChange change;
  if (mirrors) {
    const DPOINT base{record.figureGroup.baseX, record.figureGroup.baseY, 0};
    change.placement = {.scaleX = sideways ? -1.0 : 1.0, .scaleY = sideways ? 1.0 : -1.0, .from = base, .to = base};
  }
  figureGroup = PXioCreateFgroupHead(&record, to_);
  PXioElementParamCopy(head, figureGroup);
  PX_NODE* const made = figureGroup;
  ElementCopier members(from_, to_, change);
  members.ReadFromFigureGroup();
  members.WriteIntoFigureGroup();
  PXioSetTransFg(0);
  NotePlacements(head, from_, change.placement, members.ownPlacements_);
  PXioSetTransFg(1);
  std::swap(members.figureGroups_, figureGroups_);
  for (PX_NODE* member = nullptr; (member = PXioReadNextMember2(head, member, nullptr, from_)) != nullptr;) {
    members.Copy(member, made);
  }
  std::swap(members.figureGroups_, figureGroups_);
  if (mirrors) PXioSetTagString(made, MirroredName(NameOf(head), sideways).c_str());
  if (PX_NODE* const equal = FindEqual(made, to_)) {
    PXioDeleteElement(made, to_);
    return figureGroups_[sideways][head] = equal;
  }
  return made;
}
