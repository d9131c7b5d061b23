// "info.txt", which comes with an update: what the windows say, what it suits, and its files.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

struct UpdateFile {
  int disk = 1;
  bool isArchive = false;
  std::string name;    // beside the description
  std::string folder;  // below the program's
};

struct UpdateDescription {  // texts in code page 932
  std::string editions[15];
  std::string folder;  // where the program is expected
  std::string version;
  std::string greeting;
  std::string ini = "NULL";  // of an older program; "NULL": any that is known
  std::string startNotes[2], folderNotes[2], targetNote;
  std::string editionKeys[15];
  std::vector<UpdateFile> files;
};

std::optional<UpdateDescription> ReadUpdateDescription(const std::filesystem::path& path);
