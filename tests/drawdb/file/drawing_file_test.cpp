/*
 * Saves drawings, loads them back and compares, then loads files that are old, cut short, changed
 * or hold impossible values. Save returns the bytes that were written, a test may change them, and
 * Load writes them to the same path before reading. Two saves are compared through WithoutDate,
 * which needs the drawing each was saved from. The loader answers twice, with a result of 0 or 1
 * and with a status; a result of 1 with PX_FILE_DROPPED means that the drawing is there but
 * something was left out.
 */
#include <signal.h>
#include <sys/wait.h>

#include <chrono>
#include <cmath>
#include <limits>
#include <random>
#include <thread>

#include "file_test.h"
#include "platform/riff.h"

namespace {

class SaveDrawing : public FileTest {};

class LoadDrawing : public FileTest {
 protected:
  // The sample without its bulk, for tests that load it thousands of times.
  std::string SaveSmallSample(PX_DB& db) {
    FillSample(db);
    for (const int page : {2, 5}) PXioDelPage(page, &db);
    // A preview set beforehand spares drawing one on saving, and a single pixel keeps the file
    // short.
    QImage preview(1, 1, QImage::Format_RGB32);
    preview.fill(Qt::black);
    PXioSetPreview(&db, &preview);
    return Save(db);
  }
};

// A failed assertion leaves only this function; the test that called it goes on.
void Append(const PX_ELEMENT& element, PX_DB& db) { ASSERT_NE(PXioAppendElementEx1(&element, &db), nullptr); }

}  // namespace

TEST_F(SaveDrawing, KeepsEveryElementWithAllThatItCarries) {
  Drawing drawing;
  FillSample(drawing);
  const std::string bytes = Save(drawing);

  Drawing again;
  std::int32_t status = 99;
  ASSERT_EQ(Load(bytes, again, status), 1);
  EXPECT_EQ(status, 0);
  ExpectSame(drawing.store->elements, again.store->elements);
  EXPECT_EQ(again.store->figureGroups.count, 3);  // not the one that nobody uses

  char name[256] = "";
  PXioGetLayerName(0, 1023, 0, name, &again);
  EXPECT_STREQ(name, "下書き"_sj);
  PXioGetLayerName(5, 7, 0, name, &again);
  EXPECT_STREQ(name, "天井伏"_sj);
  EXPECT_STREQ(again.info->texts[kTextDrawingName], "１階平面図"_sj);
  EXPECT_STREQ(again.info->code, "kcf");
  EXPECT_TRUE(again.info->layers.lock.Has(9));
  EXPECT_STREQ(again.info->layers.shortTexts[2], "壁"_sj);
  EXPECT_TRUE(again.info->scale == 0.02);
  EXPECT_EQ(PXioGetPageCount(&again), 2);
  EXPECT_EQ(PXioGetPageLv(2, &again), 3);
  EXPECT_TRUE(again.pages.display.Has(5));
  EXPECT_FALSE(again.pages.display.Has(2));
  PX_LINK link{};
  ASSERT_NE(PXioDbGetData(&again, 5, nullptr, &link), nullptr);
  EXPECT_EQ(std::string(static_cast<const char*>(link.payload), 3), "abc");

  // Equal bytes after a second save also cover what the checks above don't name.
  EXPECT_TRUE(WithoutDate(Save(again), again) == WithoutDate(bytes, drawing));
}

// Other programs pack the pictures of images. What can't be unpacked here is kept for them.
TEST_F(SaveDrawing, KeepsPackedImagesAsTheyAre) {
  Drawing drawing;
  AddPicture(PX_TYPE_IMAGE, "a packed bitmap", drawing);
  std::string bytes = Save(drawing);
  // The byte that tells whether the picture is packed stands 8 before its data. The assertion
  // makes sure of the place before a 1 is written there.
  char& packed = bytes[bytes.find("a packed bitmap") - 8];
  ASSERT_EQ(packed, 0);
  packed = 1;
  Drawing again;
  std::int32_t status = 99;
  ASSERT_EQ(Load(bytes, again, status), 1);
  EXPECT_EQ(status, 0);
  ExpectSame(drawing.store->elements, again.store->elements);
  EXPECT_TRUE(WithoutDate(Save(again), again) == WithoutDate(bytes, drawing));
}

