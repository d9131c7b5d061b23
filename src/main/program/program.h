// The whole program behind one call, so that tests start the same one that users do.
#pragma once

// Runs the program until its main window has closed; what main() returns.
int RunProgram(int argc, char** argv);
