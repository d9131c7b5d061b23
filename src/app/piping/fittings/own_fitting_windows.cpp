#include "app/piping/fittings/own_fitting_windows.h"

#include "lib/cadapi/cadapi.h"
#include "lib/parts/half_width.h"
#include "lib/shared/elements.h"
#include "lib/shared/message_boxes.h"
#include "lib/shared/selection_panel.h"
#include "lib/widgets/widgets.h"

using namespace rows;

namespace {

constexpr const char* kInputFault = "入力エラー"_sj;

constexpr int kDraw = 10;  // what a window ends with when a shape is to be taken from the drawing

Row PreviewOf(int id, std::function<PartDrawing()> shape, QSize size = {180, 130}) {
  return Preview(id, size, [shape = std::move(shape)](PX_DB& picture) {
    if (const PartDrawing drawing = shape()) drawing.Show(picture, {});
  });
}

// 削除の確認
bool ConfirmsDeletion(const PartDrawing& shape, const std::string& name) {
  Dialog window("削除の確認"_sj, {PreviewOf(1005, [&] { return shape; }), Note(name), OkCancel("削除"_sj)});
  return window.Run() == 1;
}

// ---- from the drawing ----

// Nothing: he chose none.
PartDrawing TakeShape(const OwnFittings& fittings, const OwnFitting& fitting, int angle, const FittingSize* size,
                      int form) {
  Warn("登録したい継手の形状を選択してください。"_sj, "継手形状登録"_sj);
  for (;;) {
    int options = KO_SELECT_INSIDE | KO_SELECT_CROSSING, error = 0;
    const Mark chosen(KoSEL_PBOX2(SearchFor(kAllKinds), &options, &error));
    if (!chosen) return {};
    const PartDrawing shape = PartDrawing::Taken(chosen, {});
    KoDSP_HILIGHT_MOFF(chosen.get());
    const std::string fault = FaultOf(shape, angle, form > piping::kDoubleLine);
    if (!fault.empty()) {
      Warn(fault, "警告"_sj);
      continue;
    }
    KoDSP_MSG("この形状でよろしいですか？"_sj);
    Dialog window("新規登録"_sj, {PreviewOf(1005, [&] { return shape; }), OkCancel()});
    const bool isRight = window.Run() == 1;
    KoDSP_MSG("");
    if (!isRight) continue;
    const bool isThere = static_cast<bool>(fittings.ShapeOf(fitting, angle, size, form));
    if (!isThere || Confirms("同じ名前のファイルが既に存在します。\n上書きしますか？"_sj, "上書きの確認"_sj))
      return shape;
  }
}

// ---- angles and sizes ----

// 角度登録
void AddAngle(std::vector<int>& angles) {
  int angle = 90;
  Dialog window("角度登録"_sj, {Whole(1001, "角度"_sj, angle), OkCancel()});
  window.Accepts([&] {
    if (angle < 1 || angle > 179) {
      Warn("1～180度の範囲内で入力してください。"_sj, kInputFault);
    } else if (std::ranges::find(angles, angle) != angles.end()) {
      Warn("入力された角度は既に存在します。"_sj, kInputFault);
    } else {
      return true;
    }
    return false;
  });
  if (window.Run() == 1) angles.push_back(angle);
}

// 口径登録
void AddSize(std::vector<FittingSize>& sizes) {
  constexpr int kMost = 999;
  FittingSize size{{20, 20}, ""};
  Dialog window("口径登録"_sj, {Whole(1001, "口径1"_sj, size.sizes[0]), Whole(1002, "口径2"_sj, size.sizes[1]),
                                Text(1003, "口径名称"_sj, size.name, 20), OkCancel()});
  window.Accepts([&] {
    const auto isSize = [](int each) { return each >= 1 && each <= kMost; };
    if (!isSize(size.sizes[0])) {
      Warn("口径1に1～999までの整数を入力してください。"_sj, kInputFault);
    } else if (!isSize(size.sizes[1])) {
      Warn("口径2に1～999までの整数を入力してください。"_sj, kInputFault);
    } else if (!PartGroup::IsName(size.name)) {
      Warn(size.name.empty() ? "口径名称を入力してください。"_sj : "名前に「,」と「\"」は使えません。"_sj, kInputFault);
    } else if (std::ranges::find(sizes, size.name, &FittingSize::name) != sizes.end()) {
      Warn("入力された名称は既に存在します。"_sj, kInputFault);
    } else {
      return true;
    }
    return false;
  });
  if (window.Run() == 1) sizes.push_back(size);
}

// Empty: it can be saved.
std::string FaultIn(const OwnFitting& fitting, const PipingMasters& masters) {
  if (fitting.name.empty()) return "名称を入力してください。"_sj;
  const auto holdsRow = [](const std::string& text) { return text.empty() || PartGroup::IsName(text); };
  if (!PartGroup::IsName(fitting.name) || !holdsRow(fitting.classes[0]) || !holdsRow(fitting.classes[1])) {
    return "名前に「,」と「\"」は使えません。"_sj;
  }
  for (const FittingRow& row : masters.Fittings()) {
    const bool isOther = std::atoi(row.code.substr(8, 4).c_str()) != fitting.number;
    if (isOther && HalfWidth(row.name) == fitting.name) return "入力された名称は既に存在します。"_sj;
  }
  if (fitting.sizes.empty()) return "口径を入力してください。"_sj;
  return fitting.angles.empty() ? "角度を入力してください。"_sj : "";
}

}  // namespace

