// Small windows beside the main one that show the drawing in front: the overview its whole sheet, the magnifier what
// lay around the cursor when it was opened. Both follow what is drawn, and the mouse works in them.
#pragma once

void ShowOverview(bool isShown);
void ToggleOverview();
bool IsOverviewShown();

void ShowMagnifier();
void HideMagnifier();
void ToggleMagnifier();
bool IsMagnifierShown();

void HideSideViews();     // both, with the last drawing
void OutdateSideViews();  // the drawing has changed
void UpdateSideViews();   // its window was painted: what hovers over it is another, or it shows another part
