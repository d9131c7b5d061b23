// The pages of a drawing, the layers in use on them, and the three spaces in which a window shows them.
#pragma once

#include "lib/curves/placed_record.h"
#include "main/view/view.h"

int AddPage(int page, int parent, PX_DB* db);  // with the sheet and the texts of its parent; 0 when there is one
void DeletePage(int page, PX_DB* db);  // with all that lies on it; neither this nor what was before can be undone
void ShowOnPage(int page, PX_DB* other, PX_DB* db);    // all that another drawing holds; no step of undo
bool TakeFromPage(int page, PX_DB* db, PX_DB* other);  // the way back: each element to the page that it came from
int MarkElementsOfPage(int page, PX_MARK* mark);
void CollectUsedLayers(int page, const PX_DB* db, PX_BITS<kLayers>& layers);  // adds them

// Another scale, size or origin, as a step of undo. What lies on the paper stays there as it is, and viewports go on
// showing what they showed.
void ChangeSheet(const PX_DBHEAD& info, PX_DB* db);
void FollowNewScale(double before, PX_DB* db);  // windows show the paper as large as before

// A record is kept as its element lies on the page, and told as this is seen: the page and a viewport may turn it.
void ToSeen(geometry::Record& record, int page, const PX_DB* db);
void FromSeen(geometry::Record& record, int page, const PX_DB* db);

enum Space { kModelSpace, kPaperSpace, kViewportSpace };  // PDBINFO::spaceMode

void ShowSpace(CCadwinView* view, Space space);               // model or paper
bool ShowViewOfElement(CCadwinView* view, PX_NODE* element);  // a viewport, as large as the window

double SeenScale(const PX_DB& drawing, int spaceMode);  // of what a window shows, to the drawing's own

// A drawing in several windows is read and drawn for one after the other: in a viewport it is turned and scaled.
void SyncDbViewTransFlag(const PDBINFO& info);

// While it lives, for a window that need not be the active one.
class SeenIn {
 public:
  explicit SeenIn(const PDBINFO& info) : db_(*info.Db()), before_(db_.transformOn) { SyncDbViewTransFlag(info); }
  ~SeenIn() { db_.transformOn = before_; }
  SeenIn(const SeenIn&) = delete;
  SeenIn& operator=(const SeenIn&) = delete;

 private:
  PX_DB& db_;
  std::int32_t before_;
};
