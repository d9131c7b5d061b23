// Questions about pipes that the user answers in the drawing. Ask before an edit begins: it takes back what it did when
// it has to wait.
#pragma once

#include "lib/piping/network.h"

// He clicks nearer to the one that he means. Nothing: he took neither, or the command is to end.
std::optional<PX_NODE*> ChooseOfTwo(PX_NODE* a, PX_NODE* b, const char* prompt);
