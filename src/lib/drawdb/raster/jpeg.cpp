// JPEG files as image elements.
#include <csetjmp>
#include <cstdio>

#include <jpeglib.h>

#include "lib/drawdb/db/store.h"
#include "platform/files.h"

namespace {

constexpr int kColours = 256;
constexpr std::uint64_t kMostPixels = 1U << 29;
constexpr std::uint64_t kMostPixelsInByte = 512;  // every block of 64 takes a bit at least

#pragma pack(push, 1)
// The header of a Windows bitmap in memory, without a file header. Its bytes go into the result as
// they are, so the packing and the order of fields matter. A positive height means that the lowest
// row comes first.
struct Bitmap {  // then its colours, and the rows from the lowest to the highest, each padded to 32 bits
  std::uint32_t size = 40;
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::uint16_t planes = 1;
  std::uint16_t bits = 8;
  std::uint32_t compression = 0;
  std::uint32_t imageSize = 0;
  std::int32_t pixelsForEachMetre[2] = {};
  std::uint32_t colours = kColours;
  std::uint32_t importantColours = 0;
};
#pragma pack(pop)
static_assert(sizeof(Bitmap) == 40);

// What one bit of a pair asks for; both or none of them ask for the usual.
template <class Choice>
Choice Choose(int options, int first, Choice ifFirst, int second, Choice ifSecond, Choice usual) {
  // Comparing with each single bit makes a request for both fall through to the usual.
  const int asked = options & (first | second);
  return asked == first ? ifFirst : asked == second ? ifSecond : usual;
}

// Belongs between jpeg_read_header, which sets defaults that would overwrite these choices, and
// jpeg_start_decompress, which acts on them.
void Apply(int options, jpeg_decompress_struct& decoder) {
  const int colours = options & (PX_JPEG_16_COLOURS | PX_JPEG_256_COLOURS | PX_JPEG_ALL_COLOURS);
  // Just one of these two bits alone reduces the colours; a combination with another colour bit
  // keeps full colour.
  decoder.quantize_colors = colours == PX_JPEG_16_COLOURS || colours == PX_JPEG_256_COLOURS;
  decoder.desired_number_of_colors = colours == PX_JPEG_16_COLOURS ? 16 : kColours;
  if (colours == 0) decoder.out_color_space = JCS_GRAYSCALE;
  decoder.scale_num = 1;
  // Half alone gives 1/2 and quarter alone 1/4. Both together fall to the usual value, which is
  // then 8, and neither gives full size.
  decoder.scale_denom = Choose(options, PX_JPEG_HALF, 2, PX_JPEG_QUARTER, 4, (options & PX_JPEG_HALF) != 0 ? 8 : 1);
  decoder.dct_method =
      Choose(options, PX_JPEG_FAST_TRANSFORM, JDCT_IFAST, PX_JPEG_FLOAT_TRANSFORM, JDCT_FLOAT, JDCT_ISLOW);
  decoder.dither_mode =
      Choose(options, PX_JPEG_ORDERED_DITHER, JDITHER_ORDERED, PX_JPEG_NO_DITHER, JDITHER_NONE, JDITHER_FS);
  decoder.do_fancy_upsampling = (options & PX_JPEG_PLAIN_COLOURS) == 0;
  // The fast setting overrides single choices made above, so it has to come last.
  if ((options & PX_JPEG_FAST) == 0) return;
  decoder.two_pass_quantize = FALSE;
  decoder.dither_mode = JDITHER_ORDERED;
  decoder.dct_method = JDCT_IFAST;
  decoder.do_fancy_upsampling = FALSE;
}

class JpegDecoder {
 public:
  JpegDecoder() {
    decoder_.err = jpeg_std_error(&errors_);
    // The library's own handler would end the process. This one jumps back into Decode, which then
    // returns false, so it may run only while Decode does.
    errors_.error_exit = [](j_common_ptr decoder) {
      std::longjmp(static_cast<JpegDecoder*>(decoder->client_data)->failure_, 1);
    };
    errors_.output_message = [](j_common_ptr) {};
    // Leads the handler back to this object. jpeg_create_decompress keeps this pointer and err
    // while it clears the rest.
    decoder_.client_data = this;
  }
  // Works even if Decode never ran, since the zeroed struct has no memory manager to free.
  ~JpegDecoder() { jpeg_destroy_decompress(&decoder_); }
  JpegDecoder(const JpegDecoder&) = delete;
  JpegDecoder& operator=(const JpegDecoder&) = delete;