TEST_F(SaveDrawing, HoldsAPreviewThatLeavesTheColoursAlone) {
  Drawing drawing;
  FillSample(drawing);
  drawing.info->styles.colours[0] = {"", 10, 20, 30};
  const std::string bytes = Save(drawing);
  EXPECT_TRUE(drawing.info->styles.colours[0].green == 20);

  // A form of chunks, the first of them a bitmap of 16 colours.
  EXPECT_EQ(bytes.substr(8, 8), "NXC bmp ");
  // In a RIFF file the form's name stands at 8, the first chunk's id at 12 and its size at 16, so
  // the bitmap begins at 20. Within it, 28 holds the bits per pixel and 46 the number of colours.
  EXPECT_EQ(bytes.substr(20, 2), "BM");
  EXPECT_EQ(bytes[20 + 28], 4);
  EXPECT_EQ(bytes[20 + 46], 16);

  Drawing again;
  std::int32_t status = 0;
  ASSERT_EQ(PXioLoadInfoOfVTX(path_.c_str(), &again, &status), 1);
  // Loading the info gives the head and the preview, but no elements.
  EXPECT_EQ(PXioGetElmNum(&again), 0);
  QImage preview;
  ASSERT_EQ(PXioGetPreview(&again, &preview), 1);
  EXPECT_EQ(preview.size(), QSize(176, 126));
  int drawn = 0;
  for (int x = 0; x < preview.width(); ++x) drawn += preview.pixel(x, 63) != qRgb(0, 0, 0) ? 1 : 0;
  EXPECT_GT(drawn, 0);
}

TEST_F(SaveDrawing, TellsItsTitleFromTheStartOfALargeFile) {
  Drawing drawing;
  platform::CopyText(drawing.info->texts[kTextDrawingName], "plan");
  for (int i = 0; i < 50000; ++i) Append(Line(i, 0, i, 100), drawing);
  ASSERT_GT(Save(drawing).size(), 4U << 20);
  Drawing again;
  EXPECT_EQ(PXioLoadInfoOfVTX(path_.c_str(), &again, nullptr), 1);
  EXPECT_STREQ(again.info->texts[kTextDrawingName], "plan");
}

TEST_F(SaveDrawing, LeavesTheOldOrTheNewFileWheneverItIsKilled) {
  Drawing drawing;
  QImage preview(176, 126, QImage::Format_RGB32);
  preview.fill(Qt::black);
  const auto save = [&] {
    // Set before each save, so that neither the measured save nor that of a child spends its time
    // on drawing a preview.
    PXioSetPreview(&drawing, &preview);
    return PXioSaveFileOfVTX(path_.c_str(), &drawing, nullptr);
  };
  for (int i = 0; i < 20000; ++i) Append(Line(i, 0, i, 100), drawing);
  const auto start = std::chrono::steady_clock::now();
  ASSERT_EQ(save(), 1);
  const auto duration = std::chrono::steady_clock::now() - start;
  const int before = drawing.store->elements.count;
  // These lines are only in memory until a child has saved them, so the count of a loaded file
  // tells the old one, 20000, from the new one, 25000.
  for (int i = 0; i < 5000; ++i) Append(Line(i, 0, i, 200), drawing);

  std::mt19937 random(1);
  int killed = 0;
  int finished = 0;
  for (int round = 0; round < 60; ++round) {
    const pid_t child = fork();
    // Unlike exit, _exit runs none of the exit handlers and flushes none of the buffers that the
    // child has copied from the test program.
    if (child == 0) _exit(save() == 1 ? 0 : 1);
    // Waits from 0 to 1.49 times as long as the first save took, so that kills can fall before,
    // within and after the writing.
    std::this_thread::sleep_for(duration * (random() % 150) / 100);
    kill(child, SIGKILL);
    int result = 0;
    // Once this returns the child can't write any more, so the file holds still while it is
    // loaded.
    waitpid(child, &result, 0);
    (WIFSIGNALED(result) ? killed : finished) += 1;

    Drawing again;
    std::int32_t status = 0;
    ASSERT_EQ(PXioLoadFileOfVTX(path_.c_str(), &again, &status), 1);
    const int count = again.store->elements.count;
    ASSERT_TRUE(status == 0 && (count == before || count == before + 5000)) << count;
  }
  // Without a single kill the rounds would have shown nothing.
  EXPECT_GT(killed, 0);
}

