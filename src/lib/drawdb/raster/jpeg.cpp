// JPEG files as image elements: bitmaps of at most 256 colours.
#include <csetjmp>
#include <cstdio>

#include <jpeglib.h>

#include "lib/drawdb/db/store.h"
#include "platform/files.h"

namespace {

constexpr std::size_t kColours = 256;
constexpr std::uint64_t kMostPixels = 1U << 29;
constexpr std::uint64_t kMostPixelsInByte = 512;  // every block of 64 takes a bit at least

#pragma pack(push, 1)
struct Bitmap {  // and the rows, from the lowest to the highest, each padded to 32 bits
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
  std::uint8_t table[kColours][4] = {};  // blue, green, red
};
#pragma pack(pop)
static_assert(sizeof(Bitmap) == 40 + 4 * kColours);

class JpegDecoder {
 public:
  JpegDecoder() {
    decoder_.err = jpeg_std_error(&errors_);
    errors_.error_exit = [](j_common_ptr decoder) {
      std::longjmp(static_cast<JpegDecoder*>(decoder->client_data)->failure_, 1);
    };
    errors_.output_message = [](j_common_ptr) {};
    decoder_.client_data = this;
  }
  ~JpegDecoder() { jpeg_destroy_decompress(&decoder_); }
  JpegDecoder(const JpegDecoder&) = delete;
  JpegDecoder& operator=(const JpegDecoder&) = delete;

  // The library leaves by a jump when it fails. It jumps over its own frames only: what needs a destructor lives in the
  // members, and memory is taken in Prepare, while the library waits.
  bool Decode(const std::string& file) {
    if (setjmp(failure_) != 0) return false;
    jpeg_create_decompress(&decoder_);
    jpeg_mem_src(&decoder_, reinterpret_cast<const unsigned char*>(file.data()), file.size());
    jpeg_read_header(&decoder_, TRUE);
    decoder_.quantize_colors = TRUE;
    decoder_.desired_number_of_colors = kColours;
    const std::uint64_t pixels = std::uint64_t{decoder_.image_width} * decoder_.image_height;
    if (pixels > std::min(kMostPixels, kMostPixelsInByte * file.size())) return false;
    jpeg_start_decompress(&decoder_);
    if (!Prepare()) return false;
    while (decoder_.output_scanline < decoder_.output_height) {
      const std::size_t row = decoder_.output_height - 1 - decoder_.output_scanline;
      JSAMPROW place = reinterpret_cast<JSAMPROW>(bitmap_.data() + sizeof(Bitmap) + row * rowSize_);
      jpeg_read_scanlines(&decoder_, &place, 1);
    }
    jpeg_finish_decompress(&decoder_);
    return true;
  }

  const std::string& Result() const { return bitmap_; }

 private:
  bool Prepare() {
    const int channels = decoder_.out_color_components;
    if (channels != 1 && channels != 3) return false;  // colours for print
    Bitmap head;
    head.width = static_cast<std::int32_t>(decoder_.output_width);
    head.height = static_cast<std::int32_t>(decoder_.output_height);
    for (int i = 0; i < decoder_.actual_number_of_colors; ++i) {
      for (int part = 0; part < 3; ++part) head.table[i][2 - part] = decoder_.colormap[channels == 3 ? part : 0][i];
    }
    rowSize_ = (std::size_t{decoder_.output_width} + 3) / 4 * 4;
    bitmap_.assign(reinterpret_cast<const char*>(&head), sizeof head);
    bitmap_.resize(sizeof head + rowSize_ * decoder_.output_height);
    return true;
  }

  jpeg_decompress_struct decoder_{};
  jpeg_error_mgr errors_{};
  std::jmp_buf failure_;
  std::string bitmap_;
  std::size_t rowSize_ = 0;
};

}  // namespace

int PXioExpandJpegData(const char* path, PX_ELEMENT* element) {
  if (element == nullptr) return 0;
  const PX_ELEMENT caller = *element;
  *element = {};
  if (path == nullptr) return 0;
  return drawdb::OrNothing([&] {
    const auto file = platform::ReadFile(platform::PathOf(path));
    JpegDecoder decoder;
    if (!file || !decoder.Decode(*file)) return 0;
    const std::string& bitmap = decoder.Result();
    Bitmap head;
    std::memcpy(&head, bitmap.data(), sizeof head);

    PX_PICTURE* picture = drawdb::MakePicture(bitmap).release();
    std::memcpy(static_cast<void*>(element), &caller, offsetof(PX_ELEMENT_RECORD, image));
    element->type = PX_TYPE_IMAGE;
    element->picture = picture;
    PX_IMAGE& image = element->image;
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
