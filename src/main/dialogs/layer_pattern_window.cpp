// The list of layer patterns: to take one over, to keep layers as one, and to pass them on.
#include "lib/widgets/widgets.h"
#include "main/dialogs/layer_patterns.h"
#include "main/dialogs/layers.h"
#include "main/system/system.h"
#include "platform/files.h"
#include "platform/ui/file_dialog.h"
#include "platform/ui/message_box.h"

using namespace rows;

namespace {

constexpr int kName = 404;
constexpr const char* kFileFilter = "PTNファイル (*.PTN);;All Files (*)"_sj;

bool Confirms(const std::string& question, const char* caption) {
  return platform::Ask(0, question, caption, platform::Icon::Warning, platform::Buttons::YesNo) ==
         platform::Answer::Yes;
}

void Warn(const char* text, const char* caption) { platform::Ask(0, text, caption, platform::Icon::Warning); }

std::string About(int message, const std::string& name) {
  return platform::Format(GetMessageText(message), name.c_str());
}

// The first layers of a pattern, a line each.
std::string PreviewOf(const std::string& name) {
  constexpr std::size_t kLines = 16;
  constexpr std::size_t kNameBytes = 21;
  std::vector<std::string> lines;
  for (const LayerGroup& group : ReadLayerPattern(name)) {
    for (const LayerEntry& layer : group.layers) {
      const std::string_view shown(layer.name);
      lines.push_back(platform::Format("%4d ", layer.number + 1));
      lines.back() += shown.substr(0, platform::WholeLength(shown, kNameBytes));
    }
  }
  // Pads as well as cuts: 3 layers get 13 empty lines after them, and of 40 layers the first 16
  // stay.
  lines.resize(kLines);  // which keeps the window's size
  std::string text;
  for (const std::string& line : lines) text += line + '\n';
  return text;
}

void ExportToFile() {
  const auto files = platform::AskForFiles("ファイル書出"_sj, kFileFilter, platform::FileWish::Save);
  if (files.empty()) return;
  if (!ExportLayerPatterns(platform::PathOf(files[0]))) Warn("ファイルに書き込めませんでした。"_sj, "ファイル書出"_sj);
}

void ImportFromFile() {
  const auto files = platform::AskForFiles("ファイル読込"_sj, kFileFilter, platform::FileWish::Open);
  if (files.empty()) return;
  // Without stored patterns nothing can be lost, so the question is left out.
  if (!ListLayerPatterns().empty() &&
      !Confirms("登録されているレイヤパターンを全て置き換えます。\nよろしいですか？"_sj, "読込"_sj)) {
    return;
  }
  if (!ImportLayerPatterns(platform::PathOf(files[0]))) {
    Warn("指定のファイルはレイヤパターンではありません。"_sj, "読込"_sj);
  }
}

}  // namespace

// The caller's layers are what the save button stores, and they are replaced only when a pattern
// is read in. Saving, deleting and importing take effect at once, so they stay done even when this
// gives false.
bool ChooseLayerPattern(LayerPattern& layers) {
  std::vector<std::string> names = ListLayerPatterns();
  std::string typed;
  int place = -1;
  const auto chosen = [&] { return place < 0 ? std::string() : names[static_cast<std::size_t>(place)]; };
  // Has to follow every change of the stored patterns: place is an index into names, and after a
  // deletion it could mean another pattern or none.
  const auto fillAnew = [&] {
    names = ListLayerPatterns();
    place = -1;
    typed.clear();
  };
  // Asks before it writes over a pattern. Case is ignored for that, so "plan" counts as the stored
  // "PLAN".
  const auto save = [&] {
    if (const char* const refusal = RefusedPatternName(typed)) return Warn(refusal, GetMessageText(7537));
    const bool isKnown =
        std::ranges::any_of(names, [&](const std::string& name) { return platform::EqualIgnoringCase(name, typed); });
    if (isKnown && !Confirms(About(7102, typed), GetMessageText(7537))) return;
    if (!SaveLayerPattern(typed, layers)) return Warn("登録できませんでした。"_sj, GetMessageText(7537));
    fillAnew();
  };
  // The chosen name is needed for the question and the deletion, so the list is filled anew only
  // after both. That happens after a failure too.
  const auto remove = [&] {
    if (place < 0 || !Confirms(About(7105, chosen()), GetMessageText(7416))) return;
    if (!DeleteLayerPattern(chosen())) Warn("削除できませんでした。"_sj, GetMessageText(7416));
    fillAnew();
  };
  const auto isChosen = [&] { return place >= 0; };

  // The button that ends the window is built before the window exists, so it reaches it through
  // this pointer, which is set before Run.
  Dialog* shown = nullptr;
  Dialog window("パターン一覧"_sj,
                {Beside({List(
                             403, "", place, [&] { return names; }, 18),
                         Box("ﾚｲﾔ情報"_sj, {Note([&] { return PreviewOf(chosen()); })}),
                         Box(nullptr, {Enabled(isChosen, Button(400, "読込"_sj, [&] { shown->End(1); })),
                                       Button(401, "保存"_sj, save), Enabled(isChosen, Button(1000, "削除"_sj, remove)),
                                       Button(405, "ﾌｧｲﾙ読込"_sj,
                                              [&] {
                                                ImportFromFile();
                                                fillAnew();
                                              }),
                                       Button(406, "ﾌｧｲﾙ書出"_sj, ExportToFile), Button(2, "閉じる"_sj)})}),
                 Text(kName, "ﾊﾟﾀｰﾝ名"_sj, typed, kLongestPatternName)});
  shown = &window;
  // Puts the chosen name into the text field, so that saving right away offers to replace that
  // pattern.
  window.On(403, [&] { typed = chosen(); });
  if (window.Run() != 1 || place < 0) return false;
  layers = ReadLayerPattern(chosen());
  return true;
}
