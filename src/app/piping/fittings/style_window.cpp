#include "app/piping/fittings/style_window.h"

#include "app/piping/fittings/fitting_gallery.h"
#include "app/piping/fittings/own_fitting_windows.h"
#include "lib/cadapi/cadapi.h"
#include "lib/parts/part_windows.h"
#include "lib/shared/message_boxes.h"

using namespace rows;

namespace {

enum Result { CANCELLED = 2, REGISTER = 10, EDIT, REDRAW, REMOVE, ORDER };  // further than 1, which is OK

// As his settings say; without a colour of their own in the one that stands out from the ground.
PartLook LookOf(const PipingSettings::Fittings& looks) {
  constexpr int kWhite = 7, kBlack = 16;
  std::uint32_t colours[257]{};
  KoGetSysColor(colours);
  const int plain = colours[0] == 0 ? kWhite : kBlack;
  return {.colour = looks.ownColour != 0 ? looks.colour : plain,
          .lineWidth = looks.ownWidth != 0 ? looks.lineWidth : -1};
}

int ShowStyles(FittingStyle& style, PipingSettings::Fittings& looks, const PipingMasters& masters) {
  constexpr struct {
    int id, form;
    const char* caption;
  } kViews[] = {{1032, piping::kDoubleLine, "平面"_sj},
                {1023, piping::kFrontView, "正面"_sj},
                {1022, piping::kBackView, "背面"_sj},
                {1024, piping::kLeftView, "左面"_sj},
                {1025, piping::kRightView, "右面"_sj}};
  constexpr QSize kPlan(200, 120), kSide(96, 72);
  int form = style.form;
  FittingGallery gallery(masters, {1039, 1020, 1021}, form);
  if (style.isReversed) gallery.Reverse();
  gallery.Narrow(style.narrowed);
  gallery.Choose(style.code);
  gallery.Paint(LookOf(looks));

  int angle = 0;
  const auto angles = [&] {
    std::vector<std::string> texts;
    const FittingRow* const row = gallery.Chosen();
    if (row != nullptr && row->IsFree()) return std::vector<std::string>{"任意"_sj};
    if (row == nullptr) return texts;
    for (const FittingAngle& each : row->angles) texts.push_back(std::to_string(each.degrees));
    return texts;
  };
  const auto classOf = [&](std::size_t which) {
    return [&, which] { return gallery.Chosen() != nullptr ? gallery.Chosen()->classes[which] : std::string(); };
  };
  std::vector<Row> views;
  for (const auto& [id, viewForm, caption] : kViews) {
    const auto show = [&, viewForm = viewForm](PX_DB& picture) {
      const FittingRow* const row = gallery.Chosen();
      if (row == nullptr) return;
      const FittingAngle& shown = row->angles[std::min(static_cast<std::size_t>(angle), row->angles.size() - 1)];
      if (shown.sizes.empty()) return;
      const auto size = std::ranges::find(shown.sizes, style.size, &FittingSize::name);
      const auto middle = shown.sizes.begin() + std::ssize(shown.sizes) / 2;
      ShowFitting(picture, masters, *row, shown, size != shown.sizes.end() ? &*size : &*middle, viewForm,
                  LookOf(looks));
    };
    views.push_back(Box(nullptr, {Note(caption), Preview(id, viewForm == piping::kDoubleLine ? kPlan : kSide, show)}));
  }
  std::vector<Row> left = gallery.Rows();
  left.push_back(Beside({Radio(1034, "単線"_sj, form, 0), Radio(1035, "複線"_sj, form, 1)}));
  Dialog window(
      "継手スタイル"_sj,
      {Beside({Box(nullptr, std::move(left)),
               Box(nullptr, {Beside({Note("種別"_sj), Note(classOf(0))}), Beside({Note("形状"_sj), Note(classOf(1))}),
                             List(1001, "角度"_sj, angle, angles), views[0], Beside({views[1], views[2]}),
                             Beside({views[3], views[4]}),
                             Beside({Check(1027, "色"_sj, looks.ownColour),
                                     Enabled([&] { return looks.ownColour != 0; }, Colour(1029, "", looks.colour))}),
                             Beside({Check(1010, "線幅"_sj, looks.ownWidth),
                                     Enabled([&] { return looks.ownWidth != 0; },
                                             Picker(1028, "", Pick::LineWidth, looks.lineWidth))})})}),
       Beside({Button(1011, [&] { return gallery.IsReversed() ? "昇順"_sj : "逆順"_sj; }), Button(1030, "登録"_sj),
               Button(1036, "編集"_sj), Button(1033, "変更"_sj), Button(1031, "削除"_sj), Button(1026, "移動"_sj)}),
       OkCancel()});
  gallery.Serve(window, [&] { angle = 0; });
  for (const int id : {1034, 1035}) window.On(id, [&] { window.Refresh(); });
  for (const int id : {1010, 1027, 1028, 1029}) {
    window.On(id, [&] {
      gallery.Paint(LookOf(looks));
      window.Refresh();
    });
  }
  window.On(1011, [&] {
    gallery.Reverse();
    window.Refresh();
  });
  window.Accepts([&] { return gallery.Chosen() != nullptr; });
  constexpr std::pair<int, Result> kTasks[] = {
      {1030, REGISTER}, {1036, EDIT}, {1033, REDRAW}, {1031, REMOVE}, {1026, ORDER}};
  for (const auto& [id, result] : kTasks) {
    window.On(id, [&window, result = result] { window.End(result); });
  }
  KoDSP_MSG("継手スタイルの選択"_sj);
  const int result = window.Run();
  if (result == CANCELLED) return result;
  style = {gallery.Chosen() != nullptr ? gallery.Chosen()->code : "", form, style.size, gallery.Narrowed(),
           gallery.IsReversed()};
  return result;
}

void ChangeMaster(int task, FittingStyle& style, const PipingMasters& masters) {
  OwnFittings fittings;
  if (task == REGISTER) {
    const OwnFitting made = EditOwnFitting(fittings, {}, masters);
    if (made.number != 0) style.code = made.Code();
    return;
  }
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
    Warn(task == REMOVE ? "このシンボルはシステムで提供されている継手です。\nこの継手は削除することができません。"_sj
                        : "このシンボルはシステムで提供されている継手です。\nこの継手は編集することができません。"_sj,
         "エラー"_sj);
  } else if (task == REMOVE) {
    const auto place = static_cast<std::size_t>(row - masters.Fittings().data());
    if (!DeleteOwnFitting(fittings, *fitting)) return;
    const auto left = masters.Fittings();
    style.code = left[std::min(place, left.size() - 1)].code;
  } else {
    task == EDIT ? void(EditOwnFitting(fittings, *fitting, masters)) : EditDoubleLineShapes(fittings, *fitting);
  }
}

}  // namespace

bool ChooseFittingStyle(FittingStyle& style, const PipingMasters& masters) {
  PipingSettings settings = PipingSettings::Stored();
  for (;;) {
    const int result = ShowStyles(style, settings.fittings, masters);
    if (result == 1) settings.StoreFittings();
    if (result == 1 || result == CANCELLED) return result == 1;
    ChangeMaster(result, style, masters);
  }
}
