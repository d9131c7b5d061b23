// Quantities taken off a drawing: rows of material with a length or a number, and the files that keep them.
#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

struct TakeoffRow {
  enum Unit { PIECES, METRES, SHEETS };
  std::string code;
  std::string name;
  std::string size;  // 規格
  Unit unit = PIECES;
  double amount = 0;
  std::string layer{};
  int lineType = 0;
  int colour = 7;
  int lineWidth = 0;

  bool IsRun() const { return code.starts_with("10"); }  // of wires or pipes: they have a line to show
};

std::string AmountText(const TakeoffRow& row);  // as people read it: metres with one decimal
const char* UnitText(TakeoffRow::Unit unit);

// Collects: what has one key is one row.
class Takeoff {
 public:
  void Add(const std::string& key, const TakeoffRow& row, int rank = 0);
  std::vector<TakeoffRow> Rows() const;  // by rank, then as they first came

 private:
  std::vector<TakeoffRow> rows_;
  std::vector<int> ranks_;
  std::unordered_map<std::string, std::size_t> places_;
};

struct TakeoffLimits {  // of what is read, in bytes; plug-ins differ in them
  std::size_t code;     // exactly so many; 0: any
  std::size_t name;
  std::size_t size;
  std::size_t ownSize;  // of symbols that the user named himself: "400100000000"
  std::size_t layer;
};
void Shorten(TakeoffRow& row, const TakeoffLimits& limits);  // so that it can be read again
// Rows that break a rule are left out. Nothing: the file cannot be read.
std::optional<std::vector<TakeoffRow>> ReadTakeoff(const std::filesystem::path& file, const TakeoffLimits& limits);
bool WriteTakeoff(const std::filesystem::path& file, std::span<const TakeoffRow> rows);
