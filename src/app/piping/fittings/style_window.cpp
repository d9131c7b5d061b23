#include "app/piping/fittings/style_window.h"

#include "app/piping/fittings/fitting_gallery.h"
#include "app/piping/fittings/own_fitting_windows.h"
#include "lib/parts/part_windows.h"
#include "lib/shared/plugin_frame.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

enum Result { CANCELLED = 2, REGISTER = 10, EDIT, REDRAW, REMOVE, ORDER };  // further than 1, which is OK

int ShowStyles(FittingStyle& style, const PipingMasters& masters) {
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
       Beside({Button(1030, "登録"_sj), Button(1036, "編集"_sj), Button(1033, "変更"_sj), Button(1031, "削除"_sj),
               Button(1026, "移動"_sj)}),
       OkCancel()});
  gallery.Serve(window, [&] { angle = 0; });
  window.Accepts([&] { return gallery.Chosen() != nullptr; });
  constexpr std::pair<int, Result> kTasks[] = {
      {1030, REGISTER}, {1036, EDIT}, {1033, REDRAW}, {1031, REMOVE}, {1026, ORDER}};
  for (const auto& [id, result] : kTasks) {
    window.On(id, [&window, result = result] { window.End(result); });
  }
  const int result = window.Run();
  if (result == CANCELLED) return result;
  style = {gallery.Chosen() != nullptr ? gallery.Chosen()->code : "", form, gallery.Narrowed()};
  if (result == 1) settings.StoreFittings();
  return result;
}

void ChangeMaster(int task, const FittingStyle& style, const PipingMasters& masters) {
  OwnFittings fittings;
  if (task == REGISTER) return EditOwnFitting(fittings, {}, masters);
  const FittingRow* const row = masters.FindFitting(style.code);
  if (row == nullptr) return;
  if (task == ORDER) {
    const std::vector<MasterPart>& parts = fittings.Master().Parts();
    auto place = static_cast<int>(std::ranges::find(parts, row->code, &MasterPart::code) - parts.begin());
    ChangeOrder(fittings.Master(), place);
    return;
  }
  const std::optional<OwnFitting> fitting = fittings.Read(*row);
  if (!fitting) {
    platform::Ask(OwnerWindow(),
                  task == REMOVE
                      ? "このシンボルはシステムで提供されている継手です。\nこの継手は削除することができません。"_sj
                      : "このシンボルはシステムで提供されている継手です。\nこの継手は編集することができません。"_sj,
                  "エラー"_sj, platform::Icon::Warning);
  } else if (task == REMOVE) {
    DeleteOwnFitting(fittings, *fitting);
  } else {
    task == EDIT ? EditOwnFitting(fittings, *fitting, masters) : EditDoubleLineShapes(fittings, *fitting);
  }
}

}  // namespace

bool ChooseFittingStyle(FittingStyle& style, const PipingMasters& masters) {
  for (;;) {
    const int result = ShowStyles(style, masters);
    if (result == 1 || result == CANCELLED) return result == 1;
    ChangeMaster(result, style, masters);
  }
}
