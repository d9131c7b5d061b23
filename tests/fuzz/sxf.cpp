// SXF drawings in both forms. What could be read must go back, too.
#include <QGuiApplication>

#include "fuzz.h"
#include "lib/exchange/convert.h"
#include "lib/exchange/sxf/sxf_file.h"
#include "lib/exchange/sxf/sxf_profile.h"

void Read(const char* path) {
  static int count = 0;
  static char* const noArguments[] = {nullptr};
  static const QGuiApplication application(count, const_cast<char**>(noArguments));  // texts need it
  Report report;
  const std::optional<Model> model = ReadSxf(path, report);
  if (!model) return;
  PX_DB drawing;
  PXioCreateDB(&drawing);
  SxfProfile reading;
  PutIntoDrawing(*model, reading, drawing, report);
  SxfProfile writing;
  if (const std::optional<Model> saved = TakeFromDrawing(drawing, 0, writing, report)) {
    if (!ReadSfc(SfcOf(*saved, ""), report) || !ReadP21(P21Of(*saved, "DATA;", report), report)) std::abort();
  }
  PXioDeleteDB(&drawing);
}
