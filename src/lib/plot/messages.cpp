#include "lib/plot/messages.h"

#include "lib/cadapi/cadapi.h"
#include "platform/text.h"
#include "platform/ui/message_box.h"

namespace plot {

namespace {

constexpr struct {
  int first, last;  // numbers with one text tell where it happened
  const char* text;
  const char* english;
} kMessages[] = {
    {10, 10, "ラスタデータサイズ計算失敗"_sj, "The size of the raster data could not be computed"},
    {20, 25, "ﾗｽﾀﾃﾞｰﾀの座標計算で０を検出しました"_sj, "A coordinate of the raster data came out as 0"},
    {30, 30, "指定ﾌﾟﾘﾝﾀのClosePrinterに失敗しました"_sj, "The printer could not be closed"},
    {40, 40, "データの分割に失敗しました"_sj, "The data could not be divided"},
    {50, 50, "ディスクの容量が不足しています"_sj, "The disk is full"},
    {60, 62, "DLLの呼出に失敗しました"_sj, "A library could not be called"},
    {70, 70, "表示方法がﾃﾞｨｽﾌﾟﾚｲﾃﾞﾊﾞｲｽでｻﾎﾟｰﾄされていません"_sj,
     "The display device does not support this way of showing"},
    {80, 82, "ｴﾗｰが発生しました。中断します。"_sj, "An error occurred. The output is stopped."},
    {90, 91, "内部関数異常"_sj, "Internal error"},
    {100, 100, "パラメーターの取得に失敗しました"_sj, "The parameters could not be read"},
    {110, 110, "プロッタ一覧の取得に失敗しました"_sj, "The list of plotters could not be read"},
    {120, 120, "指定ﾌﾟﾘﾝﾀのGetPrinterに失敗しました"_sj, "The printer gives no information"},
    {130, 130, "プリンタDCの取得に失敗しました。"_sj, "The printer could not be prepared."},
    {140, 140, "現在のﾌﾟﾛﾊﾟﾃｨの設定が獲得できません"_sj, "The present properties could not be read"},
    {150, 151, "ラスタデータの獲得に失敗しました"_sj, "The raster data could not be read"},
    {160, 160, "初期化に失敗しました"_sj, "The initialisation failed"},
    {170, 170, "イレギュラーなエラーが発生しました"_sj, "An unexpected error occurred"},
    {180, 180, "メーカードライバがイレギュラーな値を返しました"_sj, "The maker's driver gave an unexpected answer"},
    {190, 190, "デバイスコンパーチブルの作成に失敗しました"_sj, "No compatible device could be made"},
    {200, 200, "ラスタビットマップの作成に失敗しました"_sj, "The raster's bitmap could not be made"},
    {210, 228, "ﾒﾓﾘの獲得に失敗しました"_sj, "There is not enough memory"},
    {240, 241, "ﾈｯﾄﾜｰｸ接続に失敗しました"_sj, "The network connection failed"},
    {250, 251, "File Open Error", "File Open Error"},
    {260, 265, "ﾃﾞｰﾀの送信中にｴﾗｰが発生しました"_sj, "An error occurred while data was sent"},
    {270, 271, "SetNamedPipeHandleState", "SetNamedPipeHandleState"},
    {280, 280, "%sが見つかりません"_sj, "%s was not found"},
    {290, 293, "ｻｰﾊﾞｰが見つかりません"_sj, "The server was not found"},
    {300, 300, "出力方法が設定されていません"_sj, "No way of output is set"},
    {310, 310, "指定ﾌﾟﾘﾝﾀのOpenPrinterに失敗しました.\n使用する権利があるか管理者に問い合わせてください."_sj,
     "The printer could not be opened.\nAsk the administrator whether you may use it."},
    {320, 320, "出力範囲が指定用紙に入っていません"_sj, "The output range does not lie on the paper"},
    {330, 330, "用紙サイズが異常です"_sj, "The paper size is wrong"},
    {340, 340, "プロッタ番号が異常です"_sj, "The plotter number is wrong"},
    {350, 350, "選択されたドライバはラスタに対応していません."_sj, "The chosen driver does not support rasters."},
    {360, 360, "ラスタデータを出力する為のメモリが足りません"_sj, "There is not enough memory for the raster data"},
    {370, 370, "設定内容が登録できません"_sj, "The settings could not be saved"},
    {380, 380, "指定ﾌﾟﾘﾝﾀのSetPrinterに失敗しました"_sj, "The printer could not be set up"},
    {390, 390, "出力先プロッタが選択されていません"_sj, "No plotter is chosen"},
    {400, 400, "出力先プリンタが選択されていません"_sj, "No printer is chosen"},
    {410, 410, "選択した出力方法はﾒｰｶｰﾄﾞﾗｲﾊﾞでｻﾎﾟｰﾄされていません"_sj,
     "The maker's driver does not support the chosen way of output"},
    {420, 420, "ラスタビットマップのセレクトに失敗しました"_sj, "The raster's bitmap could not be selected"},
    {430, 430, "作業用ファイル[%s]がOPEN出来ません"_sj, "The working file [%s] could not be opened"},
    {440, 440, "ラスタデータの書き込みに失敗しました"_sj, "The raster data could not be written"},
    {450, 451, "指定の縮尺値では出力できません"_sj, "The given scale is not possible"},
};

}  // namespace

void ShowMessage(int number, std::string_view detail) {
  const auto* message =
      std::ranges::find_if(kMessages, [=](const auto& row) { return row.first <= number && number <= row.last; });
  std::string text;
  if (message != std::end(kMessages)) text = KoLanguage() != 0 ? message->english : message->text;
  if (const std::size_t place = text.find("%s"); place != text.npos) {
    text.replace(place, 2, detail);
  } else if (!detail.empty()) {
    text.append("\n").append(detail);
  }
  platform::Ask(0, text + platform::Format("\nERROR:%d", number), "Plot Out", platform::Icon::Warning);
}

}  // namespace plot
