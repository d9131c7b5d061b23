// PConnChg: another fitting in place of one in the drawing.
#include "app/piping/fittings/fitting_gallery.h"
#include "app/piping/fittings/refusals.h"
#include "lib/piping/fittings.h"
#include "lib/piping/labels.h"
#include "lib/shared/draw_command.h"
#include "lib/shared/message_boxes.h"

using namespace rows;

namespace {

struct NewFitting {
  FittingRow row;
  std::size_t angle = 0;
  int size = 0;
  std::string material;
};

// 継手スタイル. Nothing: cancelled.
std::optional<NewFitting> AskForFitting(const PipingMasters& masters, const Junction& joint,
                                        std::array<std::string, 2>& classes) {
  const auto old = RecordOf<piping::JointData>(joint.data);
  int form = piping::kSingleLine;
  FittingGallery gallery(masters, {1003, 1001, 1002}, form);
  gallery.Narrow(classes);
  gallery.Choose(old.head.Code());
  gallery.Paint({.colour = joint.line.colour, .lineWidth = joint.line.lineWidth});
  const int oldDegrees = std::atoi(std::string(old.head.Code().substr(5, 3)).c_str());

  int angle = 0, size = 0;
  std::string material(platform::FieldText(old.kind));
  const auto angles = [&] {
    std::vector<std::string> texts;
    if (const FittingRow* const row = gallery.Chosen(); row != nullptr && row->IsFree()) {
      texts.push_back(std::to_string(oldDegrees));
    } else if (row != nullptr) {
      for (const FittingAngle& each : row->angles) texts.push_back(std::to_string(each.degrees));
    }
    return texts;
  };
  const auto sizes = [&]() -> std::vector<FittingSize> {
    const FittingRow* const row = gallery.Chosen();
    if (row == nullptr) return {};
    return row->angles[row->IsFree() ? 0 : std::min(static_cast<std::size_t>(angle), row->angles.size() - 1)].sizes;
  };
  const auto sizeNames = [&] {
    std::vector<std::string> names;
    for (const FittingSize& each : sizes()) names.push_back(each.name);
    return names;
  };
  const auto followSize = [&] {
    size = 0;
    const std::vector<FittingSize> all = sizes();
    for (std::size_t i = 0; i < all.size(); ++i) {
      const auto is = [&](int a, int b) { return all[i].sizes[0] == a && all[i].sizes[1] == b; };
      if (is(old.sizes[0], old.sizes[1]) || is(old.sizes[1], old.sizes[0])) size = static_cast<int>(i);
    }
  };
  const auto follow = [&] {
    const std::vector<std::string> texts = angles();
    const auto same = std::ranges::find(texts, std::to_string(oldDegrees));
    angle = same != texts.end() ? static_cast<int>(same - texts.begin()) : 0;
    followSize();
  };
  follow();

  const auto was = [](const char* caption, std::string_view text) {
    return Beside({Note(caption), Note(std::string(text))});
  };
  std::vector<Row> left = gallery.Rows();
  left.push_back(Beside({Radio(1067, "単線"_sj, form, piping::kSingleLine), Radio(1069, "複線"_sj, form, 1)}));
  Dialog window(
      "継手スタイル"_sj,
      {Beside(
           {Box(nullptr, std::move(left)),
            Box(nullptr,
                {Box("変更前継手"_sj,
                     {was("名称"_sj, platform::FieldText(old.name)), was("角度"_sj, std::to_string(oldDegrees)),
                      was("管種"_sj, platform::FieldText(old.kind)), was("管径"_sj, platform::FieldText(old.size))}),
                 Box("変更後継手"_sj, {Note([&] { return gallery.Chosen() != nullptr ? gallery.Chosen()->name : ""; }),
                                       List(1066, "角度"_sj, angle, angles),
                                       Choose(1070, "管種"_sj, material, masters.FittingMaterials()),
                                       List(1071, "管径"_sj, size, sizeNames)})})}),
       OkCancel()});
  gallery.Serve(window, follow);
  for (const int id : {1067, 1069}) window.On(id, [&] { window.Refresh(); });
  window.On(1066, [&] {
    followSize();
    window.Refresh();
  });
  window.Accepts([&] { return gallery.Chosen() != nullptr; });
  if (window.Run() != 1) return {};
  classes = gallery.Narrowed();
  return NewFitting{*gallery.Chosen(), static_cast<std::size_t>(angle), size, material};
}

class CPConnChg final : public DrawCommand {
 public:
  CPConnChg() : DrawCommand("PCONNCHG", {}, {}, PipingFile()) {}