OwnFitting EditOwnFitting(OwnFittings& fittings, OwnFitting fitting, const PipingMasters& masters) {
  constexpr const char* kSelect = "リストを選択してください。"_sj;
  int angle = 0, size = 0;
  int isBent = fitting.angles == std::vector{180} ? 0 : 1;
  for (;;) {
    const auto shown = [&] { return fitting.angles.empty() ? 0 : fitting.angles[static_cast<std::size_t>(angle)]; };
    const auto angles = [&] {
      std::vector<std::string> texts;
      for (const int each : fitting.angles) texts.push_back(std::to_string(each));
      return texts;
    };
    const auto sizes = [&] {
      std::vector<std::string> texts;
      for (const FittingSize& each : fitting.sizes) texts.push_back(each.name);
      return texts;
    };
    const auto bent = [&] { return isBent != 0; };
    Dialog window("単線形状の登録"_sj,
                  {ComboText(1020, "検索種別"_sj, fitting.classes[0], 50, masters.FittingClasses(0)),
                   ComboText(1022, "検索形状"_sj, fitting.classes[1], 50, masters.FittingClasses(1)),
                   Enabled([&] { return fitting.number == 0; },
                           List(1019, "形状種別"_sj, isBent, {"ストレート"_sj, "曲がり"_sj})),
                   Text(1018, "名称"_sj, fitting.name, 32),
                   Beside({Box("角度"_sj, {List(1001, "", angle, angles, 6),
                                           Enabled(bent, Beside({Button(1015, "登録"_sj), Button(1016, "削除"_sj)}))}),
                           Box("口径"_sj, {List(1002, "", size, sizes, 6),
                                           Beside({Button(1023, "登録"_sj), Button(1017, "削除"_sj)})}),
                           Box("形状"_sj, {PreviewOf(1021, [&] { return fittings.ShapeOf(fitting, shown()); }),
                                           Button(1024, "登録"_sj)})}),
                   OkCancel("OK", "閉じる"_sj)});
    const auto erase = [&](auto& list, int& at) {
      if (list.empty()) return Warn(kSelect, "エラー"_sj);
      list.erase(list.begin() + at);
      at = std::max(0, std::min(at, static_cast<int>(list.size()) - 1));
    };
    const auto on = [&](int id, auto act) {
      window.On(id, [&, act] {
        act();
        window.Refresh();
      });
    };
    on(1001, [] {});
    on(1015, [&] {
      AddAngle(fitting.angles);
      angle = static_cast<int>(fitting.angles.size()) - 1;
    });
    on(1016, [&] { erase(fitting.angles, angle); });
    on(1023, [&] { AddSize(fitting.sizes); });
    on(1017, [&] { erase(fitting.sizes, size); });
    on(1019, [&] {
      if (isBent != 0) {
        fitting.angles = {90};
      } else if (Confirms("角度が全て削除されますがよろしいですか？"_sj, "確認"_sj)) {
        fitting.angles = {180};
      } else {
        isBent = 1;
      }
      angle = 0;
    });
    const auto isSound = [&] {
      fitting.name = HalfWidth(fitting.name);
      const std::string fault = FaultIn(fitting, masters);
      if (!fault.empty()) Warn(fault, kInputFault);
      return fault.empty();
    };
    window.On(1024, [&] {
      if (isSound()) window.End(kDraw);
    });
    window.Accepts([&] {
      if (!isSound()) return false;
      if (fitting.number == 0) {
        Warn("形状の登録を行ってください。"_sj, kInputFault);
        return false;
      }
      const auto lacks =
          std::ranges::find_if(fitting.angles, [&](int each) { return !fittings.ShapeOf(fitting, each); });
      if (lacks == fitting.angles.end()) return true;
      angle = static_cast<int>(lacks - fitting.angles.begin());
      window.Refresh();
      Warn("形状が登録されていない角度が存在します。"_sj, kInputFault);
      return false;
    });
    const int result = window.Run();
    if (result == 1 ? fittings.Save(fitting) : result != kDraw) return fitting;
    if (result == 1) continue;   // it could not be written
    OwnFitting drawn = fitting;  // it is in the lists as soon as it has a shape
    const PartDrawing shape = TakeShape(fittings, fitting, shown(), nullptr, piping::kSingleLine);
    if (shape && fittings.Save(drawn) && fittings.SetShape(drawn, shown(), nullptr, piping::kSingleLine, shape)) {
      fitting = drawn;
    }
  }
}

