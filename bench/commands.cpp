// What it costs a command to ask the main program for elements, beside the drawing database alone.
#include "bench.h"
#include "lib/shared/elements.h"
#include "lib/widgets/layer_list.h"
#include "main/server/pages.h"
#include "main/server/server.h"
#include "program.h"

namespace {

const Mark& AllLines() {
  static const Mark mark = [] {
    SwitchToCadWnd(TheProgram().full);
    Mark all(KoMARK_MAKE());
    PX_DB* const db = GetCurrentCadDb();
    for (PX_NODE* node = PXioReadElement(nullptr, 0, nullptr, db); node != nullptr;
         node = PXioReadElement(node, 1, nullptr, db)) {
      PXioSetMark(node, all.get());
    }
    return all;
  }();
  return mark;
}

void ReadAsCommand() {
  PX_ELEMENT record;
  for (PX_NODE* element : AllLines()) {
    KoGET_ELEMENT(element, 0, &record);
    bench::Use(record);
  }
}

void ReadDirectly() {
  const PX_MARK* const mark = AllLines().get();
  const PX_DB* const db = PXioGetMarkDb(mark);
  PX_ELEMENT record;
  for (PX_NODE* element = PXioGetNextMark(nullptr, mark); element != nullptr;
       element = PXioGetNextMark(element, mark)) {
    PXioReadElement(element, 0, &record, db);
    bench::Use(record);
  }
}

// The same while a detail is drawn at a scale of its own.
void ReadAtInputScale() {
  static const bool isOpen = [] {
    AllLines();
    ToggleInputScale();
    return WorkInputScale(1001, "1/10");
  }();
  bench::Use(isOpen);
  KoEnableDrawScale(1);
  ReadAsCommand();
  KoEnableDrawScale(0);
}

const PX_DB& ThreePages() {
  static const PX_DB* const drawing = [] {
    auto* const db = new PX_DB;
    PXioCreateDB(db);
    AddPage(1, 0, db);
    AddPage(2, 0, db);
    PX_ELEMENT line{};
    line.type = PX_TYPE_LINE;
    for (int i = 0; i < 100'000; ++i) {
      line.page = i % 3;
      line.layer = static_cast<std::uint16_t>(i % 50);
      PXioAppendElementEx1(&line, db);
    }
    return db;
  }();
  return *drawing;
}

void ListLayers() { bench::Use(LayersOf(ThreePages())); }

void WalkDrawing() {
  const PX_DB& db = ThreePages();
  PX_ELEMENT record;
  for (PX_NODE* node = PXioReadElement(nullptr, 0, &record, &db); node != nullptr;
       node = PXioReadElement(node, 1, &record, &db)) {
    bench::Use(record);
  }
}

const bench::Row kScaled{"read them at an input scale", 1.5, ReadAtInputScale, ReadAsCommand};
const bench::Row kLayers{"list the layers of three pages", 3, ListLayers, WalkDrawing};
const bench::Row kRow{"read a mark of 100,000 elements", 10, ReadAsCommand, ReadDirectly};

}  // namespace
