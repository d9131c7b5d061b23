// The entries of VTX files: the leading part of each record as it stands, and all that the element carries.
#include <algorithm>

#include "lib/drawdb/file/archive.h"
#include "lib/drawdb/file/element_entry.h"
#include "lib/drawdb/file/links.h"

namespace drawdb {

namespace {

struct Form {
  std::uint16_t type;
  std::uint8_t size;  // how much of the record is kept
  bool hasMembers = false;
  bool hasFigureGroup = false;
};

// A record's size never grows: every drawing there is has this one. What is new goes behind it, where other versions
// skip it.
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
    {PX_TYPE_IMAGE, 145},
    {PX_TYPE_RASTER, 174},
    {PX_TYPE_VIEWPORT, 129},
    {PX_TYPE_DRAW_GROUP, 81, true, true},
};

const Form* FindForm(std::uint16_t type) {
  const auto* form = std::ranges::find(kForms, type, &Form::type);
  return form == std::end(kForms) ? nullptr : form;
}

// The size that an entry names. The count of members belongs to it only where the figure group follows.
std::int32_t SizeOf(const Form& form, const ElementEntry& entry) {
  std::size_t size = form.size;
  if (form.type == PX_TYPE_TEXT) size += 4 + entry.text.size();
  if (form.type == PX_TYPE_IMAGE) size += 4 + entry.picture.size();
  if (form.type == PX_TYPE_RASTER) size += entry.picture.size();
  if (form.hasFigureGroup) size += form.hasMembers ? 8 : 4;
  return static_cast<std::int32_t>(size);
}

}  // namespace

std::size_t RecordSize(std::uint16_t type) {
  const Form* form = FindForm(type);
  return form != nullptr ? form->size : 0;
}

template <class Archive>
void TransferVtx(Archive& file, ElementEntry& entry) {
  std::uint16_t type = entry.element.type;
  if (type == PX_TYPE_TEXT) entry.element.text.gap = 0;
  if (type == PX_TYPE_TEXT) entry.element.text.slot = 0;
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
    } else if (type == PX_TYPE_IMAGE) {
      auto length = static_cast<std::int32_t>(entry.picture.size());
      file.Number(length);
      file.Block(entry.picture, length);
    } else if (type == PX_TYPE_RASTER) {
      file.Block(entry.picture, size - form->size);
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
template void TransferVtx(LoadArchive&, ElementEntry&);
template void TransferVtx(SaveArchive&, ElementEntry&);

}  // namespace drawdb
