// Symbols of piping belong to a system, and most of them to a pipe: its kind, size and level go with each, until the
// user says otherwise. What a group holds tells which of this it has, and how its symbols can be placed.
#pragma once

#include "lib/parts/part_choice.h"
#include "lib/piping/masters.h"

inline constexpr const char* kPipeSymbols = "Psymbl.ini";
inline constexpr const char* kDoubleLineSymbols = "Psymbl_w.ini";  // what the user chose last there

// Each has a look of its own. What stands in the settings for it begins with its word.
inline constexpr std::array<const char*, 14> kSymbolSystems = {
    "一般"_sj,     "上水"_sj, "上水付属"_sj, "下水"_sj,     "下水付属"_sj, "桝"_sj,       "ガス"_sj,
    "ガス付属"_sj, "空調"_sj, "空調付属"_sj, "上水複線"_sj, "下水複線"_sj, "ガス複線"_sj, "空調複線"_sj};

class SymbolPipe {
 public:
  explicit SymbolPipe(PartChoice& symbol) : symbol_(symbol) {}

  int isDouble = 0;
  std::string kind, size;  // of a manhole its standard is the kind
  int level = 0;

  bool Open(const std::string& group);  // with the pipe that its symbol had last; false: there is none of that name
  void OpenForm();                      // after isDouble was changed: all else stays
  void TakeSymbol();                    // after another may have been chosen: manholes have a standard each
  void Check();                         // after kind or size were changed
  bool Follow(const piping::PipeData& pipe);  // takes its kind and size; false: nothing changed
  void Keep() const;                          // as what the symbol had last

  std::span<const int> Methods() const;  // that its symbols are usually placed by
  bool IsGeneral() const { return type_ == "DEFAULT" || type_.empty(); }
  bool IsManhole() const { return type_ == "AQUX_M"; }
  bool StandsOnWalls() const { return !IsGeneral() && !IsManhole() && !type_.ends_with('F'); }  // else it lies in pipes
  int Systems() const;  // of pipes that may carry its symbols: a bit each
  std::vector<std::string> Kinds() const;
  std::vector<std::string> Sizes() const;

  piping::SymbolData Data() const;

 private:
  void Recall(const char* key, std::string& text) const;  // what the symbol had last
  std::string StandardOfItsName() const;
  std::span<const PipeKind> PipeKinds() const;
  const char* File() const { return isDouble != 0 ? kDoubleLineSymbols : kPipeSymbols; }
  std::string PipeFile() const { return symbol_.group->Get("DIR") + "/Symini.ini"; }

  PartChoice& symbol_;
  PipingMasters masters_;
  std::string type_;
  std::string taken_;  // the code of the symbol to which the standard belongs
};
