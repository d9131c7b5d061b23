// What wires, conduits and earths there are, and the words for notes: files of the folder "senkan" of the masters.
#pragma once

#include <string>
#include <vector>

struct SizedKind {
  std::string name;
  std::vector<std::string> sizes;
};

struct WireLists {
  std::vector<SizedKind> wires, conduits;
  std::vector<std::string> earths;

  static WireLists Read();  // tells what is missing, and goes on without it
};

std::vector<std::string> NamesOf(const std::vector<SizedKind>& kinds);
std::vector<std::string> SizesOf(const std::vector<SizedKind>& kinds, const std::string& name);  // or of the first

bool ChooseNote(std::string& note);  // 注記選択; false: cancelled
