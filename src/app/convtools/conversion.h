// Drawings from one kind of file to another.
#pragma once

#include <filesystem>
#include <string>

// False when it fails; for drawings that cannot be read this is said. Notes tell the rest, a line each. A kind is that
// of its ending.
bool Convert(const std::string& source, const std::string& target, std::string& notes);

std::string KindOf(std::string_view path);                               // "KCF"
std::string WithEnding(std::string_view path, std::string_view ending);  // ".jww" instead of its own
std::string NameIn(std::string_view path);                               // behind its folder
bool IsThere(const std::string& path);
