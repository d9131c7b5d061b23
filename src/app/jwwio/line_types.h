// Which line type of a drawing stands for which one of JWW files: "JwwLtype.ini", the user's over the program's.
#pragma once

#include "lib/exchange/jww/profile.h"

jww::LineTypeMap ReadLineTypes(bool isFactory = false);
void EditLineTypes();
