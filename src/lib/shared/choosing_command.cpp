#include "lib/shared/choosing_command.h"

#include "lib/shared/selection_panel.h"

std::vector<Parameter> ChoosingCommand::Parameters() {
  std::vector<Parameter> all = OtherParameters();
  if (isOneByOne_) return all;
  all.insert(all.end(), {{nullptr, removes_, ids_.removes},
                         {"枠内"_sj, inside_, ids_.inside},
                         {"枠上"_sj, crossing_, ids_.crossing},
                         {"要素"_sj, single_, ids_.single}});
  return all;
}

bool ChoosingCommand::Choose() {
  corner_.reset();
  isChosen_ = false;
  if (inside_ + crossing_ + single_ == 0) inside_ = 1;
  return true;
}

void ChoosingCommand::TakeOneByOne() {
  isOneByOne_ = true;
  inside_ = crossing_ = 0;
  single_ = 1;
}

const char* ChoosingCommand::Prompt() const { return ChoosingPrompt(!TakesFrames(), corner_.has_value()); }

Awaited ChoosingCommand::Awaits() const {
  if (isChosen_) return {.events = 0};
  if (TakesFrames()) return {.events = PEV_GETPOS_FREE};
  Awaited awaited = Wants();
  awaited.events = PEV_GETELEM | PEV_LOCKLAYER;
  return awaited;
}

void ChoosingCommand::OnPointEvent(DPOINT point) {
  if (!corner_) {
    corner_ = point;
    return;
  }
  const DRECT frame{corner_->x, corner_->y, point.x, point.y};
  corner_.reset();
  const Awaited wanted = Wants();
  const PX_SEARCH search = SearchFor(wanted.kinds, (inside_ ? PX_INSIDE : 0U) | (crossing_ ? PX_CROSSING : 0U));
  Take(FindWanted(&frame, search, wanted.isWanted));
}

void ChoosingCommand::Take(std::span<PX_NODE* const> elements) {
  if (!chosen_) chosen_.reset(KoMARK_MAKE());
  for (PX_NODE* const element : elements) TakeInto(chosen_.get(), element, Removes());
  if (chosen_.Count() == 0) chosen_.reset();
  if (chosen_) OnChosen();
}

void ChoosingCommand::DropChosen() {
  corner_.reset();
  ForgetChosen();
}

void ChoosingCommand::OnPanelEvent(int part, int before) {
  if (part == ids_.done) {
    if (chosen_) OnDone();
  } else if (part == ids_.inside || part == ids_.crossing || part == ids_.single) {
    ChooseWay(part);
  } else if (part != ids_.removes) {
    OnOtherPart(part, before);
  }
}

// Frames exclude single elements, and the last way cannot be switched off.
void ChoosingCommand::ChooseWay(int part) {
  corner_.reset();
  int& way = part == ids_.inside ? inside_ : part == ids_.crossing ? crossing_ : single_;
  if (inside_ + crossing_ + single_ == 0) way = 1;
  if (part == ids_.single) {
    inside_ = crossing_ = 0;
  } else {
    single_ = 0;
  }
  SetValue(ids_.inside, inside_);
  SetValue(ids_.crossing, crossing_);
  SetValue(ids_.single, single_);
}
