// JWW and JWC drawings. What could be read must go back, too.
#include <QGuiApplication>

#include "fuzz.h"
#include "lib/exchange/convert.h"
#include "lib/exchange/jww/jwc.h"
#include "lib/exchange/jww/profile.h"
#include "platform/files.h"

// Tries the file's bytes as JWC first and as JWW only if that fails, puts the model into an empty
// drawing, takes a model back out of it, and aborts if the JWW bytes written from that cannot be
// read again.
void Read(const char* path) {
  static int count = 0;
  static char* const noArguments[] = {nullptr};
  static const QGuiApplication application(count, const_cast<char**>(noArguments));  // texts need it
  const std::string bytes = platform::ReadFile(path).value_or("");
  std::string why;
  Report report;
  PX_DB drawing;
  PXioCreateDB(&drawing);
  if (const std::optional<jww::JwcDrawing> read = jww::ReadJwc(bytes, {}, why)) {
    jww::OwnNumbers profile;
    PutIntoDrawing(read->model, profile, drawing, report);
  } else if (const std::optional<jww::Drawing> read = jww::Read(bytes, why)) {
    jww::JwwProfile profile;
    PutIntoDrawing(jww::ModelOf(*read, report), profile, drawing, report);
  }
  // The way back is tried even when neither reader took the file; the drawing is then still empty.
  jww::JwwProfile profile;
  if (const std::optional<Model> model = TakeFromDrawing(drawing, 0, profile, report)) {
    jww::Drawing saved = jww::DrawingOf(*model);
    if (!jww::Read(jww::Write(saved), why)) std::abort();
  }
  PXioDeleteDB(&drawing);
}
