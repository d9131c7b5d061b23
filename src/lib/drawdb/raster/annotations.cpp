// Lines and texts that an imaging viewer noted on a TIFF page, as elements of a drawing. They lie in millimetres about
// the middle of the page, over the raster that shows it.
#include "lib/drawdb/db/log.h"
#include "lib/drawdb/db/store.h"
#include "lib/drawdb/draw/styles.h"
#include "lib/drawdb/raster/tiff_pages.h"
#include "platform/riff.h"

namespace drawdb {

namespace {

constexpr std::uint16_t kAnnotationTag = 32932;
constexpr std::uint32_t kLineMark = 3;
constexpr std::uint32_t kTextMark = 9;

// The bytes of a block are copied straight over this struct, so the order and widths of its fields
// and the two gaps must stay as they are. The assertion below pins the total size and the place of
// the font.
struct MarkAttributes {
  std::uint32_t type;
  std::int32_t left;  // in pixels of the page
  std::int32_t top;
  std::int32_t right;
  std::int32_t bottom;
  std::uint32_t colour;  // 0xRRGGBB
  std::uint32_t gap[6];
  std::int32_t fontHeight;
  std::uint32_t gap2[6];
  char font[92];
};
static_assert(sizeof(MarkAttributes) == 168 && offsetof(MarkAttributes, font) == 76);

// Adds up the differences in red, green and blue and takes the colour with the smallest sum, the
// earlier one on a tie. For 0xFF0000 a colour of 250, 10, 0 is 5 + 10 + 0 = 15 away. The 1 added
// at the end makes up for the entry left out, so the result is an index into the whole table.
std::uint16_t NearestColour(std::uint32_t rgb) {
  const auto distance = [rgb](const PX_COLOUR& colour) {
    const auto part = [rgb](int shift) { return static_cast<int>(rgb >> shift & 0xFF); };
    return std::abs(colour.red - part(16)) + std::abs(colour.green - part(8)) + std::abs(colour.blue - part(0));
  };
  const std::span colours = std::span(CurrentStyles().colours).subspan(1);  // the first is the paper's
  return static_cast<std::uint16_t>(std::ranges::min_element(colours, {}, distance) - colours.begin() + 1);
}

// Walks the blocks of one annotation entry and gathers a mark in mark_ as they come: the
// attributes, then the named blocks, until OiIndex turns the mark into an element. It keeps
// references to the page's raster and to the database, so both must outlive it.
class AnnotationReader {
 public:
  AnnotationReader(const PX_TIFF_PAGE& page, PX_DB& db) : raster_(page.element.raster), db_(db) {}

  void Read(std::string_view bytes) {
    platform::RiffReader data(bytes);
    if (data.Take(4).empty()) return Log("rstr", "base");
    if (data.Take(4).empty()) return Log("rstr", "DataFormat");
    while (data.Left() > 0) {
      const auto type = data.Number<std::uint32_t>();
      const auto size = data.Number<std::uint32_t>();
      if (type == 5) {
        TakeAttributes(data.Take(size));
      } else if (type == 2 || type == 6) {
        // Measures what name, length and content really take. With 20 bytes of content that is 8 +
        // 4 + 20 = 32: a block size of 12 then leaves nothing to skip, a size of 40 leaves 8
        // bytes.
        const std::size_t before = data.Left();
        const std::string_view name = data.Take(8);
        const std::string_view content = data.Take(data.Number<std::uint32_t>());
        // A name or content that the data cut off must not reach the mark.
        if (data.HasFailed()) return;
        Log(type == 2 ? "rstr 2" : "rstr 6", name.substr(0, name.find('\0')));
        TakeNamed(name.substr(0, name.find('\0')), content);
        // Some writers count the content to the block, others only what stands before it.
        const std::size_t taken = before - data.Left();
        if (size > taken) data.Take(size - taken);
      } else {
        data.Take(size);
      }
      if (data.HasFailed()) return;
    }
  }

 private:
  struct Mark {
    MarkAttributes attributes{};
    PX_ELEMENT element{};
    std::string text;
    std::string group;
  };

  // Moves the origin from the top left corner to the middle and turns y upwards. On a raster 1000
  // pixels and 200 mm wide, x = 750 becomes (750 - 500) * 200 / 1000 = 50. Neither pixelWidth nor
  // rows may be 0 here.
  DPOINT ToDrawing(double x, double y) const {
    return {(x - raster_.pixelWidth / 2.0) * raster_.width / raster_.pixelWidth,
            (raster_.rows / 2.0 - y) * raster_.height / raster_.rows, 0};
  }

  void TakeAttributes(std::string_view block) {
    MarkAttributes& attributes = mark_.attributes;
    // The copy below has no room for more than the struct. A longer block is logged and the
    // attributes from before stay.
    if (block.size() > sizeof attributes) {
      return Log("rstr 5", "不明"_sj, static_cast<std::int64_t>(block.size()));
    }
    // A shorter block fills just the front, and the rest must not keep values of the block before.
    attributes = {};
    std::ranges::copy(block, reinterpret_cast<char*>(&attributes));
    Log("rstr 5", "type 5", attributes.type);
    Log("rstr 5", "   left   ", attributes.left);
    Log("rstr 5", "   right  ", attributes.right);
    Log("rstr 5", "   top    ", attributes.top);
    Log("rstr 5", "   bottom ", attributes.bottom);

    PX_ELEMENT& element = mark_.element;
    if (attributes.type == kLineMark) {
      element = {};
      element.type = PX_TYPE_LINE;
      element.colour = NearestColour(attributes.colour);
      element.lineWidth = 6;
    } else if (attributes.type == kTextMark) {
      element = {};
      element.type = PX_TYPE_TEXT;
      element.text.colour = NearestColour(attributes.colour);
      element.text.alignment = 1;
      // A font height of 24 on a raster 360 wide gives 24 * 360 / 720 = 12.
      element.text.height = attributes.fontHeight * raster_.width / 720;
      element.text.widthRatio = 0.8;
      platform::CopyText(element.text.font, platform::FieldText(attributes.font));
      element.text.style = PX_TEXT_HALF_WIDTH;
      element.text.position = ToDrawing(attributes.left, attributes.top);
    }
  }

