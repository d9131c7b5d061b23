// Elements that are only shown, over the active drawing, and never stored.
#include "lib/cadapi/transport.h"

namespace {

// Result is how the answer is read: a number for most operations, an element pointer for those
// that hand one back, which an int could cut short.
template <class Result = int>
Result SendTemp(KO_TEMPDB_BLOCK block) {
  block.view = ActiveView();
  return Send<Result>(KOMSG_TEMP_DB, 0, &block);
}

}  // namespace

int VtTempDBCreate() { return SendTemp({.operation = KO_TEMPDB_CREATE}); }
int VtTempDBDestroy() { return SendTemp({.operation = KO_TEMPDB_DESTROY}); }
int VtTempDelAll() { return SendTemp({.operation = KO_TEMPDB_DELETE_ALL}); }
int VtTempDelElement(PX_NODE* element) { return SendTemp({.operation = KO_TEMPDB_DELETE, .element = element}); }
int VtTempDisplay() { return VtTempDispCol(-1); }
int VtTempDispCol(int colour) { return SendTemp({.operation = KO_TEMPDB_SHOW_ALL, .colour = colour}); }

int VtTempDispOne(PX_NODE* element, int colour) {
  return SendTemp({.operation = KO_TEMPDB_SHOW, .colour = colour, .element = element});
}

// Works on a copy, as the conversion to database units happens in place and the caller's record
// must stay as it is. SetMarkSizes comes first and so sees the record still in input units.
PX_NODE* VtTempAddElement(const PX_ELEMENT* record) {
  PX_ELEMENT copy = *record;
  SetMarkSizes(copy);
  KoCalcElmInputScaleInp2Db(&copy);
  return SendTemp<PX_NODE*>({.operation = KO_TEMPDB_ADD, .record = &copy});
}

// Unlike adding, this leaves the mark sizes as the record has them. The element pointer that comes
// back is reduced to 1 or 0.
int VtTempChgElement(PX_NODE* element, int, const PX_ELEMENT* record) {
  PX_ELEMENT copy = *record;
  KoCalcElmInputScaleInp2Db(&copy);
  return SendTemp<PX_NODE*>({.operation = KO_TEMPDB_CHANGE, .element = element, .record = &copy}) != nullptr;
}

PX_NODE* VtTempReadElement(PX_NODE* element, int mode, PX_ELEMENT* record) {
  PX_NODE* const read =
      SendTemp<PX_NODE*>({.operation = KO_TEMPDB_READ, .element = element, .mode = mode, .record = record});
  // Converted to input units only after a successful read; otherwise whatever the caller's record
  // held before would be scaled.
  if (read != nullptr) KoCalcElmInputScaleDb2Inp(record);
  return read;
}

PX_MARK* VtTempMakeMark() { return VtExtrMakeMark(Send<PX_DB*>(KOMSG_GET_TEMP_MARK)); }
