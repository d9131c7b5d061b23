// SFC files: a record in a comment for each feature. A figure, an outline and the sheet own what stands before them.
#include <charconv>
#include <set>
#include <unordered_map>

#include "lib/exchange/sxf/sfc_values.h"
#include "lib/exchange/sxf/sxf_file.h"

namespace {

// ---- reading ----

class SfcReader {
 public:
  explicit SfcReader(Report& report) : report_(report) {}

  // Gives nothing when the count is stopped or when no feature, figure or sheet was found. A
  // damaged file still gives what could be read, with a report. The model is moved out, so a
  // reader serves one call.
  std::optional<Model> Read(std::string_view text) {
    constexpr std::string_view kMark = "/*SXF";
    constexpr std::size_t kUsualRecord = 128;
    // Must be looked up before the loop, which cuts the text down as it goes.
    const bool isWhole = text.find("END-ISO-10303-21") != std::string_view::npos;
    pending_.reserve(text.size() / kUsualRecord);
    while (true) {
      const std::size_t mark = text.find(kMark);
      if (mark == std::string_view::npos) break;
      // Done before the record is read, so that after an exception the search goes on behind this
      // mark and can't meet it again.
      text.remove_prefix(mark + kMark.size());
      try {
        text = ReadRecord(text);
      } catch (const std::runtime_error&) {
        report_.Add(id_, kind_, "要素の内容が正しくないため読み込めませんでした。"_sj);
      }
      if (!report_.Count("要素読み込み中"_sj, kind_)) return std::nullopt;
    }
    if (!hasSheet_ && model_.sheet.items.empty() && model_.figures.empty() && pending_.empty()) return std::nullopt;
    if (!isWhole || !hasSheet_) report_.Add(id_, kind_, "ファイルが途中で切れています。"_sj);
    // Features after the last definition have no owner yet, so they go to the sheet. This must
    // happen before the placements are linked, as some may be among them.
    Own(model_.sheet);
    LinkPlacements(model_);
    return std::move(model_);
  }

 private:
  using Taker = void (*)(SfcReader&, SfcValues&);

  // "#10 = line_feature(…)"; gives what follows it.
  std::string_view ReadRecord(std::string_view text) {
    kind_ = "?";
    const std::size_t bracket = text.find('(');
    const std::size_t equals = text.find('=');
    // Without a "=" in front of the bracket this is no record, and the search for the next mark
    // goes on from here.
    if (bracket == std::string_view::npos || equals == std::string_view::npos || equals > bracket) return text;
    const std::string_view number = text.substr(0, equals);
    // Reads the digits behind the "#", or from the start if there is none: "#10 " gives 10. If no
    // number can be read, id_ keeps that of the record before.
    std::from_chars(number.data() + std::min(number.find('#') + 1, number.size()), number.data() + number.size(), id_);
    const std::string_view keyword = platform::Trimmed(text.substr(equals + 1, bracket - equals - 1));
    SfcValues values(text.substr(bracket + 1));
    const auto taker = Takers().find(keyword);
    if (taker != Takers().end()) {
      taker->second(*this, values);
    } else {
      report_.Add(id_, std::string(keyword.substr(0, 64)).c_str(), "この要素には対応していません。"_sj);
    }
    // Passes over values that nobody took, so a record with extra or ignored values doesn't upset
    // the next one.
    values.SkipAll();
    return values.Rest();
  }

  template <class T>
  static void TakeFeature(SfcReader& reader, SfcValues& values) {
    // Set before the values are read, so that a report on a broken record can name its kind.
    reader.kind_ = T::kNames[1];
    T feature;
    values.Take(feature);
    // Reached only if all the values could be taken; a feature that throws halfway is dropped
    // whole.
    reader.pending_.push_back({reader.id_, std::move(feature)});
  }
  template <class T>
  static T Record(SfcValues& values) {
    // The braces matter for plain numbers, which would otherwise start without a value.
    T record{};
    values.Take(record);
    return record;
  }

