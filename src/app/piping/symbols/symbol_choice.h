// What symbols are placed from: groups of a system each, what the user chose in them, and how it is to look.
#pragma once

#include <array>

#include "lib/parts/part_group.h"
#include "lib/piping/masters.h"

inline constexpr const char* kPipeSymbols = "Psymbl.ini";
inline constexpr const char* kDoubleLineSymbols = "Psymbl_w.ini";  // what the user chose last there

struct SymbolLook {  // of the symbols of one system
  struct Own {       // in place of the symbol's own
    int on = 0, value = -1;
    int Value() const { return on != 0 ? value : -1; }
  };
  Own colour, lineWidth, noteColour, lineType, layer;  // layers count from 1
  int method = 0;                                      // PlacingSteps::Method
};

// What stands in the settings for each of them begins with its word.
inline constexpr std::array<const char*, 14> kSymbolSystems = {
    "一般"_sj,     "上水"_sj, "上水付属"_sj, "下水"_sj,     "下水付属"_sj, "桝"_sj,       "ガス"_sj,
    "ガス付属"_sj, "空調"_sj, "空調付属"_sj, "上水複線"_sj, "下水複線"_sj, "ガス複線"_sj, "空調複線"_sj};

class SymbolChoice {
 public:
  std::optional<PartGroup> group;
  std::string code;  // of the symbol; empty: none yet
  int isReversed = 1;
  int keepsPlace = 0;  // where the chosen symbol is gone, the one in its place in the list follows
  int isDouble = 0;
  std::array<SymbolLook, kSymbolSystems.size()> looks;
  std::string kind, size;  // of its pipe; of a manhole its standard is the kind
  int level = 0;

  bool Open(const std::string& name);  // false: there is no such group
  void OpenForm();                     // after isDouble was changed: the symbol stays
  const char* File() const { return isDouble != 0 ? kDoubleLineSymbols : kPipeSymbols; }
  const MasterPart* Part() const { return group ? group->Find(code) : nullptr; }
  SymbolLook& Look() { return looks[system_]; }
  const SymbolLook& Look() const { return looks[system_]; }
  std::span<const int> Methods() const;  // that its symbols can be placed by
  bool IsGeneral() const { return type_ == "DEFAULT" || type_.empty(); }
  bool IsManhole() const { return type_ == "AQUX_M"; }
  int Systems() const;  // of pipes that may carry its symbols: a bit each

  std::vector<std::string> Kinds() const;
  std::vector<std::string> Sizes() const;
  void Take(const std::string& chosen);  // a symbol, with the pipe that it had last
  void CheckPipe();                      // after its kind or size were changed
  void Keep() const;                     // what it has now

  piping::SymbolData Data() const;

 private:
  std::span<const PipeKind> PipeKinds() const;
  std::string PipeFile() const { return group->Get("DIR") + "/Symini.ini"; }

  PipingMasters masters_;
  std::size_t system_ = 0;
  std::string type_;
};
