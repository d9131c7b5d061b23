/*
 * Sets undo, redo, marks and nested changes against Contents taken at known moments, mostly while
 * a Draughtsman makes random changes. PXioUndoFgSet switches recording on or off, PXioMakUndoPass
 * closes a step, and PXioBeginChange and PXioEndChange bracket changes that are kept or taken back
 * as a whole. The allocation functions are replaced for the whole program, so that the last test
 * can let memory run out at a chosen point.
 */
#include <cstdlib>
#include <new>

#include "draughtsman.h"
#include "out_of_memory.h"
#include "platform/text.h"

// Below zero there is no limit. Otherwise it is the number of allocations that still succeed; once
// it reaches 0, each further one throws until the value is set back.
int allocationsLeft = -1;

void* operator new(std::size_t size) {
  if (allocationsLeft == 0) throw std::bad_alloc();
  if (allocationsLeft > 0) --allocationsLeft;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
// Does not count and is not made to fail; it is replaced so that its memory also comes from malloc
// and suits the delete below.
void* operator new(std::size_t size, const std::nothrow_t& /*tag*/) noexcept { return std::malloc(size); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

// A null node asks for the first marked one, and each answer leads to the next.
int CountMarked(const PX_MARK* mark) {
  int count = 0;
  for (PX_NODE* node = nullptr; (node = PXioGetExtNextMark(node, mark)) != nullptr;) ++count;
  return count;
}

TEST(Undo, GivesBackEveryStateThatTheDrawingHad) {
  for (unsigned seed = 1; seed <= 10; ++seed) {
    SCOPED_TRACE(seed);
    Drawing db;
    Draughtsman user(db, seed);
    for (int i = 0; i < 20; ++i) user.DoSomething();
    // Recording starts only here, so the first twenty changes can never be undone and the state
    // after them is the lowest one.
    PXioUndoFgSet(&db, 1);
    PX_MARK* mark = PXioCreateMark(&db);

    // The last entry always equals the drawing as it is now, and each entry before it is one undo
    // step away.
    std::vector<std::vector<std::string>> states{Contents(db)};
    for (int i = 0; i < 200; ++i) {
      if (user.Below(10) == 0) {  // some steps back, and a new way on from there
        // The first state has no step beneath it, so going back stops there.
        for (int back = user.Below(4); back > 0 && states.size() > 1; --back) {
          ASSERT_EQ(PXioUndoStep(&db), 1);
          states.pop_back();
          ASSERT_EQ(Contents(db), states.back());
        }
      }
      const PX_ELEMENT line = Line(i, 0, 0, 0);
      // One change that is sure to succeed, so that the step is not empty even if all the random
      // calls are refused; otherwise steps and states would no longer match in number.
      PXioAppendElement(&line, &db);
      for (int change = user.Below(6); change > 0; --change) user.DoSomething();
      PXioSetMark(user.Any(), mark);
      PXioMakUndoPass(&db);
      states.push_back(Contents(db));
      // The walk over the marked nodes and the stored number must agree, also after marked
      // elements were deleted or brought back.
      ASSERT_EQ(CountMarked(mark), PXioGetMarkNum(mark));
    }
    for (std::size_t i = states.size() - 1; i > 0; --i) {
      ASSERT_EQ(PXioUndoStep(&db), 1);
      ASSERT_EQ(Contents(db), states[i - 1]);
      ASSERT_EQ(CountMarked(mark), PXioGetMarkNum(mark));
    }
    EXPECT_EQ(PXioUndoStep(&db), 0);
    // Forward again through the same states, which also shows that the way back has lost nothing.
    for (std::size_t i = 1; i < states.size(); ++i) {
      ASSERT_EQ(PXioRedoStep(&db), 1);
      ASSERT_EQ(Contents(db), states[i]);
    }
    EXPECT_EQ(PXioRedoStep(&db), 0);
  }
}

// All that a change did, and changes within it, in the middle of a step and with steps that could be done again.
TEST(Undo, KnowsNothingOfAChangeThatWasTakenBack) {
  for (unsigned seed = 1; seed <= 200; ++seed) {
    SCOPED_TRACE(seed);
    Drawing db;
    Draughtsman user(db, seed);
    for (int i = 0; i < 20; ++i) user.DoSomething();
    // Every eighth seed runs without recording, since a change must be taken back completely in
    // that case too.
    PXioUndoFgSet(&db, seed % 8 != 0);
    PX_MARK* const mark = PXioCreateMark(&db);
    const auto marked = [&] {
      std::vector<PX_NODE*> nodes;
      for (PX_NODE* node = nullptr; (node = PXioGetExtNextMark(node, mark)) != nullptr;) nodes.push_back(node);
      return nodes;
    };
    for (int i = 0; i < 40; ++i) {
      user.DoSomething();
      if (user.Below(4) == 0) PXioMakUndoPass(&db);
    }
    // Leaves up to three steps that can be done again, which the change below must not lose once
    // it is taken back.
    for (int back = user.Below(4); back > 0; --back) PXioUndoStep(&db);
    for (int i = 0; i < 5; ++i) PXioSetMark(user.Any(), mark);
    const auto before = Contents(db);
    const auto markedBefore = marked();

    ASSERT_EQ(PXioBeginChange(&db), 1);
    for (int i = user.Below(40); i > 0; --i) {
      user.DoSomething();
      if (user.Below(4) != 0) continue;
      const auto within = Contents(db);
      PXioBeginChange(&db);
      for (int more = user.Below(6); more > 0; --more) user.DoSomething();
      // No step can be undone while a change is open.
      EXPECT_EQ(PXioUndoStep(&db), 0);
      PXioMakUndoPass(&db);
      const bool stands = user.Below(2) != 0;
      PXioEndChange(stands, &db);
      // A refused inner change goes back only to its own beginning; what the outer one did before
      // it stays until the outer one ends.
      if (!stands) {
        ASSERT_EQ(Contents(db), within);
      }
    }
    PXioEndChange(0, &db);
    ASSERT_EQ(Contents(db), before);
    ASSERT_EQ(marked(), markedBefore);

    // Goes forward as far as possible and the same number of steps back, to prove that the steps
    // which could be done again before the change still work.
    int steps = 0;
    for (; PXioRedoStep(&db) != 0; ++steps) Contents(db);
    for (; steps > 0; --steps) PXioUndoStep(&db);
    ASSERT_EQ(Contents(db), before);

    PXioBeginChange(&db);
    const PX_ELEMENT line = Line(1, 2, 3, 4);
    PXioAppendElement(&line, &db);
    // Asks for the end of a step in the middle of a change that will stand; going all the way back
    // and forward must still lead to the same result.
    PXioMakUndoPass(&db);
    for (int i = user.Below(10); i > 0; --i) user.DoSomething();
    PXioEndChange(1, &db);
    const auto after = Contents(db);
    // Without recording there is nothing to step through.
    if (PXioUndoFgGet(&db) == 0) continue;
    while (PXioUndoStep(&db) != 0) ++steps;
    for (; steps > 0; --steps) ASSERT_EQ(PXioRedoStep(&db), 1);
    ASSERT_EQ(Contents(db), after);
  }
}

// Rubber bands and readers change the drawing past the journal.
TEST(Undo, StandsChangesThatItWasNotToldOf) {
  for (unsigned seed = 1; seed <= 10; ++seed) {
    SCOPED_TRACE(seed);
    Drawing db;
    Draughtsman user(db, seed);
    PX_MARK* mark = PXioCreateMark(&db);
    for (int i = 0; i < 4000; ++i) {
      // Gives 0 in about a third of the rounds, so recorded and unrecorded changes mix and the
      // journal often names elements that have since changed or gone.
      PXioUndoFgSet(&db, user.Below(3));
      user.DoSomething();
      PXioSetMark(user.Any(), mark);
      switch (user.Below(16)) {
        case 0: PXioMakUndoPass(&db); break;
        case 1:
        case 2: PXioUndoStep(&db); break;
        case 3: PXioRedoStep(&db); break;
        case 4: PXioCheckUndo(user.Below(10), &db); break;
      }
      if (user.Below(500) == 0) PXioClearUndoElement(&db);

      int count = 0;
      PX_NODE* last = nullptr;
      for (PX_NODE* node = PXioReadElement(nullptr, 0, nullptr, &db); node != nullptr; ++count) {
        // Looks back from each node to the one before it, or to null from the first, so a link
        // that is wrong in just one direction is found as well.
        ASSERT_EQ(PXioReadElement(node, -1, nullptr, &db), last);
        last = node;
        node = PXioReadElement(node, 1, nullptr, &db);
      }
      ASSERT_EQ(count, PXioGetElmNum(&db));
      ASSERT_EQ(CountMarked(mark), PXioGetMarkNum(mark));
    }
    while (PXioUndoStep(&db) != 0) Contents(db);
    while (PXioRedoStep(&db) != 0) Contents(db);
  }
}

TEST(Undo, FindsThePlaceOfAnElementWhoseNeighboursAreGone) {
  Drawing db;
  PX_NODE* nodes[5];
  for (int i = 0; i < 5; ++i) {
    const PX_ELEMENT line = Line(i, 0, 0, 0);
    nodes[i] = PXioAppendElement(&line, &db);
  }
  PXioUndoFgSet(&db, 1);
  PXioDeleteElement(nodes[3], &db);
  PXioUndoFgSet(&db, 0);
  PXioDeleteElement(nodes[2], &db);
  // Node 3 was recorded as deleted while 2 stood before it. With 2 and 1 gone unrecorded, the undo
  // has to put it between 0 and 4, the nearest that are left.
  PXioDeleteElement(nodes[1], &db);
  EXPECT_EQ(PXioUndoStep(&db), 1);
  EXPECT_EQ(PXioReadElement(nodes[0], 1, nullptr, &db), nodes[3]);
  EXPECT_EQ(PXioReadElement(nodes[3], 1, nullptr, &db), nodes[4]);
}

TEST(Undo, LeavesAloneWhatWentWithItsGroup) {
  Drawing db;
  const PX_ELEMENT group = Empty(PX_TYPE_GROUP);
  const PX_ELEMENT line = Line(0, 0, 1, 1);
  PX_NODE* node = PXioAppendElement(&group, &db);
  PXioUndoFgSet(&db, 1);
  PXioAppendMemberElement(node, &line, &db);
  PXioUndoFgSet(&db, 0);
  // The group goes unrecorded and takes its member along, so the undo below finds that the element
  // it should remove is no longer in the drawing.
  PXioDeleteElement(node, &db);
  PX_NODE* next = PXioAppendElement(&line, &db);  // may not take the place of what the journal still names
  PXioAppendElement(&line, &db);
  PXioUndoStep(&db);
  EXPECT_EQ(PXioGetElmNum(&db), 2);
  EXPECT_EQ(PXioReadElement(nullptr, 0, nullptr, &db), next);
}

// Callers take single changes back and do them again, in any order and between the steps.
TEST(Undo, StandsSingleChangesInAnyOrder) {
  for (unsigned seed = 1; seed <= 10; ++seed) {
    SCOPED_TRACE(seed);
    Drawing db;
    Draughtsman user(db, seed);
    std::vector<PX_NODE*> out;
    PXioUndoFgSet(&db, 1);
    for (int i = 0; i < 4000; ++i) {
      user.DoSomething();
      PX_NODE* node = user.Any();
      PX_NODE* owner = PXioGetOwner(node);
      // A node stands either in the list or in a group, so at most one of the two calls succeeds
      // and the sum tells whether the node was taken out.
      if (PXioUndoDelElement(node, &db) + PXioUndoDelMemberElement(node, &db) == 1) out.push_back(node);
      if (!out.empty() && user.Below(3) != 0) {
        // Nodes stay in the collection after they are put back, so later rounds also try to add
        // one that is already there.
        node = out[static_cast<std::size_t>(user.Below(static_cast<int>(out.size())))];
        owner = PXioGetOwner(node);
        PX_NODE* after = user.Any();
        if (owner == nullptr) {
          PXioUndoAddElement(node, after, &db);
        } else {
          // A place counts only among members of the same group; any other node is replaced by
          // null.
          PXioUndoAddMemberElement(node, owner, PXioGetOwner(after) == owner ? after : nullptr, &db);
        }
      }
      switch (user.Below(12)) {
        case 0:
        case 1: PXioMakUndoPass(&db); break;
        case 2:
        case 3: PXioUndoStep(&db); break;
        case 4: PXioRedoStep(&db); break;
        case 5: PXioCheckUndo(user.Below(10), &db); break;
      }
      int count = 0;
      for (node = PXioReadElement(nullptr, 0, nullptr, &db); node != nullptr; ++count) {
        node = PXioReadElement(node, 1, nullptr, &db);
      }
      // Adding a node twice or losing one would make the walk and the stored number differ.
      ASSERT_EQ(count, PXioGetElmNum(&db));
    }
    while (PXioUndoStep(&db) != 0) Contents(db);
    while (PXioRedoStep(&db) != 0) Contents(db);
  }
}

TEST(Undo, OfAStepLeavesWhatWasAlreadyTakenBack) {
  Drawing db;
  const PX_ELEMENT group = Empty(PX_TYPE_GROUP);
  const PX_ELEMENT line = Line(0, 0, 1, 1);
  const PX_ELEMENT other = Line(0, 0, 2, 2);
  PX_NODE* first = PXioAppendElement(&line, &db);
  PX_NODE* deleted = PXioAppendElement(&line, &db);
  const auto before = Contents(db);
  PXioUndoFgSet(&db, 1);
  // The step holds four changes of different kinds: a deletion, a change, a new group and a member
  // in it.
  PXioDeleteElement(deleted, &db);
  PXioChangeElement(first, &other, &db);
  PX_NODE* holder = PXioAppendElement(&group, &db);
  PX_NODE* member = PXioAppendMemberElement(holder, &line, &db);
  PXioMakUndoPass(&db);
  const auto after = Contents(db);

  EXPECT_EQ(PXioUndoDelMemberElement(member, &db), 1);
  EXPECT_EQ(PXioGetMemberNum(holder), 0);
  // Taking the member out and putting it back must give exactly the state after the step, with the
  // same node in the same place.
  EXPECT_EQ(PXioUndoAddMemberElement(member, holder, nullptr, &db), 1);
  EXPECT_EQ(Contents(db), after);
  EXPECT_EQ(PXioUndoDelElement(holder, &db), 1);
  EXPECT_EQ(PXioUndoChgElement(first, &line, &db), 1);
  EXPECT_EQ(PXioUndoAddElement(deleted, first, &db), 1);
  EXPECT_EQ(Contents(db), before);
  EXPECT_EQ(PXioUndoAddElement(deleted, first, &db), 0) << "it is there";
  // All parts of the step have been taken back one by one, so the step still counts as undone but
  // must alter nothing.
  EXPECT_EQ(PXioUndoStep(&db), 1);
  EXPECT_EQ(Contents(db), before);
}

TEST(Undo, GivesADeletedLayerItsNameGroupAndLookAgain) {
  Drawing db;
  PX_LAYER_TABLE& table = db.info->layers;
  // Gathers all that deleting the layer may change, so that one comparison covers names, group and
  // switches.
  const auto layer = [&] {
    return std::tuple(db.info->layerNames, std::string(table.shortTexts[4]), table.display.Has(4), table.detect.Has(4),
                      table.lock.Has(4));
  };
  const auto unnamed = layer();
  PXioSetLayerName(0, 4, "冷水管"_sj, &db);
  platform::CopyText(table.shortTexts[4], "空調"_sj);
  // Detection and lock are set away from their first values, so that a deletion which forgot them
  // would be noticed.
  table.detect.Set(4, false);
  table.lock.Set(4);
  const auto named = layer();
  PXioUndoFgSet(&db, 1);
  PXioBeginChange(&db);
  PXioDeleteLayer(0, 4, &db);
  // Taking the change back must restore the layer and leave no step behind in the journal.
  PXioEndChange(0, &db);
  EXPECT_EQ(layer(), named) << "the change was refused";
  EXPECT_EQ(PXioIsUndo(&db), 0);

  PXioDeleteLayer(0, 4, &db);
  EXPECT_EQ(layer(), unnamed);
  std::vector<DRECT> areas;
  EXPECT_EQ(PXioGetStepAreas(&db, 0, &areas), 0) << "all that lies on it looks different";
  PXioUndoStep(&db);
  EXPECT_EQ(layer(), named);
  PXioRedoStep(&db);
  EXPECT_EQ(layer(), unnamed);
  PXioUndoStep(&db);
  EXPECT_EQ(layer(), named);
}

TEST(Undo, AndTheDrawingStayAsTheyWereWhenMemoryRunsOut) {
  // Too long to be kept inside a string object, so storing it takes an allocation that can fail.
  const PX_ELEMENT text = Text(1, 2, "a text of some length, so that it needs memory of its own");
  const PX_ELEMENT lines[] = {Line(0, 0, 1, 1), text, Line(0, 0, 2, 2)};
  const Drawing other;
  using Change = std::function<bool(PX_DB&, PX_NODE*)>;
  const std::pair<const char*, Change> changes[] = {
      {"append", [&](PX_DB& db, PX_NODE*) { return PXioAppendElement(&text, &db) != nullptr; }},
      {"change", [&](PX_DB& db, PX_NODE* node) { return PXioChangeElement(node, &text, &db) != nullptr; }},
      {"delete", [&](PX_DB& db, PX_NODE* node) { return PXioDeleteElement(node, &db) != 0; }},
      {"layer", [&](PX_DB& db, PX_NODE*) { return PXioDeleteLayer(0, 3, &db) != 0; }},
      {"sheet", [&](PX_DB& db, PX_NODE*) { return PXioSetDBInfo(other.info, &db) != 0; }},
      {"tag", [&](PX_DB&, PX_NODE* node) { return PXioSetTagString(node, text.characters) != 0; }},
      {"several", [&](PX_DB& db, PX_NODE*) { return PXioAppendElementEx2(3, lines, nullptr, &db) != 0; }},
      {"group", [&](PX_DB& db, PX_NODE*) { return PXioAppendElementEx3(3, lines, nullptr, &db) != nullptr; }},
  };
  for (const auto& [name, change] : changes) {
    SCOPED_TRACE(name);
    int failures = 0;
    // Round n lets n allocations succeed and fails the next, with a new drawing each time, until
    // the change gets through. In this way each allocation that the change makes is the failing
    // one once.
    for (bool done = false; !done; ++failures) {
      Drawing db;
      PX_NODE* node = PXioAppendElementEx1(&lines[0], &db);
      PXioUndoFgSet(&db, 1);
      const auto before = Contents(db);
      // The limit holds for the change alone; Contents and the checks need memory themselves.
      allocationsLeft = failures;
      done = change(db, node);
      allocationsLeft = -1;
      if (done) continue;
      // After a failure the drawing must be as before and the journal must hold nothing that could
      // be undone.
      ASSERT_EQ(Contents(db), before);
      ASSERT_EQ(PXioIsUndo(&db), 0);
    }
    // The counter also goes up after the successful round, so a change that never failed would end
    // with 1.
    EXPECT_GT(failures, 1) << "nothing failed";
  }
}

}  // namespace
