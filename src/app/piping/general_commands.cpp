// What general commands ask of the piping while they change a drawing.
#include "lib/piping/bending.h"
#include "lib/piping/kept_gaps.h"
#include "lib/piping/labels.h"
#include "lib/shared/plugin_frame.h"

// General commands have changed the lines of these pipes: the lengths beside them follow. Their lines stay
// untouched.
extern "C" EXPORTED void RenewLabels(platform::WindowId owner, const std::vector<PX_NODE*>& pipes) {
  ServeOwner(owner);
  PipingEdit edit;
  for (PX_NODE* const pipe : pipes) {
    const Pipe& read = edit.PipeOf(pipe);
    if (Identify(pipe).kind == piping::kLabel || !TellsLength(read)) continue;
    const std::array<std::string, 2> texts = TextsNow(edit, pipe, read);
    ElementTree tree = ReadTree(pipe);
    for (ElementTree& member : tree.members) {
      if (member.tag == piping::kFirstTextTag) member.text = texts[0];
      if (member.tag == piping::kSecondTextTag) member.text = texts[1];
    }
    edit.Put(pipe, tree);
  }
  edit.Commit();
}

// 変形. Pipes that moved whole keep the gaps between them; at crossings with others these lie where they cross then.
extern "C" EXPORTED void BendPipes(platform::WindowId owner, const KO_BENT_PIPES& pipes) {
  ServeOwner(owner);
  std::vector<PX_NODE*> changing;  // without the labels among them
  for (const std::vector<PX_NODE*>* const some : {&pipes.bent, &pipes.moved}) {
    std::ranges::copy_if(*some, std::back_inserter(changing),
                         [](PX_NODE* group) { return Identify(group).kind == piping::kPipe; });
  }
  Change change;
  PipingEdit before;
  const KeptGaps gaps(before, changing, pipes.moved);
  change.Check(before.Commit() && pipes.changeOthers());
  PipingEdit edit;
  for (PX_NODE* const group : pipes.bent) Bend(edit, group, pipes.place);
  gaps.Open(edit);
  change.Check(edit.Commit());
  change.Commit();
}
