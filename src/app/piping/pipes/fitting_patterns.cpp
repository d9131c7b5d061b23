#include "app/piping/pipes/fitting_patterns.h"

#include <QComboBox>

#include "app/piping/fittings/fitting_gallery.h"
#include "lib/shared/message_boxes.h"

using namespace rows;

namespace {

constexpr std::size_t kMostPatterns = 100;
constexpr const char* kRegistration = "継手変換パターン登録"_sj;

struct CaseRow {  // in the order of FittingPattern::Case
  int list, button;
  const char* caption;
};
constexpr CaseRow kCases[] = {
    {1052, 1044, "曲がり継手"_sj},     {1004, 1045, "分岐継手"_sj},         {1009, 1050, "曲がり上下取継手"_sj},
    {1006, 1047, "分岐上取継手"_sj},   {1007, 1048, "分岐下取継手"_sj},     {1008, 1049, "立上下継手"_sj},
    {1010, 1051, "異径継手"_sj},       {1005, 1046, "曲がり斜め上継手"_sj}, {1015, 1058, "曲がり斜め下継手"_sj},
    {1011, 1054, "分岐斜め上継手"_sj}, {1012, 1055, "分岐斜め下継手"_sj},   {1013, 1056, "斜め立上継手"_sj},
    {1014, 1057, "斜め立下継手"_sj}};
static_assert(std::size(kCases) == FittingPattern::CASES);

// 継手スタイル
void ChooseFitting(const PipingMasters& masters, std::array<std::string, 2>& classes, std::string& name) {
  const int form = piping::kSingleLine;
  FittingGallery gallery(masters, {1059, 1020, 1021}, form);
  gallery.Narrow(classes);
  const auto fittings = masters.Fittings();
  const auto now = std::ranges::find(fittings, name, &FittingRow::name);
  if (now != fittings.end()) gallery.Choose(now->code);
  std::vector<Row> parts = gallery.Rows();
  parts.push_back(OkCancel());
  Dialog window("継手スタイル"_sj, std::move(parts));
  gallery.Serve(window);
  if (window.Run() != 1 || gallery.Chosen() == nullptr) return;
  name = gallery.Chosen()->name;
  classes = gallery.Narrowed();
}

// The material and a fitting for each case, by their names.
class PatternRows {
 public:
  explicit PatternRows(const PipingMasters& masters) : masters_(masters) {}

  void Show(const FittingPattern& pattern) {
    material_ = pattern.material;
    for (std::size_t i = 0; i < names_.size(); ++i) {
      const FittingRow* const row = masters_.FindFitting(pattern.codes[i]);
      names_[i] = row != nullptr ? row->name : "";
    }
  }
  void Store(FittingPattern& pattern) const {
    pattern.material = material_;
    const auto fittings = masters_.Fittings();
    for (std::size_t i = 0; i < names_.size(); ++i) {
      const auto row = std::ranges::find(fittings, names_[i], &FittingRow::name);
      pattern.codes[i] = row != fittings.end() ? row->code : "";
    }
  }

  Row Rows(If isEnabled) {
    std::vector<std::string> names{""};
    for (const FittingRow& row : masters_.Fittings()) names.push_back(row.name);
    std::vector<std::string> materials = masters_.FittingMaterials();
    materials.insert(materials.begin(), "");
    std::vector<Row> rows{Choose(1053, "材質"_sj, material_, materials)};
    for (std::size_t i = 0; i < names_.size(); ++i) {
      rows.push_back(
          Beside({Choose(kCases[i].list, kCases[i].caption, names_[i], names),
                  Button(kCases[i].button, "選択"_sj, [this, i] { ChooseFitting(masters_, classes_, names_[i]); })}));
    }
    return Enabled(std::move(isEnabled), Box(nullptr, std::move(rows)));
  }
  static void Serve(Dialog& window, const std::function<void()>& store) {
    constexpr int kLetters = 24;  // of a fitting's name
    for (QComboBox* const list : window.window()->findChildren<QComboBox*>()) {
      list->setMinimumWidth(kLetters * list->fontMetrics().averageCharWidth());
    }
    window.On(1053, store);
    for (const CaseRow& each : kCases) {
      for (const int id : {each.list, each.button}) {
        window.On(id, [&window, store] {
          store();
          window.Refresh();
        });
      }
    }
  }

