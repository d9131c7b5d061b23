// How lines look, as settings and records say it: -1 means as the user draws at the moment.
#pragma once

#include "lib/shared/element_tree.h"
#include "lib/shared/settings_file.h"

struct Look {
  int layer = -1;  // from 1 on
  int colour = -1;
  int type = -1;
  int width = -1;
};

Look Resolved(Look look);  // to what -1 means now
PX_ELEMENT WithLook(PX_ELEMENT element, const Look& look);

// What is drawn anew looks as it stood, also where the user changed that. Pieces of one kind look alike: so many tags
// in a row belong to one.
void KeepLook(ElementTree& drawn, const ElementTree& stood, int tagsOfKind);

SettingsFile ArchitectureSettings();
void NameArchitectureLayer(int layer, const std::string& name);  // from 1 on; keeps the name that the user gave
