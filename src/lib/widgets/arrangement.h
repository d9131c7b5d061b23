// How rows stand in a window.
#pragma once

#include "lib/widgets/widgets.h"

namespace rows {

// Puts them below each other. Captions have a column of their own.
void LayOut(QWidget& owner, const std::vector<Row>& rows);

// Once the captions stand: boxes below each other have theirs equally wide, and rows of the same make form a table.
void Align(const std::vector<Row>& rows);

}  // namespace rows
