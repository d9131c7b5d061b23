// Where panel boxes are shown: docked in the application panel, or floating over the drawing.
#pragma once

#include <QSize>

#include "main/panels/panel_box.h"

bool ShowInAppPanel(PanelBox& box);  // false when there is no application panel yet
PanelBox* BoxInAppPanel();           // null while it is empty
void EmptyAppPanel();

void ShowFloating(PanelBox& box, QSize size);
