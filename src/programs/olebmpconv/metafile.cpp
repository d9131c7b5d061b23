#include "metafile.h"

#include <libwmf/api.h>
#include <libwmf/gd.h>

#include <cstdio>
#include <cstdlib>
#include <memory>

QImage PlayMetafile(QByteArray metafile, QSize size) {
  wmfAPI_Options options{};
  options.function = wmf_gd_function;
  wmfAPI* player = nullptr;
  constexpr unsigned long kFlags = WMF_OPT_FUNCTION | WMF_OPT_NO_ERROR | WMF_OPT_NO_DEBUG | WMF_OPT_IGNORE_NONFATAL;
  const bool isMade = wmf_api_create(&player, kFlags, &options) == wmf_E_None;
  const std::unique_ptr<wmfAPI, int (*)(wmfAPI*)> owned(player, [](wmfAPI* api) { return int{wmf_api_destroy(api)}; });
  if (!isMade) return {};

  wmfD_Rect bounds{};
  auto* const bytes = reinterpret_cast<unsigned char*>(metafile.data());
  if (wmf_mem_open(player, bytes, static_cast<long>(metafile.size())) != wmf_E_None) return {};
  if (wmf_scan(player, 0, &bounds) != wmf_E_None) return {};

  char* picture = nullptr;
  std::size_t length = 0;
  std::FILE* const output = open_memstream(&picture, &length);
  if (output == nullptr) return {};
  wmf_gd_t* const drawing = WMF_GD_GetData(player);
  drawing->type = wmf_gd_png;
  drawing->flags |= WMF_GD_OUTPUT_FILE;
  drawing->file = output;
  drawing->bbox = bounds;
  drawing->width = static_cast<unsigned>(size.width());
  drawing->height = static_cast<unsigned>(size.height());
  const bool isPlayed = wmf_play(player, 0, &bounds) == wmf_E_None;
  std::fclose(output);
  const std::unique_ptr<char, void (*)(void*)> kept(picture, std::free);
  return isPlayed ? QImage::fromData(reinterpret_cast<uchar*>(picture), static_cast<int>(length), "PNG") : QImage();
}
