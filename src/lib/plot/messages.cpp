#include "lib/plot/messages.h"

#include "platform/text.h"
#include "platform/ui/message_box.h"

namespace plot {

namespace {

constexpr struct {
  int first, last;  // numbers with one text tell where it happened
  const char* text;
} kMessages[] = {
    {10, 10, "ラスタデータサイズ計算失敗"_sj},
    {20, 25, "ﾗｽﾀﾃﾞｰﾀの座標計算で０を検出しました"_sj},
    {30, 30, "指定ﾌﾟﾘﾝﾀのClosePrinterに失敗しました"_sj},
    {40, 40, "データの分割に失敗しました"_sj},
    {50, 50, "ディスクの容量が不足しています"_sj},
    {60, 62, "DLLの呼出に失敗しました"_sj},
    {70, 70, "表示方法がﾃﾞｨｽﾌﾟﾚｲﾃﾞﾊﾞｲｽでｻﾎﾟｰﾄされていません"_sj},
    {80, 82, "ｴﾗｰが発生しました。中断します。"_sj},
    {90, 91, "内部関数異常"_sj},
    {100, 100, "パラメーターの取得に失敗しました"_sj},
    {110, 110, "プロッタ一覧の取得に失敗しました"_sj},
    {120, 120, "指定ﾌﾟﾘﾝﾀのGetPrinterに失敗しました"_sj},
    {130, 130, "プリンタDCの取得に失敗しました。"_sj},
    {140, 140, "現在のﾌﾟﾛﾊﾟﾃｨの設定が獲得できません"_sj},
    {150, 151, "ラスタデータの獲得に失敗しました"_sj},
    {160, 160, "初期化に失敗しました"_sj},
    {170, 170, "イレギュラーなエラーが発生しました"_sj},
    {180, 180, "メーカードライバがイレギュラーな値を返しました"_sj},
    {190, 190, "デバイスコンパーチブルの作成に失敗しました"_sj},
    {200, 200, "ラスタビットマップの作成に失敗しました"_sj},
    {210, 228, "ﾒﾓﾘの獲得に失敗しました"_sj},
    {240, 241, "ﾈｯﾄﾜｰｸ接続に失敗しました"_sj},
    {250, 251, "File Open Error"},
    {260, 265, "ﾃﾞｰﾀの送信中にｴﾗｰが発生しました"_sj},
    {270, 271, "SetNamedPipeHandleState"},
    {280, 280, "%sが見つかりません"_sj},
    {290, 293, "ｻｰﾊﾞｰが見つかりません"_sj},
    {300, 300, "出力方法が設定されていません"_sj},
    {310, 310, "指定ﾌﾟﾘﾝﾀのOpenPrinterに失敗しました.\n使用する権利があるか管理者に問い合わせてください."_sj},
    {320, 320, "出力範囲が指定用紙に入っていません"_sj},
    {330, 330, "用紙サイズが異常です"_sj},
    {340, 340, "プロッタ番号が異常です"_sj},
    {350, 350, "選択されたドライバはラスタに対応していません."_sj},
    {360, 360, "ラスタデータを出力する為のメモリが足りません"_sj},
    {370, 370, "設定内容が登録できません"_sj},
    {380, 380, "指定ﾌﾟﾘﾝﾀのSetPrinterに失敗しました"_sj},
    {390, 390, "出力先プロッタが選択されていません"_sj},
    {400, 400, "出力先プリンタが選択されていません"_sj},
    {410, 410, "選択した出力方法はﾒｰｶｰﾄﾞﾗｲﾊﾞでｻﾎﾟｰﾄされていません"_sj},
    {420, 420, "ラスタビットマップのセレクトに失敗しました"_sj},
    {430, 430, "作業用ファイル[%s]がOPEN出来ません"_sj},
    {440, 440, "ラスタデータの書き込みに失敗しました"_sj},
    {450, 451, "指定の縮尺値では出力できません"_sj},
};

}  // namespace

void ShowMessage(int number, std::string_view detail) {
  const auto* message =
      std::ranges::find_if(kMessages, [=](const auto& row) { return row.first <= number && number <= row.last; });
  std::string text = message != std::end(kMessages) ? message->text : "";
  if (const std::size_t place = text.find("%s"); place != text.npos) {
    text.replace(place, 2, detail);
  } else if (!detail.empty()) {
    text.append("\n").append(detail);
  }
  platform::Ask(0, text + platform::Format("\nERROR:%d", number), "Plot Out", platform::Icon::Warning);
}

}  // namespace plot
