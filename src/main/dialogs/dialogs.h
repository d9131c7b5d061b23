// The windows of the main program, a file for each.
#pragma once

void SetUpGrid();
