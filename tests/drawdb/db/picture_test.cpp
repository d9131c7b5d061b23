/*
 * Follows the count of holders of one raster picture through two drawings: appending, copying,
 * changing, deleting, undo and redo. The creator's own hold lasts to the end, where
 * PXioFreePicture gives it up.
 */
#include "lib/drawdb/db/picture.h"

#include "drawing.h"
#include "lib/drawdb/db/store.h"

// Whoever holds the picture shows in the count; the sanitizers find what is freed too early or never.
TEST(Picture, StaysAsLongAsAnyoneShowsIt) {
  PX_PICTURE* picture = PXioCreateRaster(3, 2, {0x80, 0, 0x40, 0});
  PX_ELEMENT raster = Empty(PX_TYPE_RASTER);
  raster.picture = picture;
  PX_ELEMENT empty = Empty(PX_TYPE_RASTER);
  {
    Drawing other;
    Drawing drawing;
    PXioUndoFgSet(&drawing, 1);
    PX_NODE* node = PXioAppendElement(&raster, &drawing);
    PXioAppendElement(&raster, &drawing);
    EXPECT_EQ(picture->holders, 2);  // a drawing counts its own records

    PX_ELEMENT copy{};
    PXioReadElement(node, 0, &copy, &drawing);
    PXioAppendElement(&copy, &other);
    EXPECT_EQ(picture->holders, 3);
    PXioAllDeleteElement(&other);
    EXPECT_EQ(picture->holders, 2);

    PXioMakUndoPass(&drawing);
    PXioChangeElement(node, &empty, &drawing);
    PXioDeleteElement(drawing.store->elements.last, &drawing);
    PXioMakUndoPass(&drawing);
    EXPECT_EQ(picture->holders, 2);  // undo would bring both back
    PXioUndoStep(&drawing);
    EXPECT_EQ(node->record.picture, picture);
    PXioRedoStep(&drawing);
    // After the redo only the undo records still hold the picture, so clearing them leaves the
    // creator alone.
    PXioClearUndoElement(&drawing);
    EXPECT_EQ(picture->holders, 1);

    PXioUndoFgSet(&drawing, 0);
    PXioMemChangeElement(node, &raster, &drawing);
    EXPECT_EQ(picture->holders, 2);
    // Replacing the picture by itself must neither count it twice nor let it go in between.
    PXioMemChangeElement(node, &raster, &drawing);
    PXioDeleteElement(node, &drawing);
    EXPECT_EQ(picture->holders, 1);
    // This hold is left for the drawing's destructor to give up.
    PXioAppendElement(&raster, &drawing);
  }
  EXPECT_EQ(picture->holders, 1);
  EXPECT_EQ(PXioFreePicture(picture), 1);
}
