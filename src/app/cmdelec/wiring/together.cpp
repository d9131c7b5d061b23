#include "app/cmdelec/wiring/together.h"

#include "app/cmdelec/wiring/marks.h"
#include "lib/curves/boxes.h"
#include "lib/curves/likeness.h"
#include "lib/curves/route_foot.h"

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

}  // namespace

Together DrawnWith(PX_NODE* node, const Runs& runs) {
  if (ClassOf(node) != electrical::kRun) return {node};
  const Run& run = runs.Before(node);
  if (run.route.IsEmpty()) return {node};
  std::vector<PX_NODE*> all = FindElectrical(geometry::Around(run.route.At(0), 1), electrical::kRun, run.Page());
  std::erase_if(all, [&](PX_NODE* other) {
    const Path& its = runs.Before(other).route;
    return its.IsEmpty() || !geometry::GoTheSameWay(run.route.Elements(), its.Elements());
  });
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

namespace {

// From whichever end. Some of it may have been cut out since.
bool LeadsAsWell(const Run& standing, const Run& run) {
  if (standing.route.IsEmpty()) return false;
  const std::vector<PX_ELEMENT> way = run.route.Elements();
  const std::vector<PX_ELEMENT> its = standing.route.Elements();
  const DPOINT start = standing.PointOf(electrical::kStart).value_or(standing.route.At(0));
  const DPOINT end = standing.PointOf(electrical::kEnd).value_or(standing.route.At(standing.route.Length()));
  const auto meets = [&](DPOINT from, DPOINT to) {
    return geometry::Distance(from, run.route.At(0)) <= kLeastWire &&
           geometry::Distance(to, run.route.At(run.route.Length())) <= kLeastWire;
  };
  return (meets(start, end) || meets(end, start)) && its[0].layer == way[0].layer && geometry::LiesOn(its, way);
}

// One for each; none where one is missing.
std::vector<PX_NODE*> StandingOf(const Run& run, std::span<const electrical::RunData> kinds, const Runs& runs) {
  std::vector<PX_NODE*> near = FindElectrical(AreaOf(run.route), electrical::kRun, run.Page());
  std::erase_if(near, [&](PX_NODE* node) {
    if (!LeadsAsWell(runs.Before(node), run)) return true;
    const Together together = DrawnWith(node, runs);
    return TellsOfOthers(runs.Before(together.telling)) && together.others.size() + 1 != kinds.size();
  });
  std::vector<PX_NODE*> standing;
  for (const electrical::RunData& kind : kinds) {
    const auto kindOf = [&](PX_NODE* node) { return KindOf(runs.Before(node).data); };
    const auto same = std::ranges::find(near, KindOf(kind), kindOf);
    if (same == near.end()) return {};
    standing.push_back(*same);
    near.erase(same);
  }
  return standing;
}

Run DrawnAnew(const Run& before, Run now, bool keepsTicks) {
  now.group = before.group;
  std::ranges::copy(before.data.note, now.data.note);
  for (Gap gap : before.gaps) {
    gap.from = now.route.Nearest(before.route.At(gap.from));
    gap.to = now.route.Nearest(before.route.At(gap.to));
    if (gap.from > gap.to) {  // it comes from the other end
      std::swap(gap.from, gap.to);
      std::swap(gap.fromAngle, gap.toAngle);
    }
    now.Open({&gap, 1});
  }
  std::ranges::copy_if(before.others, std::back_inserter(now.others), [&](const ElementTree& member) {
    return IsMark(member) && (keepsTicks || member.tag == electrical::kNote);
  });
  return now;
}

bool LooksAs(const Run& before, const Run& now) {
  const auto areAlike = [](const ElementTree& a, const ElementTree& b) {
    return a.tag == b.tag && geometry::AreAlike(a.Record(), b.Record());
  };
  return std::fabs(now.data.length - before.data.length) <= kLeastWire &&
         std::ranges::equal(Drawn(before).members, Drawn(now).members, areAlike);
}

}  // namespace

PX_NODE* AddTogether(RunEditor& editor, Run run, std::span<const electrical::RunData> kinds) {
  const std::vector<PX_NODE*> standing = StandingOf(run, kinds, editor);
  const bool hasTicks = HasMarks(run);
  for (std::size_t i = 0; i < kinds.size(); ++i) {  // the first one has what they show
    run.data = kinds[i];
    const Run* const before = standing.empty() ? nullptr : &editor.Before(standing[i]);
    const Run now = before != nullptr ? DrawnAnew(*before, run, !hasTicks) : run;
    if (before == nullptr) {
      editor.Add(now);
    } else if (!LooksAs(*before, now)) {
      editor[standing[i]] = now;
    }
    run.Drop(kAllTicks);
  }
  return standing.empty() ? nullptr : standing[0];
}
