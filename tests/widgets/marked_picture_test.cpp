// A part of a drawing as a picture for others.
#include "lib/widgets/marked_picture.h"

#include "../drawdb/db/drawing.h"
#include "../picture.h"
#include "platform/canvas.h"

TEST(MarkedPicture, ShowsTextsInTheFaceThatIsSeenAndPrinted) {
  Drawing drawing;
  for (const char* font : {"VectorFont", "ＭＳ ゴシック"_sj}) {
    PX_ELEMENT text = Text(0, 0, "一"_sj);
    platform::CopyText(text.text.font, font);
    text.text.height = 100;
    MarkedPicture shown{
        .drawing = &drawing, .mark = PXioCreateMark(&drawing), .area = {-100, 200, 200, -100}, .size = {300, 300}};
    shown.colourOf.fill(7);
    PXioSetMark(PXioAppendElement(&text, &drawing), shown.mark);
    Picture picture(300, 300);
    platform::Canvas canvas(picture);
    DrawMarked(shown, 0, canvas);
    canvas.Flush();
    EXPECT_GT(picture.Ink().height(), 3) << font << ": a stroke's line is thin";
    PXioDestroyMark(shown.mark);
  }
}
