// The plug-in for water, drainage, gas and air conditioning.
#include "lib/piping/profile.h"
#include "lib/shared/wording.h"

const PipingProfile kPiping{.version = "02", .connectionTolerance = 5};

namespace {

constexpr Phrase kPhrases[] = {
    {"（各設定後 [OK] ｸﾘｯｸしてください。）"_sj, ""},
    {" [削除] ｸﾘｯｸしてください。"_sj, ""},
    {"処理の選択または集計する範囲を選択"_sj, "処理の選択又は範囲を選択"_sj},
    {"終点の位置を指定してください(ESC=始点)"_sj, "終点を指示してください(ESC=始点)"_sj},
};
const Wording kWording(kPhrases);

}  // namespace
