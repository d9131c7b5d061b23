// Sets of elements for a `for`, in drawing order. The element at hand may be changed, moved or deleted:
//
//   const Mark found(KoSERCH_EW(&frame));
//   for (PX_NODE* element : found) …
//   for (PX_NODE* member : MembersOf(group)) …
#pragma once

#include <memory>
#include <vector>

#include "lib/cadapi/cadapi.h"

// Null begins and ends.
template <class Next>
class ElementIterator {
 public:
  ElementIterator() = default;
  ElementIterator(Next next, PX_NODE* first) : next_(next), here_(first), behind_(Behind()) {}

  PX_NODE* operator*() const { return here_; }
  ElementIterator& operator++() {
    here_ = behind_;
    behind_ = Behind();
    return *this;
  }
  bool operator==(std::default_sentinel_t) const { return here_ == nullptr; }

 private:
  PX_NODE* Behind() const { return here_ != nullptr ? next_(here_) : nullptr; }

  Next next_{};
  PX_NODE* here_ = nullptr;
  PX_NODE* behind_ = nullptr;  // known before anything happens to the one here
};

struct FreeMark {
  void operator()(PX_MARK* mark) const { KoMARK_FREE(mark); }
};

// Owns a mark. What is marked within groups comes, too.
class Mark : public std::unique_ptr<PX_MARK, FreeMark> {
 public:
  using unique_ptr::unique_ptr;

  int Count() const { return KoCOUNT_MARKINDEX(get()); }
  std::vector<PX_NODE*> Elements() const {
    std::vector<PX_NODE*> all;
    for (PX_NODE* const element : *this) all.push_back(element);
    return all;
  }

  struct Next {
    PX_MARK* mark;
    PX_NODE* operator()(PX_NODE* element) const { return KoGET_MARKEXTR(mark, element); }
  };
  ElementIterator<Next> begin() const { return {Next{get()}, KoGET_MARKEXTR(get(), nullptr)}; }
  static std::default_sentinel_t end() { return {}; }
};

// What groups within the group hold comes right behind them.
class MembersOf {
 public:
  explicit MembersOf(PX_NODE* group) : next_{group, KoGET_OWNER(group) != nullptr} {}

  struct Next {
    PX_NODE* group;
    bool isInner;  // then the members of the group around it follow

    PX_NODE* operator()(PX_NODE* member) const {
      PX_NODE* const next = KoGET_NEXTMEMBER(member);
      PX_NODE* owner = isInner && next != nullptr ? KoGET_OWNER(next) : group;
      while (owner != nullptr && owner != group) owner = KoGET_OWNER(owner);
      return owner != nullptr ? next : nullptr;
    }
  };
  ElementIterator<Next> begin() const { return {next_, next_(next_.group)}; }
  static std::default_sentinel_t end() { return {}; }

 private:
  Next next_;
};

// What crosses and can be cut: the kinds that geometry::HasFigure tells.
inline constexpr std::uint32_t kLinesAndCurves =
    PX_KIND_LINE | PX_KIND_CIRCLE | PX_KIND_ARC | PX_KIND_ELLIPSE | PX_KIND_ELLIPTIC_ARC;

inline PX_ELEMENT Read(PX_NODE* element) {
  PX_ELEMENT record{};
  KoGET_ELEMENT(element, 0, &record);
  return record;
}

// What an area holds, or the whole drawing; nothing on locked layers. The search mask stays set.
inline Mark FindUnlocked(const DRECT* area, const PX_SEARCH& search) {
  constexpr int kLeavesLocked = 100;
  std::int32_t before = 0;
  KoSET_SERCHMASK(&search);
  KoGET_SERCHMASK_EX(kLeavesLocked, &before);
  KoSET_SERCHMASK_EX(kLeavesLocked, 1);
  Mark found(KoSERCH_EW(area));
  KoSET_SERCHMASK_EX(kLeavesLocked, before);
  return found;
}
