#include "app/piping/fittings/style_window.h"

#include "app/piping/fittings/fitting_gallery.h"

using namespace rows;

bool ChooseFittingStyle(FittingStyle& style, const PipingMasters& masters) {
  constexpr QSize kView(180, 140);
  PipingSettings settings = PipingSettings::Stored();
  PipingSettings::Fittings& looks = settings.fittings;
  int form = style.form;
  FittingGallery gallery(masters, {1039, 1020, 1021}, form);
  gallery.Narrow(style.narrowed);
  gallery.Choose(style.code);

  int angle = 0;
  const auto angles = [&] {
    std::vector<std::string> texts;
    const FittingRow* const row = gallery.Chosen();
    if (row != nullptr && row->IsFree()) return std::vector<std::string>{"任意"_sj};
    if (row == nullptr) return texts;
    for (const FittingAngle& each : row->angles) texts.push_back(std::to_string(each.degrees));
    return texts;
  };
  const auto showView = [&](PX_DB& picture) {
    const FittingRow* const row = gallery.Chosen();
    if (row == nullptr) return;
    const FittingAngle& shown = row->angles[std::min(static_cast<std::size_t>(angle), row->angles.size() - 1)];
    const FittingSize* const size = shown.sizes.empty() ? nullptr : &shown.sizes[shown.sizes.size() / 2];
    ShowFitting(picture, masters, *row, row->IsFree() ? 90 : shown.degrees, size);
  };
  std::vector<Row> left = gallery.Rows();
  left.push_back(Beside({Radio(1034, "単線"_sj, form, 0), Radio(1035, "複線"_sj, form, 1)}));
  Dialog window(
      "継手スタイル"_sj,
      {Beside({Box(nullptr, std::move(left)),
               Box(nullptr, {List(1001, "角度"_sj, angle, angles), Preview(1032, kView, showView),
                             Beside({Check(1027, "色"_sj, looks.ownColour),
                                     Enabled([&] { return looks.ownColour != 0; }, Colour(1029, "", looks.colour))}),
                             Beside({Check(1010, "線幅"_sj, looks.ownWidth),
                                     Enabled([&] { return looks.ownWidth != 0; },
                                             Picker(1028, "", Pick::LineWidth, looks.lineWidth))})})}),
       OkCancel()});
  gallery.Serve(window, [&] { angle = 0; });
  window.Accepts([&] { return gallery.Chosen() != nullptr; });
  if (window.Run() != 1) return false;
  style = {gallery.Chosen()->code, form, gallery.Narrowed()};
  settings.StoreFittings();
  return true;
}
