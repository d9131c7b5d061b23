#include "tools/element_text/element_text.h"

#include <gtest/gtest.h>

#include <cmath>

#include "platform/text.h"
#include "tools/element_text/element_data.h"

namespace {

class ElementText : public testing::Test {
 protected:
  ElementText() { PXioCreateDB(&db_); }
  ~ElementText() override { PXioDeleteDB(&db_); }

  PX_DB db_;
  std::string error_;
};

}  // namespace

TEST_F(ElementText, ComesBackAsItWasWritten) {
  const std::string text = R"(figure "照明"
  circle 0,0 130 colour=2
figure "組"
  symbol 10,0 1 90 "照明"
line 0,0 100,-0.5 layer=3 colour=1 type=6 width=2 startmark=2 startsize=0.4
point 1,2 marker=3 angle=45
circle 0.333333,20 12.5 note="幹線 \"A\""
arc 0,0 50 0 90 reversed=1
ellipse 0,0 20,0 0.5
earc 0,0 20,0 0.5 30 120
text 5,5 3.5 "電灯 \\ 1\"" angle=30 align=5 style=128 font="ＭＳ 明朝"
viewport 0,10 10,0
symbol 3,4 2 45 "組"
symbol 3,4 1 0 "照明" colour=7
group layer=9
  line 0,0 1,0
  fill tag212=255
    line 0,0 1,0
  line 1,0 1,1
group2
group data="0b:64;3:KO_WIRX;12:01;14:100100000000;26:配線・配管;62d:9871.238898;78:VVF;99:1.6-3C;120b:3"
  line 0,0 1,0 tag8=59901 data="62d:10000;70d:-0.25;80b:200;81b:1"
drawgroup
  line 0,0 1,0
)";
  ASSERT_TRUE(element_text::ReadElements(text, db_, error_)) << error_;
  EXPECT_EQ(element_text::TextOf(db_), text);
}

TEST_F(ElementText, HasNoNoiseInItsNumbers) {
  const struct {
    double value;
    const char* text;
  } cases[] = {{0, "0"},      {-0.0, "0"},           {-1e-9, "0"},      {100, "100"},
               {2.50, "2.5"}, {1.0 / 3, "0.333333"}, {-1e6, "-1000000"}};
  for (const auto& c : cases) EXPECT_EQ(element_text::NumberText(c.value), c.text);
}

TEST_F(ElementText, SaysWhatIsWrongInWhichLine) {
  const struct {
    const char* text;
    const char* error;
  } cases[] = {
      {"# nothing\n\nlin 0,0 1,1", "line 3: \"lin\" is no element"},
      {"line 0,0", "line 1: line needs more values"},
      {"line 0,0 1", "line 1: \"1\" is no point"},
      {"line 0,0 1,1 2,2", "line 1: \"2,2\" is too much"},
      {"line 0,0 1,1 height=3", "line 1: line has no height"},
      {"line 0,0 1,1 layer=70000", "line 1: a number is out of range"},
      {"symbol 0,0 1 0 \"照明\"", "line 1: there is no figure \"照明\""},
      {"line 0,0 1,1 data=\"3b\"", "line 1: \"3b\" tells no data"},
      {"line 0,0 1,1 data=\"250d:1\"", "line 1: data has 256 bytes"},
      {"line 0,0 1,1\n    line 0,0 1,1", "line 2: it stands too far in"},
      {"line 0,0 1,1\n  line 0,0 1,1", "line 2: the element can't stand here"},
  };
  for (const auto& c : cases) {
    EXPECT_FALSE(element_text::ReadElements(c.text, db_, error_));
    EXPECT_EQ(error_, c.error);
  }
}

TEST(ElementData, IsComparedByTheFieldsThatAreNamed) {
  const element_text::Data data = element_text::DataOfText("3:KO_WIRX;14:100100000000;62d:9871.2389;80i:-5;120b:255");
  const struct {
    const char* fields;
    bool fit;
  } cases[] = {{"3:KO_WIRX", true},  {"14:1001;120b:-1", true}, {"62d:9871.23890000001", true}, {"80w:-5;82w:-1", true},
               {"3:KO_AQUX", false}, {"62d:9871.24", false},    {"14:1001;120b:3", false},      {"252:12345", false}};
  for (const auto& c : cases) EXPECT_EQ(element_text::HasFields(data, c.fields), c.fit) << c.fields;
}
