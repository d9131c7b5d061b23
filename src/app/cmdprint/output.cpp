// From the drawing to the printer, a file or the preview.
#include <QApplication>
#include <QFrame>
#include <QLabel>
#include <QTemporaryFile>
#include <QTimer>

#include "app/cmdprint/print_run.h"
#include "lib/cadapi/cadapi.h"
#include "lib/plot/look.h"
#include "lib/plot/messages.h"
#include "lib/widgets/widgets.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"
#include "platform/ui/message_box.h"

using namespace rows;
using plot::Result;

namespace {

// Turns a PrintRun into a PDF file, a print job or a picture on the screen. Print makes a PDF in
// each case, either at the place the user chose or in a temporary file that then goes to the
// printer; ShowPreview draws into its own window instead. Both start the drawing from a timer
// inside an open dialog, on the same thread, and Work carries the progress text and the wish to
// stop between the two. PrintRun::Placement says what goes where, and Succeeds turns a result into
// a message.
constexpr int kCancel = 2;
constexpr int kPreviewSize = 400;

// What a window says about the work that goes on behind it.
struct Work {
  std::string state;
  // Read by the abort callback, so a stop takes effect at the next report of progress and not at
  // once.
  bool isStopped = false;
  // Must be set before Run, which uses it unchecked. It can't be given at construction, since the
  // window's own note refers to the Work.
  Dialog* window = nullptr;

  // The window has closed, and is seen to: what was drawn may take a while to end.
  void Stop() {
    isStopped = true;
    if (QWidget* const below = window->window()->parentWidget()) below->repaint();
  }

  // Draws while the window is open, and lets it cancel. `draw` takes the look of the drawing.
  template <class Draw>
  Result Run(PrintRun& run, const char* format, const Draw& draw) {
    // The abort callback is a plain function that gets one pointer, so what it needs is bundled
    // here. It lives on the stack of Run, which is long enough because the drawing ends before Run
    // returns.
    struct Report {
      Work& work;
      const char* format;
    } report{*this, format};
    const auto styles = std::make_unique<PX_STYLES>();
    PX_DRAWPARAM look = plot::LookOf(run.environment, run.drawing.info->styles, *styles);
    look.space = KoGetSpace();
    look.abortContext = &report;
    look.abort = [](void* context, int percent) {
      const Report& report = *static_cast<Report*>(context);
      const bool isDrawn = percent == 100;  // and is packed now
      report.work.state = isDrawn ? "お待ちください"_sj : platform::Format(report.format, percent);
      report.work.window->Refresh();
      // The drawing keeps the thread busy, so clicks are handled only here. Without this the
      // cancel button would stay dead and isStopped could not change.
      QApplication::processEvents();
      return report.work.isStopped ? 1 : 0;
    };
    window->window()->setProperty("isWorking", true);
    const Result result = draw(look);
    window->window()->setProperty("isWorking", false);
    return result;
  }
};

Result WritePdf(PrintRun& run, const std::filesystem::path& file) {
  Work work{"出力開始します"_sj};
  Dialog window(run.Caption(),
                {Note(run.PrinterName()), Note([&] { return work.state; }), Button(kCancel, "ｷｬﾝｾﾙ"_sj)});
  work.window = &window;
  window.On(kCancel, [&] { work.Stop(); });
  // Stands when the window closes before the timer has fired.
  Result result = Result::Stopped;
  // Fires once the event loop of window.Run is going, so the window is there before the drawing
  // takes the thread.
  QTimer::singleShot(0, window.window(), [&] {
    result = work.Run(run, "出力中   %d%%"_sj, [&](const PX_DRAWPARAM& look) {
      return plot::WritePdf(run.drawing, look, run.Paper(), run.Placement(), file);
    });
    window.End(1);
  });
  window.Run();
  return result;
}

// The name of the PDF file; empty when the user takes his order back.
std::string AskForFile(const PrintRun& run) {
  // The name suggested is that of the drawing file without its extension, in the same folder; a
  // drawing without a file name falls back on its title.
  const std::filesystem::path drawing = platform::PathOf(platform::FieldText(run.drawing.info->fileName));
  std::string suggested = platform::NameOf(drawing.stem());
  if (suggested.empty()) suggested = platform::FieldText(run.drawing.info->texts[kTextDrawingName]);  // not saved yet
  if (!suggested.empty()) suggested = platform::AsFileName(suggested) + ".pdf";
  const auto files = platform::AskForFiles("PDFファイルの保存"_sj, "PDFファイル (*.pdf)"_sj, platform::FileWish::Save,
                                           suggested, platform::NameOf(drawing.parent_path()));
  if (files.empty()) return {};
  return files.front();
}

// What keeps the drawing from the paper is said here.
bool Succeeds(PrintRun& run, Result result, const std::string& file) {
  // There is no default: a new Result would come out as false without a word to the user.
  switch (result) {
    case Result::Done: return true;
    case Result::Stopped: platform::Ask(0, "中止します"_sj, run.Caption()); break;
    case Result::OutsidePaper: plot::ShowMessage(320); break;
    case Result::NotWritten:
      run.Log().Error(file);
      plot::ShowMessage(80, file + "\nに書き込めません。"_sj);
      break;
  }
  return false;
}

bool SendToPrinter(PrintRun& run, const std::string& file) {
  const std::string title(platform::FieldText(run.drawing.info->texts[kTextDrawingName]));
  const platform::PrintResult sent = run.Print(run.PrinterName(), platform::PathOf(file), title);
  // Job 0 means that nothing was queued; the reason goes to the log and to the user.
  if (sent.job != 0) return true;
  run.Log().Error(sent.reason);
  plot::ShowMessage(80, sent.reason);
  return false;
}

}  // namespace

