/*
 * Joins the measured value, the text in the panel and the hovering figure of a dimension command.
 * A derived class supplies Value() and MakeFigure(); ShowState() puts the value or the user's text
 * into the panel, and NewFigure() makes the same choice for the figure. RubberBandProc() shows
 * what MakeFigure() returns, and Append() commits a figure to the drawing. The typed text is
 * shared by these steps and is dropped when the value changes or a figure has been committed.
 */
#include "app/cmdbase/dimension/dimension_command.h"

#include <cstring>

#include "lib/shared/number_text.h"
#include "lib/shared/settings_file.h"

// `section` is kept as a pointer and `window` as a reference, so both must outlive the command.
DimensionCommand::DimensionCommand(const char* section, std::span<const PanelPart> panel, std::span<const MenuRow> menu,
                                   Parts parts, const DimensionWindow& window, const DimensionPrefixes* prefixes,
                                   const SettingsFile& file)
    : DrawCommand(section, panel, menu),
      settings_(DimensionSettings::Load(file)),
      section_(section),
      parts_(parts),
      window_(window),
      file_(file) {
  if (prefixes != nullptr) prefixes_ = prefixes->Load(file);
}

// ---- the panel ----

std::vector<Parameter> DimensionCommand::WithCommon(std::vector<Parameter> parameters) {
  parameters.emplace_back("グループ"_sj, grouped_, InWords{"0:単要素 1:グループ"_sj});
  if (parts_.prefix != 0) parameters.emplace_back("接頭フラグ"_sj, prefix_, parts_.prefix);
  return parameters;
}

std::vector<std::string> DimensionCommand::Entries(int part) {
  // The first entry stands for no prefix, so prefix_ n selects prefixes_[n - 1].
  std::vector<std::string> entries{"無し"_sj};
  if (part == parts_.prefix) entries.insert(entries.end(), prefixes_.begin(), prefixes_.end());
  return entries;
}

void DimensionCommand::OnPanelMade() {
  constexpr double kLeast = 1e-7;
  constexpr double kMost = 999999999;
  markSize_ = SettingsFile().GetReal(section_, "線端スケール"_sj, 1);
  // The negated test also replaces a NaN by 1.
  if (!(markSize_ >= kLeast && markSize_ <= kMost)) markSize_ = 1;
  SetValue(parts_.group, grouped_ != 0 ? 0 : 1);
  shown_.clear();
}

void DimensionCommand::ShowState() {
  const std::optional<double> value = Value();
  if (value != value_) typed_.clear();
  value_ = value;
  // Without a value the text is a space, which differs from the cleared shown_ and is therefore
  // written too.
  const std::string text = !value ? " " : !typed_.empty() ? typed_ : Prefix() + NumberText(*value);
  if (text == shown_) return;
  shown_ = text;
  SetText(parts_.value, text.c_str());
  Enable(parts_.value, value.has_value());
}

void DimensionCommand::OnPanelEvent(int part, int before) {
  if (part == parts_.value) {
    // Setting shown_ as well keeps ShowState() from writing over what the user has just typed.
    // Emptying the field, or typing the computed text, counts as nothing typed.
    shown_ = typed_ = GetText(part);
    if (value_ && typed_ == Prefix() + NumberText(*value_)) typed_.clear();
  } else if (part == parts_.group) {
    grouped_ = GetValue(part) == 0 ? 1 : 0;
  } else if (part == parts_.settings) {
    window_.Run(settings_, file_);
  } else {
    OnPart(part, before);
  }
}

std::string DimensionCommand::Prefix() const {
  // A prefix_ of 0 wraps to the largest size_t, fails the test below and gives no prefix.
  const auto place = static_cast<std::size_t>(prefix_ - 1);
  return place < prefixes_.size() ? prefixes_[place] : "";
}

// ---- figures ----

DimensionFigure DimensionCommand::NewFigure(double value) const {
  return {settings_.InDrawing(), markSize_, !typed_.empty() ? typed_ : Prefix() + SeparateDimNumber(NumberText(value))};
}

int DimensionCommand::RubberBandProc(DPOINT cursor) {
  if (const std::optional<DimensionFigure> figure = MakeFigure(cursor)) {
    KoTermSclFg(1);
    for (const PX_ELEMENT& element : figure->Elements()) KoRUB_ELEM(&element);
    KoTermSclFg(0);
  }
  KoRUB_DSPALL(0);
  return 1;
}

bool DimensionCommand::Append(const DimensionFigure& figure, PX_ROLE role, PX_DIMENSION kind) {
  Replacement change;
  PX_ELEMENT group{};
  for (const PX_ELEMENT& element : figure.Elements()) {
    change.Add(element);
    group.layer = element.layer;
  }
  MakeDimension(group, role, kind);
  KoTermSclFg(1);
  const ElementTree whole{.element = group};
  const bool done = change.Commit(grouped_ != 0 ? &whole : nullptr);
  KoTermSclFg(0);
  // After a failed commit the typed text stays for the next try.
  if (done) typed_.clear();
  return done;
}
