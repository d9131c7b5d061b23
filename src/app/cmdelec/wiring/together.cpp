#include "app/cmdelec/wiring/together.h"

#include "app/cmdelec/wiring/marks.h"
#include "lib/curves/boxes.h"

namespace {

bool IsMark(const ElementTree& member) {
  return member.tag == electrical::kNote || std::ranges::find(kAllTicks, member.tag) != kAllTicks.end();
}

bool HasMarks(const Run& run) { return std::ranges::any_of(run.others, IsMark); }

bool TellsOfOthers(const Run& run) {
  int ticks = 0;
  int kinds = 0;
  for (const ElementTree& member : run.others) {
    ticks += member.tag == electrical::kTick || member.tag == electrical::kEarthTick;
    kinds += member.tag == electrical::kNote && member.element.type == PX_TYPE_TEXT &&
             member.Record().characters != platform::FieldText(run.data.note);
  }
  return ticks > run.data.wires + run.data.earths || kinds > 1;
}

bool GoSameWay(const Path& a, const Path& b) {
  constexpr double kSame = 1e-3;
  const double length = a.Length();
  return std::fabs(b.Length() - length) <= kSame &&
         std::ranges::all_of(std::array{0.0, length / 2, length},
                             [&](double at) { return geometry::Distance(a.At(at), b.At(at)) <= kSame; });
}

}  // namespace

Together DrawnWith(PX_NODE* node, const Runs& runs) {
  if (ClassOf(node) != electrical::kRun) return {node};
  const Run& run = runs.Before(node);
  if (run.route.IsEmpty()) return {node};
  std::vector<PX_NODE*> all = FindElectrical(geometry::Around(run.route.At(0), 1), electrical::kRun, run.Page());
  std::erase_if(all, [&](PX_NODE* other) { return !GoSameWay(run.route, runs.Before(other).route); });
  const auto hasMarks = [&](PX_NODE* one) { return HasMarks(runs.Before(one)); };
  auto first = std::ranges::find(all, node);
  if (first == all.end()) return {node};
  while (first != all.begin() && !hasMarks(*first)) --first;
  return {*first, {first + 1, std::find_if(first + 1, all.end(), hasMarks)}};
}

KO_WANTED IsTelling(std::uint32_t classes) {
  return [isWanted = IsElectrical(classes)](PX_NODE* element) {
    return isWanted(element) && DrawnWith(element).telling == element;
  };
}

void TakeToldBy(const Run& run, WireStyle& style, const Runs& runs) {
  std::vector<PX_NODE*> others;
  if (!HasMarks(run) || TellsOfOthers(run)) {  // else another was drawn over it by itself
    Together together = DrawnWith(run.group.node, runs);
    if (together.telling == run.group.node) others = std::move(together.others);
  }
  style.alsoTold.clear();
  for (PX_NODE* const other : others) style.alsoTold.push_back(KindOf(runs.Before(other).data));
  TakeTyped(run, style);
  std::ranges::transform(others, style.alsoTold.begin(), [&](PX_NODE* other) { return KindOf(runs.Now(other).data); });
}

void TakeAlong(RunEditor& editor, PX_NODE* run) {
  const Run& lead = editor.Now(run);
  for (PX_NODE* const other : DrawnWith(run, editor).others) {
    const Run& before = editor.Before(other);
    Run& now = editor[other] = lead;
    std::erase_if(now.others, IsMark);
    now.group = before.group;
    now.data = before.data;
    now.data.length = lead.data.length;
  }
}