plot::Placement PrintRun::Placement() {
  // Scale 0 stands for fitting the paper. Otherwise the ratio multiplies the drawing's scale: 0.5
  // with a PaperScale of 0.02 gives 0.01.
  plot::Placement placement{.scale = fits != 0 ? 0 : ratio * plot::PaperScale(drawing),
                            .centresRange = isCentred != 0,
                            .fitsPrintableArea = environment.Whole("PAPERFITFG") != 0};
  // Divided by the paper scale to get drawing units: a DEAD_SPACE of 5 at a PaperScale of 0.02
  // becomes 250.
  const double dead =
      environment.Whole("DEAD_FLAG") == 1 ? environment.Real("DEAD_SPACE") / plot::PaperScale(drawing) : 0;
  // A range that was picked wins over the dead margin. Without one the margin trims the sheet on
  // all four sides; y grows upwards, so the top is lowered and the bottom raised. With neither,
  // the range stays unset.
  if (hasRange != 0) {
    placement.range = range;
  } else if (dead > 0) {
    const DRECT sheet = plot::SeenSheet(drawing);
    placement.range = {sheet.left + dead, sheet.top - dead, sheet.right - dead, sheet.bottom + dead};
  }
  if (hasOrigin != 0) placement.centre = origin;
  return placement;
}

bool Print(PrintRun& run) {
  const bool toFile = run.PrinterName() == platform::kPdfFile;
  // Qt deletes the file along with this object, so it has to live until SendToPrinter has
  // returned.
  QTemporaryFile passing;  // to the printer
  std::string file;
  if (toFile) {
    file = AskForFile(run);
    if (file.empty()) return false;
  } else if (passing.open()) {
    file = platform::FromQt(passing.fileName());
  }
  const plot::Log log = run.Log();
  log.Line("接続先   : "_sj + run.PrinterName());
  log.Begin(run.PaperName());
  // Nothing goes to the printer unless the PDF was written, and a PDF the user asked for is never
  // sent on. The log is closed either way.
  const bool printed =
      Succeeds(run, WritePdf(run, platform::PathOf(file)), file) && (toFile || SendToPrinter(run, file));
  log.End();
  return printed;
}

void ShowPreview(PrintRun& run) {
  QLabel box;
  box.setFixedSize(kPreviewSize, kPreviewSize);
  box.setAlignment(Qt::AlignCenter);
  const QSize size = plot::PreviewSize(run.Paper(), kPreviewSize);
  // Turns the button from cancel into close once the picture is there. Unlike the window of
  // WritePdf, this one stays open after the drawing.
  bool isDone = false;
  Work work{"出力開始"_sj};
  Dialog window(run.Caption(),
                {Note([&] { return work.state; }), Note(platform::Format("X=%5d  Y=%5d", size.width(), size.height())),
                 Own(900, box), Button(kCancel, [&] { return std::string(isDone ? "終了"_sj : "ｷｬﾝｾﾙ"_sj); })});
  work.window = &window;
  window.On(kCancel, [&] { work.Stop(); });
  QTimer::singleShot(0, window.window(), [&] {
    QImage picture;
    const Result result = work.Run(run, "%d%%", [&](const PX_DRAWPARAM& look) {
      return plot::DrawPreview(run.drawing, look, run.Paper(), run.Placement(), kPreviewSize, picture);
    });
    // The user has closed the window himself, so there is neither a message nor a picture.
    if (result == Result::Stopped) return;
    if (!Succeeds(run, result, {})) return window.End(kCancel);
    isDone = true;
    work.state = "OK";
    box.setPixmap(QPixmap::fromImage(picture));
    window.Refresh();
  });
  window.Run();
}