 private:
  const PipingMasters& masters_;
  std::string material_;
  std::array<std::string, FittingPattern::CASES> names_;
  std::array<std::string, 2> classes_;  // that the fittings are narrowed down to
};

std::vector<std::string> NamesOf(const std::vector<FittingPattern>& patterns) {
  std::vector<std::string> names;
  for (const FittingPattern& pattern : patterns) names.push_back(pattern.name);
  return names;
}

// パターン追加
bool AddPattern(std::vector<FittingPattern>& patterns) {
  std::string name;
  Dialog window("パターン追加"_sj, {Text(1001, "パターン名"_sj, name, 30), OkCancel()});
  window.Accepts([&] {
    std::string fault;
    if (name.empty()) {
      fault = "パターン名を入力してください。"_sj;
    } else if (patterns.size() >= kMostPatterns) {
      fault = "パターン数が最大数を超えましたので登録できません。"_sj;
    } else if (std::ranges::find(patterns, name, &FittingPattern::name) != patterns.end()) {
      fault = platform::Format("%sは登録済のため追加できません。"_sj, name.c_str());
    } else if (!PipingMasters::IsPatternName(name)) {
      fault = "パターン名に「]」は使えません。"_sj;
    }
    if (!fault.empty()) Warn(fault, kRegistration);
    return fault.empty();
  });
  if (window.Run() != 1) return false;
  patterns.push_back({name});
  return true;
}

bool IsInUse(const PipingMasters& masters, const std::string& pattern) {
  for (int i = 0; i < piping::kSystems; ++i) {
    const auto system = static_cast<piping::System>(i);
    for (const PipeKind& kind : masters.Kinds(system)) {
      if (masters.PatternOf(system, kind.name).name == pattern) return true;
    }
  }
  return false;
}

// 継手変換パターン登録, open at the first one. Kinds may have been given a pattern that is not stored yet.
void EditPatterns(const PipingMasters& masters, const std::string& first, const std::vector<FittingPattern>& given) {
  std::vector<FittingPattern> patterns = masters.Patterns();
  const auto named = std::ranges::find(patterns, first, &FittingPattern::name);
  int chosen = named != patterns.end() ? static_cast<int>(named - patterns.begin()) : 0;
  PatternRows entry(masters);
  const auto now = [&] {
    return chosen < static_cast<int>(patterns.size()) ? &patterns[static_cast<std::size_t>(chosen)] : nullptr;
  };
  const auto show = [&] { entry.Show(now() != nullptr ? *now() : FittingPattern()); };
  show();
  Dialog window(kRegistration, {Beside({Box(nullptr, {List(
                                                          1061, "", chosen, [&] { return NamesOf(patterns); }, 16),
                                                      Beside({Button(1059, "追加"_sj), Button(1060, "削除"_sj)})}),
                                        entry.Rows([&] { return now() != nullptr; })}),
                                OkCancel()});
  const auto renew = [&] {
    show();
    window.Refresh();
  };
  PatternRows::Serve(window, [&] {
    if (now() != nullptr) entry.Store(*now());
  });
  window.On(1061, renew);
  window.On(1059, [&] {
    if (!AddPattern(patterns)) return;
    chosen = static_cast<int>(patterns.size()) - 1;
    renew();
  });
  window.On(1060, [&] {
    if (now() == nullptr) return;
    const char* const name = now()->name.c_str();
    const bool isGiven = std::ranges::find(given, now()->name, &FittingPattern::name) != given.end();
    if (isGiven || IsInUse(masters, now()->name))
      return Warn(platform::Format("%sは使用中のため削除できません。"_sj, name), kRegistration);
    const std::string question = platform::Format("%sを削除します。\nよろしいですか？"_sj, name);
    if (!Confirms(question, kRegistration)) return;
    patterns.erase(patterns.begin() + chosen);
    chosen = std::max(0, std::min(chosen, static_cast<int>(patterns.size()) - 1));
    renew();
  });
  if (window.Run() == 1 && !masters.StorePatterns(patterns))
    Warn("継手変換パターンを保存できませんでした。"_sj, kRegistration);
}

}  // namespace

// 継手変換マスタの編集
void EditFittingPatterns(const PipingMasters& masters, piping::System system) {
  const auto kinds = masters.Kinds(system);
  std::vector<std::string> names;
  std::vector<FittingPattern> entries;
  for (const PipeKind& kind : kinds) {
    names.push_back(kind.name);
    entries.push_back(masters.PatternOf(system, kind.name));
  }
  std::vector<FittingPattern> patterns = masters.Patterns();
  std::vector<bool> isChanged(entries.size());

  PatternRows entry(masters);
  int chosen = 0, isNamed = 0;
  std::string pattern;
  const auto now = [&]() -> FittingPattern& { return entries[static_cast<std::size_t>(chosen)]; };
  const auto show = [&] {
    isNamed = now().name.empty() ? 0 : 1;
    pattern = isNamed != 0 ? now().name : patterns.empty() ? "" : patterns[0].name;
    entry.Show(now());
  };
  show();
  Dialog window(
      "継手変換マスタの編集"_sj,
      {Beside(
           {List(1043, "", chosen, names, 18),
            Box(nullptr, {Beside({Radio(1060, "個別設定"_sj, isNamed, 0), Radio(1061, "パターン設定"_sj, isNamed, 1)}),
                          Beside({Enabled([&] { return isNamed != 0; },
                                          Choose(1059, "", pattern, [&] { return NamesOf(patterns); })),
                                  Button(1062, "設定"_sj)}),
                          entry.Rows([&] { return isNamed == 0; })})}),
       OkCancel()});
  const auto take = [&] {
    isChanged[static_cast<std::size_t>(chosen)] = true;
    const auto named = std::ranges::find(patterns, pattern, &FittingPattern::name);
    if (isNamed != 0 && named != patterns.end()) {
      now() = *named;
    } else {
      now().name.clear();
      entry.Store(now());
    }
  };
  const auto renew = [&] {
    show();
    window.Refresh();
  };
  PatternRows::Serve(window, take);
  window.On(1043, renew);
  for (const int id : {1059, 1060, 1061}) {
    window.On(id, [&] {
      take();
      renew();
    });
  }
  window.On(1062, [&] {
    EditPatterns(masters, pattern, entries);
    patterns = masters.Patterns();
    for (FittingPattern& each : entries) {
      const auto named = std::ranges::find(patterns, each.name, &FittingPattern::name);
      if (!each.name.empty() && named != patterns.end()) each = *named;
    }
    renew();
  });
  if (window.Run() != 1) return;
  bool isStored = true;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    if (isChanged[i]) isStored &= masters.SetPattern(system, names[i], entries[i]);
  }
  if (!isStored) Warn("継手変換マスタを保存できませんでした。"_sj, kRegistration);
}
