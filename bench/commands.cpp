// What it costs a command to ask the main program for elements, beside the drawing database alone.
#include "bench.h"
#include "lib/shared/elements.h"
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

const bench::Row kRow{"read a mark of 100,000 elements", 10, ReadAsCommand, ReadDirectly};

}  // namespace
