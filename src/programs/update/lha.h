#pragma once

#include <filesystem>
#include <functional>
#include <string>

// Gives each file of an LHA archive, whole and checked; names are code page 932. Says what is wrong, empty when
// nothing.
std::string ReadArchive(const std::filesystem::path& path,
                        const std::function<void(const std::string& name, const std::string& bytes)>& take);