  // What was read since the last definition.
  void Own(auto& holder) {
    if (holder.items.empty()) return std::swap(holder.items, pending_);
    std::ranges::move(pending_, std::back_inserter(holder.items));
    pending_.clear();
  }

  template <std::size_t... I>
  static void AddFeatures(std::unordered_map<std::string_view, Taker>& takers, std::index_sequence<I...>) {
    (takers.emplace(std::variant_alternative_t<I, Feature>::kNames[2],
                    TakeFeature<std::variant_alternative_t<I, Feature>>),
     ...);
  }

  static const std::unordered_map<std::string_view, Taker>& Takers() {
    // Built on first use and shared by all readers. The takers keep no state and get their reader
    // as an argument.
    static const std::unordered_map<std::string_view, Taker> takers = [] {
      std::unordered_map<std::string_view, Taker> all{
          {"layer_feature", [](SfcReader& r, SfcValues& v) { r.model_.layers.push_back(Record<Model::Layer>(v)); }},
          {"pre_defined_colour_feature", [](SfcReader&, SfcValues&) {}},
          {"user_defined_colour_feature",
           [](SfcReader& r, SfcValues& v) { r.model_.colours.push_back(Record<Model::Colour>(v)); }},
          {"pre_defined_font_feature", [](SfcReader&, SfcValues&) {}},
          {"user_defined_font_feature",
           [](SfcReader& r, SfcValues& v) { r.model_.lineTypes.push_back(Record<Model::LineType>(v)); }},
          {"width_feature",
           [](SfcReader& r, SfcValues& v) {
             const double width = Record<double>(v);
             // A width from the fixed table has its code already. Only others are added, since an
             // extra entry would shift the codes of the own widths after it.
             if (CodeOfWidth(width) == 0) r.model_.lineWidths.push_back(width);
           }},
          {"text_font_feature", [](SfcReader& r, SfcValues& v) { r.model_.fonts.push_back(Record<std::string>(v)); }},
          {"composite_curve_org_feature",
           [](SfcReader& r, SfcValues& v) { r.Own(r.model_.outlines.emplace_back(Record<Outline>(v))); }},
          {"sfig_org_feature",
           [](SfcReader& r, SfcValues& v) { r.Own(r.model_.figures.emplace_back(Record<Figure>(v))); }},
          {"drawing_sheet_feature",
           [](SfcReader& r, SfcValues& v) {
             Sheet sheet = Record<Sheet>(v);
             // A second sheet record replaces the sheet's data but keeps the items gathered so
             // far; Own then adds the pending ones behind them.
             sheet.items = std::move(r.model_.sheet.items);
             r.model_.sheet = std::move(sheet);
             r.Own(r.model_.sheet);
             r.hasSheet_ = true;
           }},
          {"symbol_externally_defined_feature", TakeFeature<feature::Symbol>},  // as some write them
          {"fill_area_style_tiles_hatching_feature", TakeFeature<feature::Tiles>},
      };
      // Comes last, and emplace doesn't replace a key that is there, so the entries above take
      // precedence.
      AddFeatures(all, std::make_index_sequence<std::variant_size_v<Feature>>());
      return all;
    }();
    return takers;
  }

  Report& report_;
  Model model_;
  Items pending_;
  int id_ = 0;
  // Only points at text, so it must be given something that lasts, such as a literal or a name of
  // a feature type.
  const char* kind_ = "?";
  bool hasSheet_ = false;
};

// ---- writing ----

class SfcWriter {
 public:
  // Holds the header before Write is called, and the records are added behind it.
  std::string text;

