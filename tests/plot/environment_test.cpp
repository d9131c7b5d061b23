#include "lib/plot/environment.h"

#include <gmock/gmock.h>

using plot::Environment;

namespace {

PX_DBHEAD Drawing() {
  PX_DBHEAD drawing;
  drawing.styles.colours[7] = {"", 255, 255, 255};
  drawing.styles.widths[3] = 0.35;
  drawing.styles.lineTypes[2] = {"", 2, {3, 1.5, 99}};
  return drawing;
}

std::string With(const std::string& lines) { return "VERSION=4\n" + lines; }

}  // namespace

TEST(Environment, ComesBackAsItWasWritten) {
  for (const Environment::File file : {Environment::kPrinter, Environment::kRaster}) {
    Environment before(file, Drawing());
    before.Text("PLOTTER", 2) = "二階のプロッタ"_sj;  // with bytes that look like signs
    before.Real("PTERM", 1) = 6.25;
    before.Whole("NESTING") = 1;
    before.Whole("ROTATION_ORDER(HPGL2)") = 1;
    before.Text("OUT_SCALE", 19) = "1/2500";
    before.Whole("WHdesignate") = 0;
    if (file == Environment::kPrinter) {
      for (const char* mode : {"PMODE1", "PMODE2", "PMODE3"}) before.Whole(mode) = 1;
    }
    before.Whole("ColorToPen256") = 5;
    before.Real("LTYPE31", 15) = 123456.5;
    before.Text("WidthDef15") = "0.13";
    const std::string text = before.Write();
    Environment after(file, PX_DBHEAD());
    after.Read(text);
    EXPECT_EQ(after.Write(), text);
    EXPECT_EQ(after.Text("PLOTTER", 2), "二階のプロッタ"_sj);
  }
}

TEST(Environment, TakesEachLineForItself) {
  struct Case {
    const char* line;
    const char* expected;  // when it is written again
  };
  for (const Case& c : {
           Case{"SCALING_PTN=7", "SCALING_PTN=7"},
           Case{"SCALING_PTN =7", "SCALING_PTN=1"},
           Case{"scaling_ptn=7", "SCALING_PTN=1"},
           Case{"SCALING_PTN=x", "SCALING_PTN=0"},
           Case{"PTERM=1,2", "PTERM=1,2,0"},
           Case{"FILE=a\tb", "FILE=a"},
           Case{"ZUMEN_WAKU=5", "ZUMEN_WAKU=2"},
           Case{"BACK_COLOR_RGB=300,-1,128", "BACK_COLOR_RGB=255,255,128"},
           Case{"FLONT_COLOR_RGB=300,-1,128", "FLONT_COLOR_RGB=0,0,128"},
           Case{"R_3=12", "円・円弧半径3=12.000000"_sj},
           Case{"YOSO_SIZE=1,2,3,4\nARROW_ANGLE=5", "LINE_SIZE1=3.000000,5.000000"},
           Case{"Configure=18,3,7,0,9", "Configure=18,0,4,1,9"},
           Case{"PMODE1=1\nColorToWidth7=DISPLAY", "ColorToWidth7=表示"_sj},
           Case{"PMODE3=1\nWidthDef3=default", "WidthDef3=ﾃﾞﾌｫﾙﾄ"_sj},
           Case{"PMODE1=1\nColorToPen7=3\nColorToPen300=4", "ColorToPen7=3"},
           Case{"ColorToPen7=3\nPMODE1=1", "ColorToPen7=16"},
           Case{"PMODE2=0\nLTYPE2=9,9,9", "LTYPE2=3.000000,1.500000,0.000000"},
       }) {
    Environment environment(Environment::kPrinter, Drawing());
    environment.Read(With("GLYF_MAX_POINT=-5\n\x81\n=\n[\nLOG\n" + std::string(c.line) + "\nDARC1=4.5\n"));
    const std::string text = environment.Write();
    for (const std::string expected : {c.expected, "GLYF_MAX_POINT=200", "DARC1=4.500000"}) {
      EXPECT_THAT(text, testing::HasSubstr("\n" + expected)) << c.line;
    }
  }
}

TEST(Environment, BeginsWithTheFactoryValuesEachTime) {
  Environment environment(Environment::kPrinter, Drawing());
  int& scaling = environment.Whole("SCALING_PTN");
  environment.Read(With("SCALING_PTN=5\nPMODE3=1\nWidthDef3=2\n"));
  EXPECT_EQ(scaling, 5);
  environment.Read(With("LOG=1\n"));
  EXPECT_EQ(scaling, 1);
  EXPECT_EQ(environment.Text("WidthDef3"), "0.35");
  environment.Read("VERSION=3\nSCALING_PTN=5\n");  // too old
  EXPECT_EQ(scaling, 1);
}

TEST(Environment, LeavesWhatItHoldsAboutPlottersAlone) {
  Environment environment(Environment::kPrinter, Drawing());
  const std::string section = "[ＹＨＰ（HP-GL:7550A）]\nステップ=0.5\n初期処理=\\x1B,A\n\n"_sj;
  environment.Read(With(section + "[LOG]\nLOG=1\n"));
  EXPECT_EQ(environment.Whole("LOG"), 1);
  EXPECT_THAT(environment.Write(), testing::HasSubstr(section));
}
