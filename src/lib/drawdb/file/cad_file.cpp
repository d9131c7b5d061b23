// Drawings of the program before this one. Their head is known; the coding of their elements is not, so a file that
// holds any is refused once its head has been read.
#include <algorithm>

#include "lib/drawdb/db/store.h"
#include "lib/drawdb/file/archive.h"
#include "platform/files.h"

using namespace drawdb;

namespace {

#pragma pack(push, 1)
// Packed to one byte, so that the whole head comes in with a single Number call and each field
// lands on its place in the file. Adding or widening a field moves all that follow it.
struct Head {
  std::uint8_t gap[4];
  std::uint16_t zeros[5];
  std::uint8_t gap2[36];
  char texts[4][20];
  char remarks[30];
  std::uint8_t gap3[11];
  std::uint16_t paper;
  double scale;
  double gap4;
  std::uint8_t gap5[50];
};
#pragma pack(pop)
// Up to paper there are 4 + 10 + 36 + 80 + 30 + 11 = 171 bytes; with 2 + 8 + 8 + 50 more the head
// ends at 239.
static_assert(sizeof(Head) == 239 && offsetof(Head, paper) == 171);

struct Paper {
  std::uint16_t number;
  double width;
  double height;
  std::int16_t code;
};
// The rows from 11 on give no code, so theirs is zero and paperCode becomes zero with them.
constexpr Paper kPapers[] = {
    {1, 841, 594, 17}, {2, 594, 420, 18}, {3, 420, 297, 19}, {4, 297, 210, 20}, {5, 210, 148, 21},
    {11, 1030, 728},   {12, 728, 515},    {13, 515, 364},    {14, 364, 257},    {15, 257, 182},
};

// The last byte of a field is never taken: 20 bytes give at most 19. The result may still be
// longer than the field, as one byte can turn into a sign of several.
template <std::size_t N>
std::string TextOf(const char (&field)[N]) {
  std::string text;
  for (const char byte : platform::FieldText(field).substr(0, N - 1)) {
    switch (byte) {
      case 1: text += "±"_sj; break;
      case 2: text += "□"_sj; break;
      case 3: text += "φ"_sj; break;
      case '"': text += "”"_sj; break;
      default: text += byte;
    }
  }
  return text;
}

std::int32_t Load(const char* path, PX_DB& db) {
  const std::filesystem::path found = platform::PathOf(path);
  const auto bytes = platform::ReadFile(found);
  if (!bytes) return PX_FILE_OPEN;
  LoadArchive file(*bytes);
  Head head;
  file.Number(head);
  if (file.HasFailed()) return PX_FILE_HEAD;
  // The form has no name to look for; these five zero words are the only test of it.
  if (std::ranges::any_of(head.zeros, [](std::uint16_t word) { return word != 0; })) return PX_FILE_FORM;

  const auto info = std::make_unique<PX_DBHEAD>();
  FillInformation(*info);
  platform::CopyText(info->fileName, platform::NameOf(std::filesystem::absolute(found)));
  platform::CopyText(info->code, "cad");
  platform::CopyText(info->texts[kTextDrawingName], TextOf(head.texts[0]));
  platform::CopyText(info->texts2[2], TextOf(head.texts[1]));
  platform::CopyText(info->texts2[3], TextOf(head.texts[1]));
  platform::CopyText(info->texts2[kTextAuthor], TextOf(head.texts[2]));
  platform::CopyText(info->texts2[5], TextOf(head.texts[3]));
  platform::CopyText(info->texts2[kTextRemarks], TextOf(head.remarks));
  // With a number that is not in the table, size and code stay as FillInformation left them.
  const auto* paper =
      std::find_if(std::begin(kPapers), std::end(kPapers), [&](const Paper& row) { return row.number == head.paper; });
  if (paper != std::end(kPapers)) {
    info->drawingWidth = info->paperWidth = paper->width;
    info->drawingHeight = info->paperHeight = paper->height;
    info->paperCode = paper->code;
  }
  // The new head is built aside and swapped in last, so a failure further up leaves the one in db
  // as it was.
  std::swap(*db.info, *info);
  // A file of exactly 239 bytes succeeds. One byte more gives PX_FILE_UNKNOWN, yet db already has
  // the new head by then.
  return file.IsAtEnd() ? 0 : PX_FILE_UNKNOWN;
}

}  // namespace

int PXioLoadFileOfCAD(const char* path, PX_DB* db, std::int32_t* status) {
  std::int32_t result = PX_FILE_MEMORY;
  if (path == nullptr || db == nullptr || db->store == nullptr || db->info == nullptr) return 0;
  OrNothing([&] { return result = Load(path, *db); });
  if (status != nullptr) *status = result;
  return result == 0 ? 1 : 0;
}
