#include "lib/shared/element_tree.h"

#include "lib/shared/elements.h"

PX_ELEMENT ElementTree::Record() const {
  PX_ELEMENT record = element;
  if (record.type == 0) record.type = PX_TYPE_GROUP;
  if (record.type == PX_TYPE_TEXT && !text.empty()) record.characters = text.c_str();
  return record;
}

namespace {

ElementTree ReadAlone(PX_NODE* element) {
  ElementTree tree{.element = Read(element), .tag = KoGET_TAGVALUE(element)};
  tree.data = ReadData(element);
  if (tree.element.characters != nullptr) tree.text = std::exchange(tree.element.characters, nullptr);
  return tree;
}

// `next` is the element behind the group's head: at the end, the one behind all that the group holds.
void ReadMembers(ElementTree& group, PX_NODE*& next) {
  while (next != nullptr && KoGET_OWNER(next) == group.element.node) {
    ElementTree& member = group.members.emplace_back(ReadAlone(next));
    next = KoGET_NEXTMEMBER(next);
    if (HasMembers(member.element.type)) ReadMembers(member, next);
  }
}

}  // namespace

ElementTree ReadTree(PX_NODE* element) {
  ElementTree tree = ReadAlone(element);
  if (!HasMembers(tree.element.type)) return tree;
  PX_NODE* next = KoGET_FIRSTMEMBER(element);
  ReadMembers(tree, next);
  return tree;
}

namespace {

ElementData Scaled(ElementData data, double scale) {
  if (scale != 1 && scale > 0) PlaceRecord(data, geometry::Moving({}, {}, 0, scale));
  return data;
}

}  // namespace

std::optional<ElementData> ReadData(PX_NODE* element) {
  ElementData data;
  if (KoGET_EXBUF(element, data.data()) == 0) return std::nullopt;
  return Scaled(data, KoGetInputScaleDb2Inp());
}

bool WriteData(PX_NODE* element, const std::optional<ElementData>& data) {
  if (!data) return KoSET_EXBUF(element, nullptr) != 0;
  return KoSET_EXBUF(element, Scaled(*data, KoGetInputScaleInp2Db()).data()) != 0;
}

void ShowTree(const ElementTree& tree) {
  constexpr std::uint16_t kRubberColour = 3;
  PX_ELEMENT record = tree.Record();
  const bool isArea = IsFilledArea(record);
  const bool isShown = isArea || (!HasMembers(record.type) && record.colour != 0);  // other points and lines only help
  record.layer = 1;
  record.colour = kRubberColour;
  if (isArea) KoRUB_ELEM(&record);  // its outlines lie between two of it
  for (const ElementTree& member : tree.members) ShowTree(member);
  if (isShown) KoRUB_ELEM(&record);
}

void geometry::Place(ElementTree& tree, const Placement& placement) {
  Place(tree.element, placement);
  for (ElementTree& member : tree.members) {
    Place(member, placement);
    if (tree.data) member.tag = PlacedTag(member.tag, *tree.data, placement);
  }
  if (tree.data) PlaceRecord(*tree.data, placement);
}
