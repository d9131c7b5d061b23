// The plug-in for mechanical piping: the commands of water piping under names of its own, and in its own words.
#include "lib/piping/profile.h"
#include "lib/shared/plugin_frame.h"
#include "lib/shared/wording.h"

// Offers the commands of water piping a second time, under other names and with other prompts. The
// profile fixes the values this plug-in works with, each entry of kNames leads a new name to an
// existing command, and kWording holds the pairs of phrases that change the texts. All of it is
// data set up when the plug-in loads; the commands themselves come from CommandEntry::Make.
const PipingProfile kPiping{
    .version = "01", .connectionTolerance = 1, .isMechanical = true, .placesSymbols = 5851, .registersSymbol = 5865};

namespace {

// Make runs only when the entry is called upon, not while the table is built, so the command it
// names need not be registered yet at that time.
struct Also : CommandEntry {
  Also(const char* name, const char* command) : CommandEntry(name, [command] { return CommandEntry::Make(command); }) {}
};

const Also kNames[] = {
    {"Haikan", "PDraw"},           {"Haichi", "PSymbl"},         {"Aisome", "Paisome"},   {"AisomeTakasa", "Pasymset"},
    {"AisomeTouroku", "Pasymapd"}, {"HaikanKigou", "PKigo"},     {"HaikanMoji", "PStr"},  {"HaikanMojiHiki", "PTyuki"},
    {"HaikanSakujyo", "PCut"},     {"HiroiSyuukei", "PSyuukei"}, {"Jyuudan", "PJyudan"},  {"Masu", "PMasu"},
    {"SyubetuHensyu", "Pchg"},     {"Tatekan", "PDspline"},      {"Tsugite", "PConnect"},
};

// Left is the phrase looked for, right what replaces it. The short "を指示して" and "下さい" stand behind
// the longer phrases that contain them; keep that order when adding one.
constexpr Phrase kPhrases[] = {
    {"通過点を指示"_sj, "通過点の位置を指定"_sj},
    {"枠始点を指示"_sj, "枠始点の位置を指定"_sj},
    {"枠終点を指示"_sj, "枠終点の位置を指定"_sj},
    {"枠の開始点を指示"_sj, "枠の開始点の位置を指定"_sj},
    {"枠の終点を指示"_sj, "枠の終点の位置を指定"_sj},
    {"配置終点を指示"_sj, "配置終点の位置を指定"_sj},
    {"枠倍率指示の始点を指示"_sj, "枠倍率指示の始点の位置を指定"_sj},
    {"枠倍率指示の終点を指示"_sj, "枠倍率指示の終点の位置を指定"_sj},
    {"場所と範囲始点を指示"_sj, "場所と範囲の始点の位置を指定"_sj},
    {"作画範囲終点を指示"_sj, "作画範囲の終点の位置を指定"_sj},
    {"復元範囲の"_sj, "復元する範囲の"_sj},
    {"始点を指示して下さい。(ESC=取消)"_sj, "始点の位置を指定してください。(ESC=取消)"_sj},
    {"終点を指示して下さい。(ESC=始点)"_sj, "終点の位置を指定してください。(ESC=始点)"_sj},
    {"方向点を指示して下さい"_sj, "作図する方向を指定してください"_sj},
    {"移動元点を指定"_sj, "移動元の基準となる位置を指定"_sj},
    {"移動先点を指定"_sj, "移動先の作図する位置を指定"_sj},
    {"部材を指示"_sj, "配管を指定"_sj},
    {"流入配管を指示して下さい"_sj, "流入配管を指定して下さい"_sj},
    {"流出配管を指示して下さい"_sj, "流出配管を指定して下さい"_sj},
    {"枝配管を指示して下さい"_sj, "枝配管を指定して下さい"_sj},
    {"継手位置を指示して下さい。(ESC=流入配管)"_sj, "継手位置を指定して下さい。(ESC=流入配管)"_sj},
    {"(記号)"_sj, "（記号）"_sj},
    {"(アイソメ)"_sj, "（アイソメ）"_sj},
    {"を指示して"_sj, "を指定して"_sj},
    {"下さい"_sj, "ください"_sj},
    {"（各設定後 [OK] ｸﾘｯｸしてください。）"_sj, ""},
    {" [削除] ｸﾘｯｸしてください。"_sj, ""},
};
const Wording kWording(kPhrases);

}  // namespace
