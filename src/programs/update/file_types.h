#pragma once

#include <filesystem>
#include <string>

// So that a double click on a drawing starts the program: for this user, by the desktop's conventions.
void RegisterFileTypes(const std::filesystem::path& program, const std::string& description);