  // The library leaves by a jump when it fails. It jumps over its own frames only: what needs a destructor lives in the
  // members, and memory is taken in Prepare, while the library waits.
  bool Decode(const std::string& file, int options) {
    if (setjmp(failure_) != 0) return false;
    jpeg_create_decompress(&decoder_);
    // The library reads from the string in place, so the file must stay unchanged until decoding
    // is done.
    jpeg_mem_src(&decoder_, reinterpret_cast<const unsigned char*>(file.data()), file.size());
    jpeg_read_header(&decoder_, TRUE);
    Apply(options, decoder_);
    const std::uint64_t pixels = std::uint64_t{decoder_.image_width} * decoder_.image_height;
    // Tested before the library takes memory for the image. A file of 1000 bytes may claim 512000
    // pixels at the most.
    if (pixels > std::min(kMostPixels, kMostPixelsInByte * file.size())) return false;
    jpeg_start_decompress(&decoder_);
    // Prepare needs the output size and the colour table, which are known once decompression has
    // started.
    if (!Prepare()) return false;
    while (decoder_.output_scanline < decoder_.output_height) {
      // The library delivers the top row first and the bitmap stores it last: of 100 rows,
      // scanline 0 goes to row 99.
      const std::size_t row = decoder_.output_height - 1 - decoder_.output_scanline;
      JSAMPROW place = reinterpret_cast<JSAMPROW>(bitmap_.data() + firstRow_ + row * rowSize_);
      jpeg_read_scanlines(&decoder_, &place, 1);
      if (decoder_.output_components == 3) {  // blue comes first
        for (JDIMENSION x = 0; x < decoder_.output_width; ++x) std::swap(place[3 * x], place[3 * x + 2]);
      }
    }
    jpeg_finish_decompress(&decoder_);
    return true;
  }

  const std::string& Result() const { return bitmap_; }

 private:
  bool Prepare() {
    // Counts the channels before colours are reduced; output_components is 1 when pixels are
    // indices into a table. Both are needed: this one for reading the table, the other for the
    // width of a pixel.
    const int channels = decoder_.out_color_components;
    if (channels != 1 && channels != 3) return false;  // colours for print
    Bitmap head;
    head.width = static_cast<std::int32_t>(decoder_.output_width);
    head.height = static_cast<std::int32_t>(decoder_.output_height);
    if (decoder_.density_unit == 2) {  // dots for each centimetre
      head.pixelsForEachMetre[0] = decoder_.X_density * 100;
      head.pixelsForEachMetre[1] = decoder_.Y_density * 100;
    }
    if (decoder_.output_components == 3) {
      head.bits = 24;
      head.colours = 0;
    }
    bitmap_.assign(reinterpret_cast<const char*>(&head), sizeof head);
    // A table has 256 entries even when 16 colours were asked for; 24-bit pixels have none.
    for (std::uint32_t i = 0; i < head.colours; ++i) AddColour(static_cast<int>(i), channels);
    firstRow_ = bitmap_.size();
    // Rounds up to 4 bytes: 5 pixels of 3 bytes take 15 and become 16.
    rowSize_ = (std::size_t{decoder_.output_width} * decoder_.output_components + 3) / 4 * 4;
    bitmap_.resize(firstRow_ + rowSize_ * decoder_.output_height);
    return true;
  }

  // Appends blue, green, red and a zero. Greys use the index as their value, a table with one
  // channel repeats it for the three parts, and entries beyond the colours in use are black.
  void AddColour(int i, int channels) {
    const bool isListed = decoder_.quantize_colors != 0;  // else they are greys
    const bool isUsed = !isListed || i < decoder_.actual_number_of_colors;
    for (const int part : {2, 1, 0}) {
      const int value = isListed && isUsed ? decoder_.colormap[channels == 3 ? part : 0][i] : isUsed ? i : 0;
      bitmap_ += static_cast<char>(value);
    }
    bitmap_ += '\0';
  }

  jpeg_decompress_struct decoder_{};
  jpeg_error_mgr errors_{};
  std::jmp_buf failure_;
  std::string bitmap_;
  std::size_t firstRow_ = 0;
  std::size_t rowSize_ = 0;
};

}  // namespace

int PXioExpandJpegData(const char* path, PX_ELEMENT* element, int options) {
  if (element == nullptr) return 0;
  // Kept because the element is emptied at once: on failure it stays empty, on success its leading
  // fields come back.
  const PX_ELEMENT caller = *element;
  *element = {};
  if (path == nullptr) return 0;
  return drawdb::OrNothing([&] {
    const auto file = platform::ReadFile(platform::PathOf(path));
    JpegDecoder decoder;
    if (!file || !decoder.Decode(*file, options)) return 0;
    const std::string& bitmap = decoder.Result();
    Bitmap head;
    std::memcpy(&head, bitmap.data(), sizeof head);

    // The element holds the picture from here on through a plain pointer.
    PX_PICTURE* picture = drawdb::MakePicture(bitmap).release();
    // Brings back just the fields in front of the image part.
    std::memcpy(static_cast<void*>(element), &caller, offsetof(PX_ELEMENT_RECORD, image));
    element->type = PX_TYPE_IMAGE;
    element->picture = picture;
    PX_IMAGE& image = element->image;
    // Centres the image on the origin, one unit for each pixel: 640 by 480 reaches from (-320,
    // 240) to (320, -240).
    image.corner = {static_cast<double>(-(head.width / 2)), static_cast<double>(head.height / 2)};
    image.oppositeCorner = {-image.corner.x, -image.corner.y};
    image.pixelWidth = head.width;
    image.pixelHeight = head.height;
    image.planes = head.planes;
    image.bitsPerPixel = head.bits;
    image.fileSize = static_cast<std::int32_t>(bitmap.size());
    return 1;
  });
}