  void Write(const Model& model) {
    WriteTables(model);
    for (const Outline& outline : model.outlines) {
      // The pieces go out before the record that owns them, because a reader gives each definition
      // what was pending when it came. The figures and the sheet follow the same order.
      Write(outline.items);
      Record("composite_curve_org_feature", outline);
    }
    for (const int place : InOrder(model)) {
      const Figure& figure = model.figures[static_cast<std::size_t>(place)];
      Write(figure.items);
      Record("sfig_org_feature", figure);
    }
    Write(model.sheet.items);
    Record("drawing_sheet_feature", model.sheet);
    // Layers can stand last, as features refer to them by number only.
    for (const Model::Layer& layer : model.layers) Record("layer_feature", layer);
  }

 private:
  template <class T>
  void Record(const char* keyword, const T& record, const char* mark = "SXF") {
    SfcText values;
    values.Put(record);
    text.append("\r\n/*").append(mark).append("\r\n#").append(std::to_string(number_ += 10)).append(" = ");
    text.append(keyword).append("(").append(values.text).append(")\r\n").append(mark).append("*/\r\n");
  }

  void Write(const Items& items) {
    for (const Item& item : items) {
      std::visit(
          [&]<class T>(const T& feature) {
            Record(T::kNames[2], feature, std::is_same_v<T, feature::TitleBlock> ? "SXF3" : "SXF");
          },
          item.feature);
    }
  }

  // Some programs leave out what uses a colour, line type or width that is not declared.
  void WriteTables(const Model& model) {
    // Sets, so that a code used many times is declared once.
    std::set<int> colours, lineTypes, lineWidths;
    const auto note = [&](int colour, int lineType, int lineWidth) {
      colours.insert(colour);
      lineTypes.insert(lineType);
      lineWidths.insert(lineWidth);
    };
    const auto noteAll = [&](const Items& items) {
      for (const Item& item : items) {
        std::visit(
            [&](const auto& each) {
              if constexpr (requires { each.style; })
                note(each.style.colour, each.style.lineType, each.style.lineWidth);
              if constexpr (requires { each.colour; }) colours.insert(each.colour);
              if constexpr (requires { each.lines; }) {
                for (const feature::HatchLines& line : each.lines) note(line.colour, line.lineType, line.lineWidth);
              }
            },
            item.feature);
      }
    };
    for (const Outline& outline : model.outlines) note(outline.colour, outline.lineType, outline.lineWidth);
    for (const Figure& figure : model.figures) noteAll(figure.items);
    noteAll(model.sheet.items);

    // Fixed colours, line types and widths are declared only if their code was noted, in order of
    // the codes, which count from 1.
    for (int code = 1; code <= std::ssize(kColourNames); ++code) {
      if (colours.contains(code)) Record("pre_defined_colour_feature", std::string(kColourNames[code - 1]));
    }
    // Own entries go out whether used or not. Their codes come from their position in the table,
    // so leaving one out would change the meaning of those behind it.
    for (const Model::Colour& colour : model.colours) Record("user_defined_colour_feature", colour);
    for (int code = 1; code <= std::ssize(SxfLineTypes()); ++code) {
      const SxfLineType& lineType = SxfLineTypes()[static_cast<std::size_t>(code - 1)];
      if (lineTypes.contains(code)) Record("pre_defined_font_feature", std::string(lineType.name));
    }
    for (const Model::LineType& lineType : model.lineTypes) Record("user_defined_font_feature", lineType);
    for (int code = 1; code <= std::ssize(kKnownWidths); ++code) {
      if (lineWidths.contains(code)) Record("width_feature", kKnownWidths[code - 1]);
    }
    for (const double width : model.lineWidths) Record("width_feature", width);
    for (const std::string& font : model.fonts) Record("text_font_feature", font);
  }

  int number_ = 0;
};

}  // namespace

std::optional<Model> ReadSfc(std::string_view text, Report& report) { return SfcReader(report).Read(text); }

std::string SfcOf(const Model& model, std::string_view header) {
  SfcWriter writer;
  writer.text = header;
  writer.Write(model);
  return std::move(writer.text) + "\r\nENDSEC;\r\nEND-ISO-10303-21;\r\n";
}
