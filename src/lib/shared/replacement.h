// What one click of an editing command changes in the drawing, told beforehand: all of it, or nothing.
#pragma once

#include "lib/shared/change.h"

class Replacement {
 public:
  // A filled area, a dimension or another special group becomes a plain one when a line of it changes its shape, unless
  // such groups are kept.
  explicit Replacement(bool keepsSpecialGroups = false) : keepsSpecialGroups_(keepsSpecialGroups) {}
  void KeepSpecialGroups(bool keeps) { keepsSpecialGroups_ = keeps; }  // around what is put from now on

  // The pieces take the place of the old element: in its group, on its page and level, with its tags and data. Without
  // any it goes. What lay open beside it, and goes too, shortens its wire as well.
  void Put(PX_NODE* old, std::span<const PX_ELEMENT> pieces, double open = 0);
  void Put(PX_NODE* old, const PX_ELEMENT& piece) { Put(old, {&piece, 1}); }
  void Add(const PX_ELEMENT& figure) { figures_.push_back(figure); }  // on the current page

  // False: refused or stopped, and the drawing is as it was. With a group, what was added becomes one like this.
  bool Commit(const ElementTree* group = nullptr, LongWork* work = nullptr);
  PX_NODE* Made() const { return made_; }                      // that group, or the last element added
  std::span<PX_NODE* const> New() const { return appended_; }  // all that was made, pieces too

 private:
  struct Old {
    PX_NODE* node;
    PX_ELEMENT before;
    bool keepsSpecialGroups;
    double open;
    std::vector<PX_ELEMENT> pieces;
  };

  void Replace(const Old& old, Change& change);
  void MakePlain(PX_NODE* member, Change& change);
  void MakeFigures(const ElementTree* group, Change& change);

  bool keepsSpecialGroups_;
  std::vector<Old> olds_;
  std::vector<PX_ELEMENT> figures_;
  PX_NODE* made_ = nullptr;

  std::vector<PX_NODE*> appended_;
  std::vector<PX_NODE*> replaced_;  // goes when all else stands
};

PX_ELEMENT WithCurrentAttributes(PX_ELEMENT figure);  // colour, line type, width, end marks and layer
