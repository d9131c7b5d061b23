// Where the user left the main window and its panels; kept from one start to the next when the settings want it.
#pragma once

class QMainWindow;

void RestoreWindowLayout(QMainWindow& window);
void KeepWindowLayout(const QMainWindow& window);
