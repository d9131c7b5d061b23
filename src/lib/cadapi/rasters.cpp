// Scanned sheets: raster elements of the active drawing.
#include "lib/cadapi/transport.h"

namespace {

// The block comes by value, so a caller names just the fields its operation needs; the others are
// zero and the view is filled in here. What the handler writes into the block itself is lost on
// return, and results come back through the pointers in it or as the answer.
int SendRaster(KO_RSTR_BLOCK block) {
  block.view = ActiveView();
  return Send(KOMSG_RSTR, 0, &block);
}

}  // namespace

int VtRst_ADDRSTR(const void* file, int length, int) {
  return SendRaster({.operation = KO_RSTR_ADD, .data = file, .length = length});
}

int VtRst_MAKE(double dotsPerInch) { return SendRaster({.operation = KO_RSTR_MAKE, .resolution = dotsPerInch}); }
// A null element deletes all sheets, so a lookup that failed must not be passed on unchecked.
int VtRst_DELRSTR(PX_NODE* element) { return SendRaster({.operation = KO_RSTR_DELETE, .element = element}); }
int VtRst_CHKRSTR() { return SendRaster({.operation = KO_RSTR_COUNT}); }
int VtRst_DSPRATR() { return SendRaster({.operation = KO_RSTR_COUNT2}); }
int VtRst_SYSINFO(PX_ELEMENT* raster) { return SendRaster({.operation = KO_RSTR_INFO, .record = raster}); }
int VtRst_ExpandRstrData(PX_ELEMENT* raster) { return SendRaster({.operation = KO_RSTR_EXPAND, .record = raster}); }

// Builds its own block, because the error code is a field of the block and would vanish with the
// copy in SendRaster. The error is written on success too, and is 0 if the handler leaves the
// field alone, so the pointer must not be null.
int VtRst_CompressRstrData(PX_NODE* element, std::int32_t* error) {
  KO_RSTR_BLOCK block{.view = ActiveView(), .operation = KO_RSTR_COMPRESS, .element = element};
  const int answer = Send(KOMSG_RSTR, 0, &block);
  *error = block.error;
  return answer;
}

// ---- between the drawing and the pixels ----

int VtDrawToRstr(DPOINT* point) { return SendRaster({.operation = KO_RSTR_TO_PIXEL, .point = point}); }
int VtRstrToDraw(DPOINT* point) { return SendRaster({.operation = KO_RSTR_TO_DRAWING, .point = point}); }

int VtGetActualRstrRange(DPOINT* corner, DPOINT* oppositeCorner) {
  return SendRaster({.operation = KO_RSTR_CLIP, .point = corner, .oppositeCorner = oppositeCorner});
}

// The unnamed parameters are ignored: just the element, the rectangle and the output travel.
int VtRst_GETDATA(PX_NODE* raster, int left, int top, int right, int bottom, int, void* output, int, int) {
  KO_RSTR_CUT_BLOCK cut{.x1 = left, .y1 = top, .x2 = right, .y2 = bottom, .output = output};
  return SendRaster({.operation = KO_RSTR_GET_DATA, .element = raster, .cut = &cut});
}

int VtRst_GETDATAEXT(int x1, int y1, int x2, int y2, int originX, int originY, int width, int height, const void* bits,
                     double angle, double factor, void* output, double factorX, double factorY) {
  // Filled by position, so the order must stay that of KO_RSTR_CUT_BLOCK; two swapped neighbours
  // of one type would still compile.
  KO_RSTR_CUT_BLOCK cut{x1, y1, x2, y2, originX, originY, width, height, bits, angle, factor, output, factorX, factorY};
  return SendRaster({.operation = KO_RSTR_CUT, .cut = &cut});
}