TEST_F(LoadDrawing, TellsWhyItFails) {
  Drawing drawing;
  FillSample(drawing);
  const std::string good = Save(drawing);
  // Offsets count from the chunk's id, with 4 bytes of id and 4 of size before the data. So 12 is
  // byte 4 of the head, where the version stands, and 9 is the second byte of the elements. The
  // change overwrites as many bytes as it has, so nothing behind it moves. Writing an id in
  // capitals hides its chunk from the loader.
  const auto with = [&](const char* chunk, std::size_t at, const std::string& change) {
    std::string bytes = good;
    return bytes.replace(bytes.find(chunk) + at, change.size(), change);
  };
  // The length is given because the string would otherwise end before the zero.
  const std::string newer("\xFF\0", 2);
  const struct {
    const char* what;
    std::string bytes;
    std::int32_t status;
  } cases[] = {
      {"no drawing", "BM and something else", PX_FILE_FORM},
      {"an empty file", "", PX_FILE_FORM},
      {"without a head", with("head", 0, "HEAD"), PX_FILE_HEAD},
      {"a newer version", with("head", 12, newer), PX_FILE_NEWER},
      {"without figure groups", with("fgrp", 0, "FGRP"), PX_FILE_GROUPS},
      {"without elements", with("elem", 0, "ELEM"), PX_FILE_ELEMENTS},
      {"broken elements", with("elem", 9, "\xFF"), PX_FILE_ELEMENTS},
  };
  for (const auto& c : cases) {
    Drawing again;
    std::int32_t status = 0;
    EXPECT_EQ(Load(c.bytes, again, status), 0) << c.what;
    EXPECT_EQ(status, c.status) << c.what;
  }
  Drawing again;
  std::int32_t status = 0;
  EXPECT_EQ(PXioLoadFileOfVTX((folder_ + "/missing.kcf").c_str(), &again, &status), 0);
  EXPECT_EQ(status, PX_FILE_OPEN);
  status = 1;
  // The status is read as well as written: with a 1 in it, the file of a newer version that was
  // refused above is loaded. The index relies on the order of the cases.
  EXPECT_EQ(Load(cases[3].bytes, again, status), 1);
}

