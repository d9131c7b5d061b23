// How drawings of JW-CAD are to look here: "JwLoad.ini", which the program's settings name as JWLOAD.
#pragma once

#include "lib/exchange/jww/jwc.h"

jww::JwcSettings ReadJwcSettings();
int EditJwcSettings();  // 1: they were changed and stored
