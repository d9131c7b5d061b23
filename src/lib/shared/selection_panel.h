// The selection that editing commands begin with: the user clicks elements or frames, adds and removes, narrows it down
// to kinds, colours and line types, and finishes or cancels. What is chosen is highlighted, also afterwards.
#pragma once

#include <vector>

#include "lib/cadapi/cadapi.h"

// `options` are the ways to choose: the state of the panel before, and what the user made of it. A way that
// `search.relations` lacks cannot be chosen.
enum KO_SELECT : int {
  KO_SELECT_INSIDE = 1,    // frames take what lies wholly within
  KO_SELECT_CROSSING = 2,  // frames take what they cross
  KO_SELECT_SINGLE = 8,    // each click takes an element
};

// The mark is the caller's. Null: nothing was chosen; when the user cancelled, `error` is -1; when another
// command takes the place of this one, -2.
PX_MARK* KoSEL_PBOX2(const PX_SEARCH& search, int* options, int* error);
// Texts; with PX_KIND_GROUP also those in groups, with PX_KIND_GROUP2 those in dimensions.
PX_MARK* KoSEL_PBOX_TextAttr(const PX_SEARCH& search, int* options, int* error);
// With bit 0 the panel shows little, and the first frame or click that finds something ends the selection.
PX_MARK* KoSEL_PBOX2_Ex(const PX_SEARCH& search, int* options, int* error, int bits, const KO_WANTED& isWanted = {});
PX_MARK* KoSEL_PBOX(const PX_SEARCH& search);

// ---- for other panels that let him choose ----

const char* ChoosingPrompt(bool oneByOne, bool hasCorner);  // of the frame
// What an area holds, or the whole drawing; nothing on locked layers.
std::vector<PX_NODE*> FindWanted(const DRECT* area, const PX_SEARCH& search, const KO_WANTED& isWanted);
void TakeInto(PX_MARK* chosen, PX_NODE* element, bool removes);  // or out of it, with its highlight