// Older files had no locked layers, and half as many pages.
TEST_F(LoadDrawing, ReadsTheOlderForm) {
  Drawing drawing;
  const PX_PAGE page = SamplePage(5, 0);
  PXioAddPage(5, &page, &drawing);
  drawing.info->layers.lock.Set(9);
  platform::CopyText(drawing.info->layers.shortTexts[2], "壁"_sj);
  drawing.pages.display.Set(5);
  drawing.pages.display.Set(300);
  Append(Line(1, 2, 3, 4), drawing);
  const std::string file = Save(drawing);

  constexpr std::size_t kLayerSets = 4 + 2 * 128;
  constexpr std::size_t kNames = 4096;
  const auto number = [](std::int32_t value) {
    return std::string(reinterpret_cast<const char*>(&value), sizeof value);
  };
  const auto chunk = [&](const char* id) {
    platform::RiffReader found = *platform::RiffReader(file).Form("NXC ")->Find(id);
    return std::string(found.Take(found.Left()));
  };
  const std::string bitmap = chunk("bmp ");
  const std::string head = chunk("head");
  // The layers are found by the size before them: 260 bytes of kLayerSets, 128 of locks and 11264
  // of short texts make 11652. The old form has no locks but 4096 bytes of names, so its size is
  // 260 + 4096 + 11264 = 15620.
  const std::size_t layers = head.find(number(11652));
  const std::size_t texts = layers + 4 + kLayerSets + 128;
  const std::size_t record = head.find(number(100) + number(0), texts + 11264);  // it came later
  const std::size_t pages = record + 8 + 4 + 97;
  const std::size_t pageRecord = pages + 4 + 196 + 4 + 4;
  const std::size_t pageLayers = pageRecord + 28 + 4309;

  std::string old =
      head.substr(0, layers) + number(15620) + head.substr(layers + 4, kLayerSets) + std::string(kNames, 'x');
  old.replace(4, 2, std::string("\x64\0", 2));
  old += head.substr(texts, record - texts) + head.substr(record + 8, 4 + 97) + number(100) + head.substr(pages + 4, 4);
  // The new size of the page sets is 4 + 3 * 64 = 196, the old one 4 + 3 * 32 = 100. An old set of
  // 32 bytes has bits for 256 pages, which is why page 5 comes back below and page 300 doesn't.
  for (int set = 0; set < 3; ++set) old += head.substr(pages + 8 + static_cast<std::size_t>(set) * 64, 32);
  old += number(1) + number(102125) + head.substr(pageRecord, 28 + 4309 + kLayerSets) + std::string(kNames, 'x');
  // Within the page's layers the short texts run from 260 + 128 + 4096 = 4484 to 15748. The 4096
  // bytes behind them, up to 19844, are left out of the old form.
  old += head.substr(pageLayers + kLayerSets + 128 + kNames, 11264) + head.substr(pageLayers + 19844);

  {
    platform::FileWriter target(path_);
    platform::RiffWriter riff(target);
    riff.BeginForm("VTX ");
    // The old bitmap stands without its file header, which is 14 bytes long.
    const std::pair<const char*, std::string> chunks[] = {
        {"bmp ", bitmap.substr(14)}, {"head", old}, {"fgrp", chunk("fgrp")}, {"elem", chunk("elem")}};
    for (const auto& [id, bytes] : chunks) {
      riff.Begin(id);
      riff.Bytes(bytes.data(), bytes.size());
      riff.End();
    }
    riff.End();
    ASSERT_TRUE(target.Commit());
  }
  Drawing again;
  std::int32_t status = 0;
  ASSERT_EQ(PXioLoadFileOfVTX(path_.c_str(), &again, &status), 1) << status;
  EXPECT_EQ(again.store->elements.count, 1);
  EXPECT_TRUE(again.info->layers.display.Has(1023));
  EXPECT_FALSE(again.info->layers.lock.Has(9));
  EXPECT_STREQ(again.info->layers.shortTexts[2], "壁"_sj);
  EXPECT_TRUE(again.pages.display.Has(5));
  EXPECT_FALSE(again.pages.display.Has(300));
  PX_PAGE found;
  ASSERT_EQ(PXioGetPage(5, &found, &again), 1);
  EXPECT_TRUE(found.info.scale == page.info.scale);
  EXPECT_TRUE(found.tail.transform.base.x == 10);
  EXPECT_STREQ(found.info.styles.lineTypes[1].name, page.info.styles.lineTypes[1].name);
  EXPECT_EQ(found.info.layerNames, page.info.layerNames);
  QImage preview;
  EXPECT_EQ(PXioGetPreview(&again, &preview), 1);
}

TEST_F(LoadDrawing, LeavesOutElementsWithImpossibleValuesAndSaysSo) {
  Drawing drawing;
  for (const double value : {1.0, std::numeric_limits<double>::infinity(), std::nan(""), 1e22}) {
    Append(Line(1, 0, 1, 1), drawing);
    // Put straight into the stored element, so that the value reaches the file whatever appending
    // makes of it.
    drawing.store->elements.last->record.line.start.x = value;
  }
  PX_ELEMENT unordered = Line(2, 0, 1, 1);
  unordered.line.start.z = std::nan("");
  Append(unordered, drawing);
  const std::string bytes = Save(drawing);
  Drawing again;
  std::int32_t status = 0;
  EXPECT_EQ(Load(bytes, again, status), 1);
  EXPECT_EQ(status, PX_FILE_DROPPED);
  // Of the four values only 1.0 keeps its line; infinity, NaN and 1e22 each cost theirs. A z that
  // is NaN is read as 0 instead, so the fifth line stays.
  ASSERT_EQ(again.store->elements.count, 2);
  EXPECT_TRUE(again.store->elements.last->record.line.start.z == 0);
}

