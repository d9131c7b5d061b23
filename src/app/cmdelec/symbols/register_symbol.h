// シンボル登録: Haichi with "/ADD".
#pragma once

#include "lib/shared/plugin_frame.h"

std::unique_ptr<CCmdBase> MakeSymbolRegistration();
