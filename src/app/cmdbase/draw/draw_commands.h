// The commands that draw figures, each in the file of its name.
#pragma once

#include <memory>

class CCmdBase;

std::unique_ptr<CCmdBase> MakeLineCommand();
std::unique_ptr<CCmdBase> MakeCircleCommand();