// Figures that each show the next one twice, or that stand very deep within each other.
TEST_F(LoadDrawing, LeavesOutFiguresThatNobodyCouldDraw) {
  // In the first case each figure shows the next one twice, so over 39 steps the innermost would
  // be drawn 2^39 times, about 550 billion. The second is a chain 20,000 deep, which plain
  // recursion may not survive.
  const struct { int figures, times; } cases[] = {{40, 2}, {20'000, 1}};
  for (const auto& [figures, times] : cases) {
    Drawing drawing;
    const PX_ELEMENT head = Empty(PX_TYPE_FIGURE_GROUP);
    PX_ELEMENT symbol = Empty(PX_TYPE_SYMBOL);
    symbol.symbol.scale = symbol.symbol.scale2 = 1;
    PX_NODE* inner = nullptr;
    for (int i = 0; i < figures; ++i) {
      PX_NODE* const figure = PXioCreateFgroupHead(&head, &drawing);
      PXioAppendMemberElement(figure, std::array{Line(0, 0, 1, 1)}.data(), &drawing);
      for (int k = 0; inner != nullptr && k < times; ++k) {
        PXioAppendMemberElement(figure, &symbol, &drawing)->figureGroup = inner;
      }
      inner = figure;
    }
    PXioAppendFgroup(inner, &symbol, &drawing);
    PXioSetPreview(&drawing, std::make_unique<QImage>(1, 1, QImage::Format_RGB32).get());  // so that none is drawn
    Drawing again;
    std::int32_t status = 0;
    EXPECT_EQ(Load(Save(drawing), again, status), 1);
    EXPECT_EQ(status, PX_FILE_DROPPED);
    DRECT extent;
    // This has to come back in reasonable time, and with the extent of the line from 0 to 1 that
    // the figures are made of.
    EXPECT_EQ(PXioCalcElemRect(&extent, again.store->elements.first, &again), 1);
    EXPECT_EQ(+extent.right, 1);
  }
}

TEST_F(LoadDrawing, NeverTakesAFileCutShortForAWholeOne) {
  Drawing drawing;
  const std::string bytes = SaveSmallSample(drawing);
  const int count = CountAll(drawing.store->elements);
  const std::size_t elements = bytes.find("fgrp");
  // Goes in steps of 97 up to the figure groups, and from there byte by byte, so that each cut
  // within the groups and elements is tried.
  for (std::size_t length = 0; length < bytes.size(); length += length < elements ? 97 : 1) {
    Drawing again;
    std::int32_t status = 0;
    const int result = Load(bytes.substr(0, length), again, status);
    // A load that fails must say why, and one that succeeds must have all elements, members
    // included.
    ASSERT_TRUE(result == 0 ? status != 0 : CountAll(again.store->elements) == count) << length;
  }
}

TEST_F(LoadDrawing, SurvivesAnyChangedByte) {
  Drawing drawing;
  const std::string good = SaveSmallSample(drawing);
  const int count = CountAll(drawing.store->elements);
  const std::size_t elements = good.find("fgrp");
  std::mt19937 random(7);
  for (int round = 0; round < 3000; ++round) {
    std::string bytes = good;
    // One round in four, 750 of the 3000, picks its byte from the whole file.
    const std::size_t from = round % 4 == 0 ? 0 : elements;  // mostly where structure stands
    const std::size_t at = from + random() % (bytes.size() - from);
    const char value = std::array<char, 4>{0, 1, '\xFF', static_cast<char>(random())}[random() % 4];
    bytes[at] = value;
    Drawing again;
    std::int32_t status = 0;
    const int result = Load(bytes, again, status);
    if (result == 0) {
      ASSERT_NE(status, 0) << at;
    } else if (status == 0) {
      // Fewer elements are accepted only together with a status that tells of it. With any other
      // outcome it is enough that the loader returns.
      ASSERT_EQ(CountAll(again.store->elements), count) << at << " " << int{value};
    }
  }
}