  void TakeNamed(std::string_view name, std::string_view content) {
    const auto is = [name](std::string_view other) { return platform::EqualIgnoringCase(name, other); };
    // Text from an offset up to the first zero byte or the end. The minimum is needed because
    // substr throws when it starts beyond the content; with 10 bytes, text(16) is empty.
    const auto text = [content](std::size_t from) {
      const std::string_view rest = content.substr(std::min(from, content.size()));
      return rest.substr(0, rest.find('\0'));
    };
    if (is("OiGroup")) {
      mark_.group = text(0);
      Log("rstr", mark_.group);
    } else if (is("OiAnText")) {
      platform::RiffReader words(content);
      // These four numbers of 4 bytes stand in front of the text, hence the offset 16 below.
      for (const char* word : {"iAngle=", "iWork =", "iScale=", "iLene="}) {
        Log("rstr", word, words.Number<std::int32_t>());
      }
      mark_.text = text(16);
      Log("rstr", mark_.text);
    } else if (is("OiUGroup") || is("OiUText")) {
      Log("rstr", text(4).substr(0, 255));
    } else if (is("OiAnoDat")) {
      TakePoints(content);
    } else if (is("OiIndex")) {
      Log("rstr", text(0));
      Finish();
    }
  }

  // Takes the first two points as the ends of the line and leaves further ones unread. The
  // attributes must have come before, since they make the element a line and give the corner that
  // the points count from.
  void TakePoints(std::string_view content) {
    platform::RiffReader data(content);
    data.Number<std::int32_t>();  // how many there could be
    const auto count = data.Number<std::int32_t>();
    std::int32_t points[4];
    for (std::int32_t& value : points) value = data.Number<std::int32_t>();
    if (count < 2 || data.HasFailed() || mark_.element.type != PX_TYPE_LINE) return;
    constexpr const char* kNames[] = {" sp.x=", " sp.y=", " ep.x=", " ep.y="};
    for (std::size_t i = 0; i < 4; ++i) Log("rstr", kNames[i], points[i]);
    // With left at 100 and a first value of 20 the line starts at pixel 120. As doubles the sums
    // cannot overflow.
    const double left = mark_.attributes.left;
    const double top = mark_.attributes.top;
    mark_.element.line = {ToDrawing(left + points[0], top + points[1]), ToDrawing(left + points[2], top + points[3])};
  }

  void Finish() {
    PX_ELEMENT& element = mark_.element;
    if (element.type == PX_TYPE_TEXT && !mark_.text.empty()) {
      // In this font the letters a, b and c stand for symbols. The font is replaced whatever the
      // text is.
      if (platform::FieldText(element.text.font) == "cfont") {
        if (mark_.text == "a") mark_.text = "◎"_sj;
        if (mark_.text == "b") mark_.text = "○"_sj;
        if (mark_.text == "c") mark_.text = "■"_sj;
        platform::CopyText(element.text.font, "ＭＳ ゴシック"_sj);
      }
      // The element points into mark_.text, so the text must be final here and stay until Add is
      // done.
      element.characters = mark_.text.c_str();
      Add();
    } else if (element.type == PX_TYPE_LINE) {
      const DPOINT& a = element.line.start;
      const DPOINT& b = element.line.end;
      // A line whose points were not read has both ends at 0 and is dropped here too.
      if (a.x != b.x || a.y != b.y) Add();
    }
    // Without this the group and text would pass to the next mark.
    mark_ = {};
  }

  void Add() {
    PX_NODE* node = PXioAppendElement(&mark_.element, &db_);
    Log("rstr", "要素登録"_sj, static_cast<std::int64_t>(reinterpret_cast<std::intptr_t>(node)));
    if (node == nullptr || mark_.group.empty()) return;
    const auto length = static_cast<std::int32_t>(mark_.group.size());
    // The length leaves out the terminating zero.
    Carry(node, {.kind = 3, .subId = 1000, .length = length, .payload = mark_.group.data()});
    PXioSetTagString(node, mark_.group.c_str());
    PXioSetTag(node, 8, 1);
  }

  const PX_RASTER& raster_;
  PX_DB& db_;
  Mark mark_;
};

}  // namespace

}  // namespace drawdb

using namespace drawdb;

// Returns 1 when the page has no annotation entry or the entry's value is 0. The refusals return
// 0, and so does a completed reading, so 0 alone does not tell them apart.
int PXioGetTiffExtCadData(const PX_TIFF_PAGE* first, int index, PX_DB* db) {
  const PX_TIFF_PAGE* page = PageAt(first, index);
  if (page == nullptr || page->page.entries.empty() || db == nullptr || db->store == nullptr) return 0;
  if (page->page.width == 0 || page->page.rows == 0) return 0;
  const auto& entries = page->page.entries;
  const auto entry = std::ranges::find(entries, kAnnotationTag, &TiffEntry::tag);
  if (entry == entries.end() || entry->value == 0) return 1;
  // The entry's value serves as the place in the file and its count as the number of bytes.
  const std::string_view bytes = page->file.Bytes(entry->value, entry->count);
  if (bytes.empty()) {
    Log("rstr", "seek err", entry->value);
    return 0;
  }
  return OrNothing([&] {
    AnnotationReader(*page, *db).Read(bytes);
    return 0;
  });
}
