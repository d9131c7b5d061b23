// What one click changes in the piping: all of it, or nothing. Each change stands at once, and the next one finds it.
// Groups keep their handles; what was read of one is old once it is put. What is locked stays as it is: it is neither
// divided nor joined, and no fitting takes a part of it.
#pragma once

#include <set>

#include "lib/piping/network.h"
#include "lib/shared/change.h"

class PipingEdit : public Network {
 public:
  explicit PipingEdit(LongWork* work = nullptr, std::span<PX_NODE* const> leaving = {})
      : Network(leaving), settings_(PipingSettings::Stored()), change_(work) {}

  const PipingSettings& Settings() const { return settings_; }

  // ---- any group ----

  // Its data gets the plug-in's version. Beside another one it comes into the same plain group, and onto the same page.
  PX_NODE* Add(ElementTree group, PX_NODE* beside = nullptr);
  PX_NODE* Put(PX_NODE* old, const ElementTree& group);
  // Also its data and layer. Null: there was none.
  PX_NODE* PutNew(PX_NODE* old, ElementTree group, PX_NODE* beside = nullptr);
  void Delete(PX_NODE* old);
  bool Stays(PX_NODE* group) const { return change_.Stays(group); }        // it is locked, and the next prompt says so
  bool Stands(PX_NODE* group) const { return !deleted_.contains(group); }  // still, of those that stood or were put

  // ---- pipes ----

  // In place of its node, where it has one; risers, too.
  PX_NODE* Put(const Pipe& pipe, PX_NODE* beside = nullptr);
  std::vector<PX_NODE*> Split(PX_NODE* pipe, DPOINT at);  // from its start on; one when there is nothing to split
  // With the one of these that goes straight on there. Null: there is none, or something else holds them apart.
  PX_NODE* JoinAt(PX_NODE* pipe, DPOINT at, std::span<PX_NODE* const> others);
  // What these have become, once they were divided or joined: each pipe once, without those that are gone.
  std::vector<PX_NODE*> PartsOf(std::span<PX_NODE* const> pipes) const;
  PX_NODE* PartAt(PX_NODE* pipe, DPOINT at) const;  // of them the one that lies there
  // Of its two ends the one nearer to `from`. Null: nothing is left of it.
  PX_NODE* MoveEnd(PX_NODE* pipe, DPOINT from, DPOINT to, DPOINT connection);
  // Its gaps and those in what it crosses, after levels, ways or sizes have changed. What was not cut stays so.
  void Recut(PX_NODE* pipe);

  bool Check(bool succeeded) { return change_.Check(succeeded); }  // of what was asked of the command API directly
  bool GoesOn() { return change_.GoesOn(); }                       // false: the rest may be left out
  bool Commit() { return change_.Commit(); }  // false: something was refused, and the drawing is as it was

 private:
  PipingSettings settings_;
  std::set<PX_NODE*> deleted_;
  std::vector<std::pair<PX_NODE*, PX_NODE*>> became_;  // a pipe, and another one that has part of it
  Change change_;
};
