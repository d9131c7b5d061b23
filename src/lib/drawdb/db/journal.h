// What undo and redo go by: a list of changes, closed into steps.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <span>
#include <vector>

struct PX_CARRIED;
struct PX_ELEMENT;
struct PX_NODE;
struct PX_STORE;

namespace drawdb {

struct OtherInformation;

struct Change {
  enum Kind : std::uint8_t { kLinked, kUnlinked, kRecord, kCarried, kInformation } kind;
  PX_NODE* node;  // null: the drawing's information changed
  union {
    PX_NODE* after;                 // behind which the node stood when it was last in its list
    PX_ELEMENT* record;             // the other record: the old one, or the new one while the change is undone
    PX_CARRIED* carried;            // likewise
    OtherInformation* information;  // likewise
  };
};

class Journal {
 public:
  explicit Journal(PX_STORE& store) : store_(store) {}

  // A change is noted in two steps, so that the second can't fail: Reserve before anything is touched, then Note.
  void Reserve();
  void Note(Change change) noexcept;
  void Release(PX_NODE* node) noexcept;  // a node that was deleted past the journal: frees it if no change names it

  void KeepFor(PX_NODE* node) noexcept;  // the caller, who takes it out or puts it back past the journal

  void CloseStep();
  void Keep(std::size_t steps) noexcept;
  void Clear() noexcept;
  bool Undo();  // not within a change that is being made; neither are steps closed there
  bool Redo();

  // Changes that are made whole or not at all: until such a one has ended, all is noted, and what could be done again
  // stays. They nest.
  void Begin();
  void End(bool stands) noexcept;  // else all since it began is taken back
  bool IsChanging() const { return !begun_.empty(); }
  void KeepMarks(PX_NODE* node);  // which it loses when it is deleted now
  void ForgetMark(std::uint32_t bit) noexcept;
  std::span<const Change> SinceBegin() const;  // of the outermost

  bool IsEmpty() const { return steps_.empty() && open_.empty(); }
  bool CanUndo() const { return applied_ > 0 || !open_.empty(); }
  bool CanRedo() const { return applied_ < steps_.size(); }
  const std::vector<Change>* LastStep() const;  // what Undo would take back
  const std::vector<Change>* NextStep() const;  // what Redo would do again
  int LastId() const { return !open_.empty() ? open_.id : applied_ > 0 ? steps_[applied_ - 1].id : 0; }
  int NextId() const { return CanRedo() ? steps_[applied_].id : 0; }
  bool IsDone(int id) const;
  std::span<const Change> TakeLatest();  // of the open step, since this was last asked

 private:
  struct Step : std::vector<Change> {
    int id = 0;  // its own among the steps of all drawings
  };

  struct Beginning {
    std::size_t change;  // in the open step
    std::size_t marks;
  };
  struct LostMarks {
    std::size_t change;  // which took them
    PX_NODE* node;
    std::uint32_t marks;
  };

  void Turn(Change& change, bool forward) noexcept;
  void TakeBack(const Beginning& to) noexcept;
  void Drop(Step& step, bool applied) noexcept;
  void Forget(const Change& change, bool applied) noexcept;
  void DropRedo() noexcept;

  PX_STORE& store_;
  std::deque<Step> steps_;  // closed; the first `applied_` are in the drawing, the others wait for a redo
  std::size_t applied_ = 0;
  Step open_;
  std::size_t taken_ = 0;  // of the open step, by TakeLatest
  std::vector<Beginning> begun_;
  std::vector<LostMarks> lostMarks_;
  bool passedBy_ = false;  // some node was deleted past it: its old place may lead through any other deleted one
};

}  // namespace drawdb
