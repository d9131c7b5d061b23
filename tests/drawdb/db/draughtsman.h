/*
 * Drives a drawing with random calls, for tests that compare its state before and after.
 * DoSomething prepares a few elements, picks one of sixteen actions and hands it nodes from Any or
 * AnyOfList, which may be null or unfit for the call. Results are ignored on purpose, since a
 * refused call is as good a case as a successful one.
 */
#pragma once

#include <random>

#include "drawing.h"

// A user who does anything at any time.
class Draughtsman {
 public:
  Draughtsman(PX_DB& db, unsigned seed) : db_(db), random_(seed) {}
  virtual ~Draughtsman() = default;

  void DoSomething() {
    // The figure may point into these characters, so they have to live until the call below is
    // over.
    const std::string words = "text " + std::to_string(Below(1000));
    const PX_ELEMENT plain = AnyFigure(words.c_str());
    const PX_ELEMENT group = Empty(PX_TYPE_GROUP);
    const PX_ELEMENT head = Empty(PX_TYPE_FIGURE_GROUP);
    const PX_ELEMENT symbol = Symbol(Below(100), 0);
    switch (Below(16)) {
      case 0:
      case 1: PXioAppendElement(&plain, &db_); break;
      case 2: PXioAppendElement(&group, &db_); break;
      case 3: PXioInsertElement(AnyOfList(), &plain, &db_); break;
      case 4: PXioChangeElement(Any(), &plain, &db_); break;
      case 5: PXioDeleteElement(Any(), &db_); break;
      case 6: PXioAppendMemberElement(Any(), Below(3) == 0 ? &group : &plain, &db_); break;
      case 7: {
        PX_NODE* member = Any();
        // The owner is null when the node itself is null or stands directly in the list, so this
        // also tries to append a member to nothing.
        PXioAppendMemberElementExt(PXioGetOwner(member), member, &plain, &db_);
        break;
      }
      case 8: PXioSetTag(Any(), 8, Below(5)); break;
      case 9: PXioSetTagString(Any(), Below(3) == 0 ? nullptr : words.c_str()); break;
      case 10: PXioCreateFgroupHead(&head, &db_); break;
      case 11: PXioAppendFgroup(Any(), &symbol, &db_); break;
      // Cases 12 to 15 end here, a quarter of all calls.
      default: PXioDeleteElement(AnyOfList(), &db_);  // so that the drawing stays small and its elements meet again
    }
  }

  // An override can bring in other kinds of figures; words stays valid only until DoSomething
  // returns.
  virtual PX_ELEMENT AnyFigure(const char* words) {
    const PX_ELEMENT line = Line(Below(100), Below(100), Below(100), Below(100));
    return Below(2) != 0 ? line : Text(Below(100), Below(100), words);
  }

  // Gives 0 to limit - 1; limit must be above zero, as it is the divisor.
  int Below(int limit) { return static_cast<int>(random_() % static_cast<unsigned>(limit)); }

  PX_NODE* Any() {
    // Null is one of the choices, so there is something to pick even in an empty drawing.
    std::vector<PX_NODE*> nodes{nullptr};
    for (const auto read : {PXioReadElement, PXioReadFgroupElement}) {
      for (PX_NODE* node = read(nullptr, 0, nullptr, &db_); node != nullptr; node = read(node, 1, nullptr, &db_)) {
        for (PX_NODE* each = node; each != nullptr; each = PXioReadNextMember(each, nullptr, &db_)) {
          nodes.push_back(each);
        }
      }
    }
    return nodes[static_cast<std::size_t>(Below(static_cast<int>(nodes.size())))];
  }

 private:
  PX_NODE* AnyOfList() {
    const int count = PXioGetElmNum(&db_);
    return count > 0 ? PXioReadElement(nullptr, Below(count), nullptr, &db_) : nullptr;
  }

  PX_DB& db_;
  std::mt19937 random_;
};
