// How drawings are put on paper: the settings that a file keeps, by the names that it gives them.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "lib/records/drawing_info.h"
#include "platform/text.h"

namespace plot {

inline constexpr const char* kOwnWidth = "表示"_sj;        // the colour's lines are as wide as they are shown
inline constexpr const char* kDefaultWidth = "ﾃﾞﾌｫﾙﾄ"_sj;  // the drawing's own width
inline constexpr int kBlackPen = 16;                       // what would be white on paper takes this colour

class Environment {
 public:
  enum File { kPrinter, kRaster };

  // The factory values. Line types, widths and colours are those of the drawing.
  Environment(File file, const PX_DBHEAD& drawing);

  bool IsOfRasters() const { return file_ == kRaster; }

  void Read(std::string_view text);  // what it does not name has its factory value
  std::string Write() const;

  // The fields of a value, as they stand behind its name. They stay where they are, also when a file is read.
  int& Whole(const std::string& key, std::size_t field = 0) { return std::get<int>(values_.at(key).at(field)); }
  double& Real(const std::string& key, std::size_t field = 0) { return std::get<double>(values_.at(key).at(field)); }
  std::string& Text(const std::string& key, std::size_t field = 0) {
    return std::get<std::string>(values_.at(key).at(field));
  }

  void TakeColours(const PX_STYLES& styles);  // each colour its own, white ones black
  void TakeLineTypes(const PX_STYLES& styles);
  void TakeWidths(const PX_STYLES& styles);

 private:
  using Value = std::variant<int, double, std::string>;
  struct Line;
  struct Place;
  static const Line kLines[];
  static const std::map<std::string, Place, std::less<>>& Places(File file);

  void SetFactoryValues();
  void Set(const Place& place, std::string_view text);
  std::string TextOf(const Line& line, const std::string& key) const;

  File file_;
  PX_STYLES styles_;
  std::map<std::string, std::vector<Value>> values_;
  std::string drivers_;  // sections about plotters, which pass through
};

}  // namespace plot
