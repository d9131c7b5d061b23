#include "lib/plot/environment.h"

#include "platform/text.h"

namespace plot {

namespace {

struct Check {  // a number outside becomes the third one
  double least = -1e300, most = 1e300, otherwise = 0;
};
constexpr Check kOneOrNot{1, 1, 0};
constexpr Check kNotZero{0, 0, 1};
constexpr Check kByte{0, 255, 0};

// As files of old name the widths.
constexpr struct {
  const char* word;
  const char* shown;
} kWidthWords[] = {{"DISPLAY", kOwnWidth}, {"DEFAULT", kDefaultWidth}, {"default", kDefaultWidth}};

// Names of old for fields of several values.
constexpr struct {
  const char* key;
  std::size_t field;
  const char* now;
  std::size_t place;
} kFormerFields[] = {
    {"YOSO_SIZE", 0, "TENYOSO_SIZE", 0}, {"YOSO_SIZE", 1, "LINE_SIZE2", 0},   {"YOSO_SIZE", 2, "LINE_SIZE1", 0},
    {"YOSO_SIZE", 3, "MOJI_RATIO", 0},   {"ARROW_ANGLE", 0, "LINE_SIZE1", 1},
};

constexpr int kVersion = 4;
constexpr int kNone = -1;

// Of a raster's picture, as plotters know them.
constexpr Check kConfigure[] = {{18, 18, 6}, {0, 0, 0}, {0, 0, 4}, {1, 255, 1}, {1, 255, 8}};

enum Only { kBoth, kOnlyPrinter, kOnlyRaster };

// The sections about plotters begin with the names of their makers.
constexpr const char* kMakers[] = {"[ＹＨＰ"_sj, "[武藤工業"_sj, "[グラフテック"_sj, "[岩崎通信"_sj, "[ミマキ"_sj};

// Calls `use` with each piece. None of the signs is the second byte of a character.
template <class Use>
void Split(std::string_view text, char at, const Use& use) {
  for (std::size_t i = 0; text.data() != nullptr; ++i) {
    const std::size_t end = std::min(text.find(at), text.size());
    use(i, text.substr(0, end));
    text = end < text.size() ? text.substr(end + 1) : std::string_view();
  }
}

std::vector<std::string> Pieces(std::string_view text, char at) {
  std::vector<std::string> pieces;
  Split(text, at, [&](std::size_t, std::string_view piece) { pieces.emplace_back(piece); });
  return pieces;
}

}  // namespace

// A line of the file: a value, or words for people.
struct Environment::Line {
  const char* key;
  const char* form = nullptr;  // of its fields, each %d, %s or a real; null: the key is the whole line
  const char* factory = "";    // numbered keys may have one for each, with semicolons between
  Check check = {};
  struct {
    const char* aliases = "";  // names of old, with | between
    int first = kNone;         // the key is followed by a number
    int last = kNone;
    bool withLast = false;  // written number by number with the line before
    Only only = kBoth;
    const char* onlyWith = nullptr;  // read only when this value is not 0
    const Check* checks = nullptr;   // one for each field
  } more = {};
};

// In the order in which they are written.
const Environment::Line Environment::kLines[] = {
    {"TOLMRATE",
     "%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s",
     "100,200,300,400,600",
     {},
     {.only = kOnlyRaster}},
    {"", nullptr, "", {}, {.only = kOnlyRaster}},
    {"TOLMSAVE", "%g", "400", {}, {.only = kOnlyRaster}},
    {"", nullptr, "", {}, {.only = kOnlyRaster}},
    {"TOLMCOLLAY", "%d", "0", {}, {.only = kOnlyRaster}},
    {"", nullptr, "", {}, {.only = kOnlyRaster}},

    {"[VERSION]"},
    {"VERSION", "%d", "4"},
    {""},
    {"[環境設定]"_sj},
    {"PTERM", "%g,%g,%g", "2.5,7.5,2.5"},
    {"PMODE1", "%d", "0", {}, {.only = kOnlyPrinter}},
    {"PMODE2", "%d", "0", {}, {.only = kOnlyPrinter}},
    {"PMODE3", "%d", "0", {}, {.only = kOnlyPrinter}},
    {"PAPERFITFG", "%d", "0", {}, {.only = kOnlyPrinter}},
    {"SCALING_PTN", "%d", "1"},
    {"DEAD_FLAG", "%d", "0"},
    {"DEAD_SPACE", "%lf", "1"},
    {"Create&Select_Control", "%d", "0"},
    {""},
    {"[プロッタ名]"_sj},
    {"PLOTTER", "%s,%s,%s,%d", "WIN,,,-1"},
    {"PLOT_ROTATE", "%d", "0"},
    {"PLOT_KANJI", "%d", "0"},
    {"PLOT_OPTION", "%d", "1"},
    {"HIDE_ELEMENT", "%d", "-1"},
    {""},
    {"; 1:非漢字 0:漢字ROM使用 2:半角ROM_&_非漢字"_sj},
    {"[漢字]"_sj},
    {"漢字"_sj, "%d", "0", {}, {.aliases = "KANJI|STRING"}},
    {"PlotToReal", "%d", "0"},
    {""},
    {"[用紙種別]"_sj},
    {"種別"_sj, "%d", "1", kOneOrNot, {.aliases = "P_CLASS"}},
    {"ROLL_SET", "%d", "0"},
    {"ROLL_WIDTH", "%lf", "-1"},
    {"NESTING", "%d", "0"},
    {""},
    {"ROTATION_ORDER(HPGL2)", "%d", "0", kOneOrNot},
    {"HP-GL/2_COMMAND_EXPAND", "%d", "1"},
    {""},
    {"[要素のサイズ]"_sj},
    {"TENYOSO_SIZE", "%lf", "0.2"},
    {"MOJI_RATIO", "%lf", "0.8"},
    {""},
    {"[SPLINE]"},
    {"SPLINE_DIRECTION", "%d", "0"},
    {""},
    {"[各線端種のサイズ]"_sj},
    {"LINE_SIZE",
     "%lf,%lf",
     "3,15;0.5,0;0,0;0,0;0,0;0,0;0,0;0,0;3,15;2,1.5;0,0;0,0;0,0;0,0",
     {},
     {.first = 1, .last = 14}},
    {""},
    {"[円弧矢印修正角度]"_sj},
    {"ARROW_ANG2", "%lf", "0.4"},
    {""},
    {"[出力要素]"_sj},
    {"ADDITION_LINE", "%d", "0"},
    {"ADDITION_POINT", "%d", "0"},
    {""},
    {"[出力先]"_sj},
    {"; FILE,COM1,LPT1..."},
    {"OUT", "%d,%s", "1,プリンタポート LPT1"_sj},
    {"FILE", "%s"},
    {""},
    {"[RS232Cの設定]"_sj},
    {";ﾎﾞｰﾚｰﾄ,ﾃﾞｰﾀ長,ﾊﾟﾘﾃｨ,ｽﾄｯﾌﾟﾋﾞｯﾄ,ﾌﾛｰ制御"_sj},
    {";ﾊﾟﾘﾃｨ  0:none 1:偶数 2:奇数"_sj},
    {";ｽﾄｯﾌﾟﾋﾞｯﾄ 0:1 1:1.5 2:2.0"_sj},
    {";ﾌﾛｰ制御 0:なし 1:Xon/Xoff"_sj},
    {"RS232C", "%d,%d,%d,%d,%d", "19200,8,0,2,1"},
    {""},
    {"[線種ごとのピッチ指定]"_sj},
    {";ピッチ,実線部,実線部(短)"_sj},
    {"LTYPE",
     "%lf,%lf,%lf,%lf,%lf,%lf,%lf,%lf,%lf,%lf,%lf,%lf,%lf,%lf,%lf,%lf",
     "",
     {},
     {.first = 0, .last = kLineTypes - 1, .onlyWith = "PMODE2"}},
    {""},
    {"[出力順番]"_sj},
    {";0:指定なし 1:指定あり,..."_sj},
    {"出力順番"_sj,
     "%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d,%d",
     "0,1,2,3,4,5,6,7,8,9,10,11,12,13,14,15,16",
     {},
     {.aliases = "ORDER|OUTNUMBER"}},
    {""},
    {"[ペン番号]"_sj},
    {"; 0:色指定 1:幅指定"_sj},
    {"ペン番号"_sj, "%d", "0", {}, {.aliases = "PEN|PENNUMBER"}},
    {"ColorToPen", "%d", "", {}, {.first = 0, .last = kColours - 1, .onlyWith = "PMODE1"}},
    {"ColorToWidth", "%s", kOwnWidth, {}, {.first = 0, .last = kColours - 1, .onlyWith = "PMODE1"}},
    {""},
    {"[線幅設定]"_sj},
    {"WidthDef", "%s", "", {}, {.first = 0, .last = kLineWidths - 1, .onlyWith = "PMODE3"}},
    {""},
    {"[CHECK CIRCLE/ARC(MAKERDRIVER)]"},
    {"SIZE_CHECK", "%d", "1", kOneOrNot},
    {""},
    {"[直線近似半径]"_sj},
    {"直線近似半径"_sj, "%lf", "594.5", {}, {.aliases = "RADIUS1"}},
    {""},
    {"[円･円弧分割角度]"_sj},
    {"分割角度"_sj, "%lf", "0.5", {}, {.aliases = "DIVISION1|DIVISION_ANGLE"}},
    {""},
    {"[直線近似半径2]"_sj},
    {"直線近似半径2"_sj, "%lf", "100", {}, {.aliases = "RADIUS2"}},
    {""},
    {"[円･円弧分割角度2]"_sj},
    {"分割角度2"_sj, "%lf", "0.5", {}, {.aliases = "DIVISION2|DIVISION_ANGLE2"}},
    {""},
    {"[円弧_微小角]"_sj},
    {"DARC1", "%lf", "2"},
    {""},
    {"[円弧_微小半径]"_sj},
    {"DARC2", "%lf", "1"},
    {""},
    {"[文字回転]"_sj},
    {"CHAR_ROT_ANGLE", "%d", "0"},
    {"DRV_ROTMODE", "%d", "0"},
    {""},
    {"[ネット出力]"_sj},
    {"NET_PRN", "%d", "0"},
    {""},
    {"[レイヤ]"_sj},
    {";0:すべて 1:表示 2:指定ﾚｲﾔ"_sj},
    {"レイヤ"_sj, "%d", "1", {}, {.aliases = "LAYER|LAYER_0"}},
    {"レイヤ1"_sj, "%s", "FFFFFFFFFFFFFFFFFFFFFFFFFFFFFFFF", {}, {.aliases = "LAYER1|LAYER_1"}},
    {"レイヤ2"_sj, "%s", "FFFFFFFFFFFFFFFFFFFFFFFFFFFFFFFF", {}, {.aliases = "LAYER2|LAYER_2"}},
    {""},
    {"[LOG]"},
    {"; 0:LOG Off  1:LOG ON"},
    {"LOG", "%d", "0"},
    {""},
    {"[線端塗潰指定]"_sj},
    {"; 0:PAINT Off 1:PAINT On"},
    {"TTPAINT", "%d", "1"},
    {"TPAINTWID", "%lf", "0.5"},
    {""},
    {"[ネットワーク]"_sj},
    {"ServerName", "%s"},
    {"DriverName", "%s"},
    {"NetwareName", "%s"},
    {"PlotServerOutMode", "%d", "0"},
    {""},
    {"[円・円弧出力方法]"_sj},
    {"円・円弧出力方法"_sj, "%d", "0", {}, {.aliases = "C&A_TYPE|REVMODE"}},
    {""},
    {"[円・円弧段階分解能(標準ﾄﾞﾗｲﾊﾞ)]"_sj},
    {"円・円弧半径"_sj, "%lf", "100;200;300;400;500", {}, {.aliases = "C&A_RADIUS|R_", .first = 1, .last = 5}},
    {"円・円弧分解能"_sj,
     "%lf",
     "5;4;3;2;1",
     {},
     {.aliases = "C&A_DIVISION|REVANG_", .first = 1, .last = 5, .withLast = true}},
    {""},
    {"[偏差距離指定]"_sj},
    {"偏差距離"_sj, "%lf", "1", {}, {.aliases = "TOLERANCE|DEVIATION"}},
    {""},
    {"[円・円弧段階分解能(ﾒｰｶｰﾄﾞﾗｲﾊﾞ)]"_sj},
    {"(Maker)円・円弧分解"_sj,
     "%lf",
     "1;0;0;0;1",
     {},
     {.aliases = "(Maker)C&A_DIVISION_SWITCH", .first = 1, .last = 5}},
    {"(Maker)円・円弧半径"_sj, "%lf", "1;100;300;500;999", {}, {.aliases = "(Maker)C&A_RADIUS", .first = 1, .last = 5}},
    {"(Maker)円・円弧分解能"_sj,
     "%lf",
     "30;5;5;3;1",
     {},
     {.aliases = "(Maker)C&A_DIVISION", .first = 1, .last = 5, .withLast = true}},
    {""},
    {"[図面枠]"_sj},
    {"ZUMEN_WAKU", "%d", "2", {0, 2, 2}},
    {""},
    {"[出図縮尺]"_sj},
    {"OUT_SCALE", "%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s,%s",
     "1.00000,0.70707,0.70000,0.50000,1.41421,1.50000,0.30000,0.20000,0.10000,1.20000,1.30000,2.00000,5.00000,10.00000,"
     "25.00000,50.00000,100.00000,125.00000,250.00000,500.00000"},
    {""},
    {"[線種分解(HP-GL/GP-GL/M-GL)]"_sj},
    {"SOFT_LINE_CUT", "%d", "0", kOneOrNot},
    {""},
    {"[破線等終点側処理]"_sj},
    {"LAST_LINE_TYPE", "%d", "0", kOneOrNot},
    {""},
    {"[ペン整列 グループ階層インデックス数]"_sj},
    {"MAX_PENSORTINDEX", "%d", "50", {0, 1e300, 50}},
    {""},
    {"[用紙変更スケール計算]"_sj},
    {"PAPER_CHANG_SCALE", "%d", "0", kOneOrNot},
    {""},
    {"[User Rotation Character]"},
    {"; Max 120 Character"},
    {"User_Rot_Char", "%s", "-=ｰ()"_sj},
    {"User_Rot_Char2", "%s", "－＝ー（）～"_sj},
    {""},
    {"[Windows95/NT関連]"_sj},
    {"PORT_OPEN", "%d", "0", kOneOrNot},
    {"WINOUT32", "%d", "1", kOneOrNot},
    {""},
    {"[OLE]"},
    {"OUT_OLE_OBJECT", "%d", "0", kOneOrNot},
    {""},
    {"[HP-GL/2(Standard)]"},
    {"GLYF_MAX_POINT", "%d", "400", {0, 1e300, 200}},
    {""},
    {nullptr},  // the sections about plotters
    {"[ラスタ（ＨＰ ＲＴＬ）定数]"_sj},
    {"; length/inch"},
    {"LENpINC", "%lf", "25.4", {0, 1e300, 25.4}},
    {"; decpoint/inch"},
    {"DECpINC", "%lf", "720", {0, 1e300, 720}},
    {""},
    {"[ラスタ（ＨＰ ＲＴＬ）環境設定]"_sj},
    {"ENVMENU", "%d", "1", kNotZero},
    {"SPMENU", "%d", "0", kOneOrNot},
    {"DRVMENU", "%d", "0", kOneOrNot},
    {"RSTRINFO", "%d", "0", kOneOrNot},
    {"RASTEROUT", "%d", "1", kNotZero, {.only = kOnlyPrinter}},
    {"RASTEROUT", "%d", "0", kNotZero, {.only = kOnlyRaster}},
    {"; 0:Parity Off 1:Parity On"},
    {"PARITY", "%d", "0", kOneOrNot},
    {"64kbyte", "%d", "0", {}, {.only = kOnlyPrinter}},
    {"64kbyte", "%d", "0", {0, 4, 3}, {.only = kOnlyRaster}},
    {"RASM_DRV_POINT", "%d", "0", kOneOrNot},
    {"; 0:Vecter->Raster 1:Raster->Vecter"},
    {"OUT_ORDER", "%d", "0", kOneOrNot},
    {"; 0:Not Change 1:Change"},
    {"PEN_CHANGE", "%d", "1", kNotZero},
    {"COLOR_CHANGE", "%d", "0", kOneOrNot},
    {"; RasterColor R/G/B"},
    {"COLOR_GLAY", "%d", "0", kOneOrNot},
    {"FLONT_COLOR_RGB", "%d,%d,%d", "0,0,0", kByte},
    {"FLONT_DENSITY", "%d", "100"},
    {"BACK_COLOR_RGB", "%d,%d,%d", "255,255,255", {0, 255, 255}},
    {""},
    {"BACK_DENSITY", "%d", "0"},
    {"[ラスタ（ＨＰ ＲＴＬ）コマンド依存]"_sj},
    {"HPGL2Mode", "%d", "1", {0, 3, 0}},
    {"; RasterRotation 1:On 0:Off"},
    {"Rotation", "%d", "0", kOneOrNot},
    {"RPaper", "%d", "1", {1, 1e300, 1}},
    {"MC", "%d", "1", kNotZero},
    {"TR", "%d", "0", kOneOrNot},
    {"QL", "%d", "0", kOneOrNot},
    {"QL_NUM", "%d", "0", {0, 100, 0}},
    {"HPRTLMode", "%d", "1", {0, 3, 0}},
    {"; Negative Motion 1:On 0:Off"},
    {"LinePath", "%d", "0", kOneOrNot},
    {"Negative", "%d", "0", kOneOrNot},
    {"; Confiure Image Data"},
    {"Configure", "%d,%d,%d,%d,%d", "6,0,4,1,8", {}, {.checks = kConfigure}},
    {"RasterWide", "%lf", "0"},
    {"RasterHeight", "%lf", "0"},
    {"; Wide/Height designate 0:HP RTL 1:HP-GL/2"},
    {"WHdesignate", "%d", "1", {0, 0, 0}},
    {"G4Compression", "%d", "1", kNotZero},
    {"STARTGRAP", "%d", "3", {2, 2, 3}},
    {"DPI_SET", "%d", "0", kOneOrNot},
    {"COMP_SET", "%d", "8", {0, 8, 0}},
    {""},
};

struct Environment::Place {  // of a name in the table
  const Line* line;
  std::string key;
  std::string factory;
};

// Everything that a file may name, with the names of old.
const std::map<std::string, Environment::Place, std::less<>>& Environment::Places(File file) {
  static std::map<std::string, Place, std::less<>> places[2];
  if (!places[file].empty()) return places[file];
  for (const Line& line : kLines) {
    if (line.form == nullptr || line.more.only == (file == kPrinter ? kOnlyRaster : kOnlyPrinter)) continue;
    const std::vector<std::string> factories = Pieces(line.factory, ';');
    for (int n = line.more.first; n <= line.more.last; ++n) {
      const std::string number = n == kNone ? std::string() : std::to_string(n);
      const std::string& factory = factories[factories.size() > 1 ? static_cast<std::size_t>(n - line.more.first) : 0];
      const Place place{&line, line.key + number, factory};
      places[file].emplace(place.key, place);
      Split(line.more.aliases, '|', [&](std::size_t, std::string_view alias) {
        if (!alias.empty()) places[file].emplace(std::string(alias) + number, place);
      });
    }
  }
  return places[file];
}

Environment::Environment(File file, const PX_DBHEAD& drawing) : file_(file), styles_(drawing.styles) {
  SetFactoryValues();
}

void Environment::SetFactoryValues() {
  for (const auto& [name, place] : Places(file_)) {
    if (name == place.key) Set(place, place.factory);
  }
  drivers_.clear();
  TakeColours(styles_);
  TakeLineTypes(styles_);
  TakeWidths(styles_);
}

void Environment::TakeColours(const PX_STYLES& styles) {
  for (int i = 0; i < kColours; ++i) {
    const PX_COLOUR& colour = styles.colours[i];
    const bool isWhite = colour.red == 255 && colour.green == 255 && colour.blue == 255;
    Whole("ColorToPen" + std::to_string(i)) = isWhite ? kBlackPen : i;
  }
}

void Environment::TakeLineTypes(const PX_STYLES& styles) {
  for (int i = 0; i < kLineTypes; ++i) {
    const PX_LINE_TYPE& type = styles.lineTypes[i];
    for (int k = 0; k < 16; ++k) {
      Real("LTYPE" + std::to_string(i), static_cast<std::size_t>(k)) = k < type.count ? type.dash[k] : 0;
    }
  }
}

void Environment::TakeWidths(const PX_STYLES& styles) {
  for (int i = 0; i < kLineWidths; ++i) {
    Text("WidthDef" + std::to_string(i)) = platform::Format("%g", styles.widths[i]);
  }
}

// ---- reading ----

void Environment::Set(const Place& place, std::string_view text) {
  const std::string_view form = place.line->form;
  std::vector<Value>& values = values_[place.key];
  values.resize(static_cast<std::size_t>(std::ranges::count(form, '%')));
  std::vector<std::string> given = Pieces(text, ',');
  given.resize(values.size());
  Split(form, ',', [&](std::size_t i, std::string_view kind) {
    const Check& check = place.line->more.checks != nullptr ? place.line->more.checks[i] : place.line->check;
    const double typed = std::clamp(std::atof(given[i].c_str()), -1e9, 1e9);
    const double number = typed >= check.least && typed <= check.most ? typed : check.otherwise;
    if (kind == "%s") {
      const bool isWidth = place.line->more.first != kNone;  // all that are numbered
      const auto* word = std::ranges::find_if(kWidthWords, [&](const auto& row) { return given[i] == row.word; });
      values[i] = isWidth && word != std::end(kWidthWords) ? word->shown : given[i];
    } else if (kind == "%d") {
      values[i] = static_cast<int>(number);
    } else {
      values[i] = number;
    }
  });
}

void Environment::Read(std::string_view text) {
  SetFactoryValues();
  Whole("VERSION") = 0;
  bool isAboutPlotter = false;
  Split(text, '\n', [&](std::size_t, std::string_view line) {
    if (line.starts_with('[')) {
      isAboutPlotter = std::ranges::any_of(kMakers, [&](const char* maker) { return line.starts_with(maker); });
    }
    const auto end = std::ranges::find_if(line, [](char byte) { return static_cast<unsigned char>(byte) < 0x20; });
    line = line.substr(0, static_cast<std::size_t>(end - line.begin()));
    if (isAboutPlotter) {
      drivers_.append(line) += '\n';
      return;
    }
    const std::size_t sign = line.find('=');
    if (sign == std::string_view::npos) return;
    const std::string_view key = line.substr(0, sign);
    const auto place = Places(file_).find(key);
    if (place == Places(file_).end()) {
      const std::vector<std::string> fields = Pieces(line.substr(sign + 1), ',');
      for (const auto& former : kFormerFields) {
        if (key != former.key || former.field >= fields.size()) continue;
        Real(former.now, former.place) = std::atof(fields[former.field].c_str());
      }
      return;
    }
    const char* const condition = place->second.line->more.onlyWith;
    if (file_ == kPrinter && condition != nullptr && Whole(condition) == 0) return;  // it follows the drawing
    Set(place->second, line.substr(sign + 1));
  });
  if (file_ == kPrinter && Whole("VERSION") < kVersion) SetFactoryValues();
  Whole("VERSION") = kVersion;
  Text("PLOTTER") = "WIN";
  Whole("ROTATION_ORDER(HPGL2)") = Whole("NESTING") == 1 ? 1 : 0;
}

// ---- writing ----

std::string Environment::TextOf(const Line& line, const std::string& key) const {
  std::string text = key + '=';
  const std::vector<Value>& values = values_.at(key);
  Split(line.form, ',', [&](std::size_t i, std::string_view form) {
    if (i > 0) text += ',';
    const Value& value = values[i];
    text += form == "%s"   ? std::get<std::string>(value)
            : form == "%d" ? std::to_string(std::get<int>(value))
                           : platform::Format(form == "%g" ? "%g" : "%f", std::get<double>(value));
  });
  return text + '\n';
}

std::string Environment::Write() const {
  std::string text;
  for (const Line* line = kLines; line != std::end(kLines); ++line) {
    if (line->more.only == (file_ == kPrinter ? kOnlyRaster : kOnlyPrinter) || line->more.withLast) continue;
    if (line->key == nullptr) {
      text += drivers_;
    } else if (line->form == nullptr) {
      text += std::string(line->key) + '\n';
    } else if (line->more.first == kNone) {
      text += TextOf(*line, line->key);
    }
    for (int n = line->more.first; line->form != nullptr && n != kNone && n <= line->more.last; ++n) {
      text += TextOf(*line, line->key + std::to_string(n));
      if (line + 1 != std::end(kLines) && line[1].more.withLast)
        text += TextOf(line[1], line[1].key + std::to_string(n));
    }
  }
  return text;
}

}  // namespace plot