 private:
  bool Choose() override {
    Say("変更したい継手を指示してください。"_sj);
    return true;
  }
  const char* Prompt() const override { return "変更したい継手を指示してください。(ESC=終了)"_sj; }
  Awaited Awaits() const override { return {PEV_GETELEM, PX_KIND_GROUP, IsPiping({.kinds = piping::kJoint})}; }
  bool FigureBegun() const override { return false; }
  void DropFigure() override {}
  void OnPick(PX_NODE* element, DPOINT at) override;
  std::optional<Fit> Replace(PX_NODE* joint, const NewFitting& fitting) const;  // nothing: the drawing refused it

  PipingMasters masters_;
  std::array<std::string, 2> classes_;
};

void CPConnChg::OnPick(PX_NODE* element, DPOINT /*at*/) {
  const Junction old = Network().JunctionOf(element);
  KoDSP_MSG("変更する継手を選択してください。"_sj);
  KoDSP_HILIGHT_ON(element);
  const std::optional<NewFitting> fitting = AskForFitting(masters_, old, classes_);
  KoDSP_HILIGHT_OFF(element);
  if (!fitting) return;
  const std::optional<Fit> fit = Replace(element, *fitting);
  fit ? SayWhyNot(*fit) : Say("継手の作成に失敗しました。"_sj);
}

std::optional<Fit> CPConnChg::Replace(PX_NODE* joint, const NewFitting& fitting) const {
  PipingEdit edit;
  const Meeting old = MeetingAt(edit, joint);
  FittingChoice choice{
      .row = &fitting.row, .degrees = old.Angle(), .name = fitting.row.name, .material = fitting.material};
  const FittingAngle& angle = fitting.row.angles[fitting.row.IsFree() ? 0 : fitting.angle];
  if (!fitting.row.IsFree()) {
    choice.degrees = angle.degrees;
    choice.name = angle.name;
  }
  if (!angle.sizes.empty()) choice.size = &angle.sizes[static_cast<std::size_t>(fitting.size)];
  if (!fitting.row.IsFree() && choice.size == nullptr) return Fit::NO_SIZE;
  const std::optional<FittingShape> shape = Open(masters_, choice, old.form);
  if (!shape) return Fit::NO_SHAPE;
  const bool joinsThem = fitting.row.IsFreeBranch() ? old.arms.size() > 2 : old.arms.size() == 2;
  Meeting meeting = fitting.row.IsFree() && joinsThem ? old : MeetingFor(*shape, choice, old);
  if (fitting.row.IsFree()) {  // as large as the pipes
    for (Meeting::Arm& arm : meeting.arms) {
      if (arm.pipe != nullptr) arm.size = edit.PipeOf(arm.pipe).data.nominalSize;
      if (arm.size == 0) arm.size = old.arms[0].size;
    }
  }
  const std::optional<ElementTree> drawn = Placed(*shape, choice, meeting, edit.Settings());
  if (!drawn) return Fit::NO_MASTER;
  std::vector<PX_NODE*> pipes;
  for (const Meeting::Arm& arm : meeting.arms) {
    if (arm.pipe != nullptr) pipes.push_back(arm.pipe);
  }
  if (PX_NODE* const placed = Insert(edit, *drawn, pipes)) RenewLabel(edit, placed);
  return edit.Commit() ? std::optional(Fit::DONE) : std::nullopt;
}

const Command<CPConnChg> kCommand("PConnChg");

}  // namespace
