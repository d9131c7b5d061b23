// The plug-in for water, drainage, gas and air conditioning.
#include "lib/piping/profile.h"
#include "lib/shared/wording.h"

const PipingProfile kPiping{.version = "02", .connectionTolerance = 5};

namespace {

constexpr Phrase kPhrases[] = {{"（各設定後 [OK] ｸﾘｯｸしてください。）"_sj, ""}, {" [削除] ｸﾘｯｸしてください。"_sj, ""}};
const Wording kWording(kPhrases);

}  // namespace
