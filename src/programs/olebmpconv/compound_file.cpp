#include "compound_file.h"

#include <gsf/gsf-infile-msole.h>
#include <gsf/gsf-input-stdio.h>
#include <gsf/gsf-utils.h>

#include <cstring>
#include <memory>

namespace {

struct Release {
  void operator()(void* object) const { g_object_unref(object); }
};
template <class T>
using Owned = std::unique_ptr<T, Release>;

// The format, the device that it was made for, five numbers, and the picture with its length.
std::optional<EmbeddedPicture> ReadPresentation(QByteArray bytes) {
  bool isWhole = true;
  const auto number = [&] {
    std::uint32_t value = 0;
    isWhole = isWhole && bytes.size() >= 4;
    if (isWhole) std::memcpy(&value, bytes.data(), 4);
    bytes.remove(0, 4);
    return value;
  };
  EmbeddedPicture picture;
  const std::uint32_t marker = number();
  if (marker < 0xFFFFFFFE) return {};  // none, or one that only its program knows
  picture.format = number();
  const std::uint32_t device = number();
  if (device > 4) bytes.remove(0, static_cast<qsizetype>(device) - 4);
  for (int aspectToHeight = 0; aspectToHeight < 6; ++aspectToHeight) number();
  const std::uint32_t size = number();
  if (!isWhole || size > static_cast<std::uint32_t>(bytes.size())) return {};
  picture.data = bytes.first(size);
  return picture;
}

std::optional<EmbeddedPicture> ReadObject(GsfInfile* object) {
  const Owned<GsfInput> stream(gsf_infile_child_by_name(object, "\2OlePres000"));
  if (!stream) return {};
  const gsf_off_t size = gsf_input_size(stream.get());
  const guint8* const bytes = gsf_input_read(stream.get(), static_cast<std::size_t>(size), nullptr);
  if (bytes == nullptr) return {};
  return ReadPresentation(QByteArray(reinterpret_cast<const char*>(bytes), static_cast<qsizetype>(size)));
}

}  // namespace

std::optional<EmbeddedPicture> FindEmbeddedPicture(const std::string& path) {
  gsf_init();
  const Owned<GsfInput> file(gsf_input_stdio_new(path.c_str(), nullptr));
  if (!file) return {};
  const Owned<GsfInfile> document(gsf_infile_msole_new(file.get(), nullptr));
  if (!document) return {};
  for (int i = 0; i < gsf_infile_num_children(document.get()); ++i) {
    const char* const name = gsf_infile_name_by_index(document.get(), i);
    if (name == nullptr || !std::string_view(name).starts_with("Embedding")) continue;
    const Owned<GsfInput> object(gsf_infile_child_by_index(document.get(), i));
    if (!object || !GSF_IS_INFILE(object.get())) continue;
    if (auto picture = ReadObject(GSF_INFILE(object.get()))) return picture;
  }
  return {};
}
