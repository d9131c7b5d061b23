// How wide the characters of proportional vector fonts are. Such a font is a pair of dictionaries, one for Latin
// characters and one for Japanese ones; a text names both, "VectorPF(ABC :KAN )". They are the files "cfg/vdic_*.dat".
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

enum DictionaryKind { kLatinDictionary = 0, kJapaneseDictionary = 1 };

struct CharacterMetrics {
  double advance = 4.8;
  double gap = 1.2;
  double size = 6;   // what the others are measured in
  double pitch = 9;  // from 100 on the character keeps its height, and the rest is the gap
};

struct VectorDictionary {
  std::string shortName;  // at most 4 characters
  std::string alias;
  std::string longName;
  int kind = kLatinDictionary;
  std::unordered_map<int, CharacterMetrics>
      characters;  // by their code: one byte, or the first byte × 256 + the second
};

const std::vector<VectorDictionary>& VectorDictionaries();
std::vector<const VectorDictionary*> DictionariesOf(int kind);

// The number of the dictionary that a font name asks for; -1 when there is none.
int FindDictionary(std::string_view font, int kind);

double RaiseOf(int code);  // of a character of one byte in a column; percent of its cell's height

// The two dictionaries of a font, either may be missing. Heights and ratios are those of the text.
class VectorFont {
 public:
  VectorFont(int latin, int japanese);
  explicit VectorFont(std::string_view font)
      : VectorFont(FindDictionary(font, kLatinDictionary), FindDictionary(font, kJapaneseDictionary)) {}

  double Width(int code, double height, double ratio) const;
  double Gap(int code, int next, double height, double ratio) const;  // `next` is 0 at the end of the text
  double Height(int code, double height) const;                       // in a column
  double GapBelow(int code, double height) const;

 private:
  const CharacterMetrics* Along(int code) const;  // null where its dictionary is missing
  const CharacterMetrics* Down(int code) const;

  const VectorDictionary* latin_;
  const VectorDictionary* japanese_;
};
