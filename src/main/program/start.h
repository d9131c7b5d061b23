// The stages in which the program starts and ends, also in tests.
#pragma once

#include <memory>
#include <string>

#include "main/window/main_frame.h"

// Before there is a window. 0 to go on, 1 when a running copy has taken over, -1 when that does not answer.
int StartSystem(const std::string& commandLine);

// Once it stands it goes on with the start: copies of dead runs, then the drawings and commands of the command line.
std::unique_ptr<CMainFrame> MakeMainFrame(const std::string& commandLine);

void EndSystem();
