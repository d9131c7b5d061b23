// Puts an update into the folder of the program: whole, or not at all.
#pragma once

#include <functional>
#include <stdexcept>

#include "description.h"

// The version that an installed program tells; empty when there is none.
std::string InstalledVersion(const std::filesystem::path& program);
bool Suits(const std::string& update, const std::string& installed);

// 1 to 15, by the icon in the program's folder; -1: none of these.
int EditionOf(const std::filesystem::path& program, const UpdateDescription& update);

struct UpdateFailed : std::runtime_error {  // what() is for the user
  UpdateFailed(std::string_view text, const char* title) : std::runtime_error(std::string(text)), caption(title) {}
  const char* caption;
  bool wantsOtherFolder = false;
};

void CheckProgram(const std::filesystem::path& program, const UpdateDescription& update);  // throws UpdateFailed

// Throws UpdateFailed; the program then stands as it was. `askForDisk` puts in the one of that number, or gives up.
void Install(const UpdateDescription& update, const std::filesystem::path& source, const std::filesystem::path& program,
             const std::function<bool(int disk)>& askForDisk);
