// Whoever clicks twice on one place means one figure.
#pragma once

#include <span>
#include <vector>

struct PX_NODE;

// What stands before these last elements of the drawing, when it is the same as they are; else nothing.
std::vector<PX_NODE*> DrawnBefore(std::span<PX_NODE* const> last);
