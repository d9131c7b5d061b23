// Where the user left the main window and its panels; kept from one start to the next when the settings want it.
#pragma once

class CMainFrame;

bool RestoreWindowLayout(CMainFrame& window);  // false: none is kept
void KeepWindowLayout(const CMainFrame& window);
