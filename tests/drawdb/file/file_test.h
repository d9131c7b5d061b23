// Files of every kind of drawing, saved and loaded in a folder of the test's own.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <string>
#include <utility>

#include "../../picture.h"
#include "platform/files.h"
#include "sample.h"

// One kind of file as a set of functions, so that a test can take the same steps for each kind.
// The functions return 1 on success and put the reason of a failure into the status.
struct FileKind {
  const char* name;
  int (*load)(const char*, PX_DB*, std::int32_t*);
  int (*loadInfo)(const char*, PX_DB*, std::int32_t*);
  int (*save)(const char*, PX_DB*, std::int32_t*);
  std::size_t date;  // where the head keeps that of saving; 0: behind that of creation
};

inline const FileKind kVtx{"VTX", PXioLoadFileOfVTX, PXioLoadInfoOfVTX, PXioSaveFileOfVTX, 0};
inline const FileKind kVtu{"VTU", PXioLoadFileOfVTU, PXioLoadInfoOfVTU, PXioSaveFileOfVTU, 1830};
inline const FileKind kTvs{"TVS", PXioLoadFileOfTVS, PXioLoadInfoOfTVS, PXioSaveFileOfTVS, 1830};
inline const FileKind kGma{"GMA", PXioLoadFileOfGMA, PXioLoadInfoOfGMA, PXioSaveFileOfGMA, 1830};

class FileTest : public testing::Test {
 protected:
  FileTest() {
    NeedFonts();  // for the previews
    // mkdtemp writes the folder's name over the X's, so this has to be an array of its own. Each
    // test has its own fixture object and with it its own folder.
    char name[] = "/tmp/drawing-file-test-XXXXXX";
    folder_ = mkdtemp(name);
    path_ = folder_ + "/plan.kcf";
  }
  ~FileTest() override { std::filesystem::remove_all(folder_); }

  std::string Save(PX_DB& db, const FileKind& kind = kVtx, std::int32_t wanted = 0) {
    std::int32_t status = 99;
    // EXPECT and not ASSERT, which can't be used in a function that returns a value. The 99 shows
    // whether a status is written at all.
    EXPECT_EQ(kind.save(path_.c_str(), &db, &status), 1);
    EXPECT_EQ(status, wanted);
    return platform::ReadFile(path_).value_or("");
  }
  int Load(const std::string& bytes, PX_DB& db, std::int32_t& status, const FileKind& kind = kVtx) {
    // The stream is closed at the end of this statement, before the loader opens the file. The
    // status goes in as the caller set it, since the loader may read it.
    std::ofstream(path_, std::ios::binary) << bytes;
    return kind.load(path_.c_str(), &db, &status);
  }

  std::string folder_;
  std::string path_;
};

// The saved date is the one thing that differs from one save to the next.
inline std::string WithoutDate(std::string bytes, const PX_DB& db, const FileKind& kind = kVtx) {
  // Skips the id and the size of the chunk, to count from its data.
  const std::size_t head = bytes.find("head") + 8;
  if (kind.date != 0) return bytes.replace(head + kind.date, 4, 4, '-');
  // The two dates lie side by side, in memory as in the file, so the pair is searched for and its
  // second half blanked. That works only with the drawing the bytes were saved from, and only
  // until it is saved again.
  const std::string dates(reinterpret_cast<const char*>(&db.info->created), 2 * sizeof(PX_DATE));
  const std::size_t at = bytes.find(dates, head);
  EXPECT_NE(at, std::string::npos);
  return bytes.replace(at + sizeof(PX_DATE), sizeof(PX_DATE), sizeof(PX_DATE), '-');
}

inline std::string Carried(const PX_NODE& node) {
  std::string text;
  for (const PX_CARRIED* c = node.carried; c != nullptr; c = c->next) {
    text += platform::Format("%d %d %d %d;", c->link.kind, c->link.subId, c->link.length, c->link.value);
    if (c->link.payload != nullptr) text.append(static_cast<const char*>(c->link.payload), c->link.length);
  }
  return text;
}

inline std::string PictureOf(const PX_ELEMENT& element) {
  std::size_t size = 0;
  const void* file = PXioGetPictureFile(element.picture, &size);
  return {static_cast<const char*>(file), size};
}

inline void ExpectSame(const PX_NODE_LIST& a, const PX_NODE_LIST& b) {
  // Equal counts keep y inside its list, as the loop watches only the end of a.
  ASSERT_EQ(a.count, b.count);
  for (auto x = a.begin(), y = b.begin(); x != a.end(); ++x, ++y) {
    const PX_ELEMENT& wanted = (*x).record;
    const PX_ELEMENT& found = (*y).record;
    SCOPED_TRACE(wanted.type);
    // Compares the fixed part bit by bit. Characters, pictures, carried data and members are
    // compared by content below.
    EXPECT_EQ(std::memcmp(&wanted, &found, sizeof(PX_ELEMENT_RECORD)), 0);
    if (wanted.type == PX_TYPE_TEXT) {
      EXPECT_STREQ(wanted.characters, found.characters);
    }
    EXPECT_EQ(PictureOf(wanted), PictureOf(found));
    EXPECT_EQ(Carried(*x), Carried(*y));
    const PX_NODE* group = (*x).figureGroup;
    const PX_NODE* foundGroup = (*y).figureGroup;
    ASSERT_EQ(group != nullptr, foundGroup != nullptr);
    if (group != nullptr) ExpectSame(group->members, foundGroup->members);
    ExpectSame((*x).members, (*y).members);
  }
}

// Counts members at every depth, but not the figure group that a node refers to: a node with two
// plain members counts as 3.
inline int CountAll(const PX_NODE_LIST& list) {
  int count = 0;
  for (const PX_NODE& node : list) count += 1 + CountAll(node.members);
  return count;
}
