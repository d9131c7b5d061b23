// PDF保存: a drawing as a PDF file on paper of its own size; for those who convert many.
#include "lib/plot/look.h"
#include "lib/plot/sheet.h"
#include "lib/shared/plugin_frame.h"
#include "lib/shared/shown_space.h"
#include "platform/files.h"

namespace {

class CSavePdf final : public CCmdBase {
 public:
  void Execute() override {
    PX_DB* const drawing = GivenDrawing() != nullptr ? GivenDrawing() : KoGET_NOWDB();
    if (drawing == nullptr || CmdArgText().empty()) return SetCmdResult(-1);
    const PX_DBHEAD& info = *drawing->info;
    plot::Environment environment(plot::Environment::kPrinter, info);
    const auto styles = std::make_unique<PX_STYLES>();
    PX_DRAWPARAM look = plot::LookOf(environment, info.styles, *styles);
    look.space = ShownSpace(*drawing);
    const plot::Paper paper{info.paperWidth, info.paperHeight};
    const plot::Result result =
        plot::WritePdf(*drawing, look, paper, {.scale = plot::PaperScale(*drawing)}, platform::PathOf(CmdArgText()));
    if (result != plot::Result::Done) SetCmdResult(-1);
  }
};

const Command<CSavePdf> kCommand("PDF保存"_sj);

}  // namespace