void EditDoubleLineShapes(OwnFittings& fittings, const OwnFitting& fitting) {
  struct View {
    int form, preview, draw, erase;
    const char* caption;
  };
  static constexpr View kViews[] = {{piping::kDoubleLine, 1041, 1015, 1021, "平面"_sj},
                                    {piping::kFrontView, 1038, 1014, 1022, "正面"_sj},
                                    {piping::kBackView, 1037, 1017, 1020, "背面"_sj},
                                    {piping::kLeftView, 1039, 1018, 1019, "左面"_sj},
                                    {piping::kRightView, 1040, 1016, 1023, "右面"_sj}};
  if (fitting.sizes.empty()) return;
  int angle = 0, size = 0;
  std::vector<std::string> angles, sizes;
  for (const int each : fitting.angles) angles.push_back(std::to_string(each));
  for (const FittingSize& each : fitting.sizes) sizes.push_back(each.name);
  const auto degrees = [&] { return fitting.angles[static_cast<std::size_t>(angle)]; };
  const auto shownSize = [&] { return &fitting.sizes[static_cast<std::size_t>(size)]; };
  for (;;) {
    std::vector<Row> views;
    for (const View& view : kViews) {
      views.push_back(Box(view.caption, {PreviewOf(view.preview,
                                                   [&, form = view.form] {
                                                     return fittings.ShapeOf(fitting, degrees(), shownSize(), form);
                                                   },
                                                   {120, 90}),
                                         Beside({Button(view.draw, "登録"_sj), Button(view.erase, "削除"_sj)})}));
    }
    Dialog window("複線形状の登録"_sj,
                  {Beside({List(1001, "角度"_sj, angle, angles), List(1002, "管径"_sj, size, sizes)}),
                   Beside(std::move(views)), OkCancel("OK", nullptr)});
    for (const View& view : kViews) {
      window.On(view.draw, [&] { window.End(kDraw + view.form); });
      window.On(view.erase, [&] {
        const PartDrawing shape = fittings.ShapeOf(fitting, degrees(), shownSize(), view.form);
        if (!shape) {
          Warn("削除する継手形状ファイルがありません。"_sj, "警告"_sj);
        } else if (ConfirmsDeletion(shape, fitting.name + ' ' + view.caption)) {
          fittings.DeleteShape(fitting, degrees(), shownSize(), view.form);
        }
        window.Refresh();
      });
    }
    const int result = window.Run();
    if (result < kDraw) return;
    const int form = result - kDraw;
    const PartDrawing shape = TakeShape(fittings, fitting, degrees(), shownSize(), form);
    if (shape) fittings.SetShape(fitting, degrees(), shownSize(), form, shape);
  }
}

bool DeleteOwnFitting(OwnFittings& fittings, const OwnFitting& fitting) {
  return ConfirmsDeletion(fittings.ShapeOf(fitting, fitting.angles[0]), fitting.name) && fittings.Delete(fitting);
}
