#include "lib/parts/part_group.h"

#include <unordered_set>

#include "lib/shared/message_boxes.h"
#include "platform/files.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kGeneral = "一般"_sj;
constexpr const char* kSmallFolder = "100/";  // below the group's: for drawings of a small scale
constexpr std::size_t kCodeLength = 12;
constexpr std::size_t kSerial = 5;  // where the number begins in a code
constexpr char kOwn = '1';          // stands in front of it

struct KindWord {
  MasterPart::Kind kind;
  std::string_view word;
};
constexpr KindWord kKinds[] = {
    {MasterPart::DRAWING, "VTF"}, {MasterPart::SHAPE, "PAT"}, {MasterPart::SHEET, "VTX"}, {MasterPart::TEXT, "STR"}};

bool Fails(const char* text, const char* caption) {
  Warn(text, caption);
  return false;
}

// ---- rows ----

// Nothing for remarks, and for what is no part.
std::optional<MasterPart> ReadRow(std::string_view line) {
  if (line.starts_with('#') || line.starts_with('$')) return std::nullopt;
  std::array<std::string_view, 6> fields;
  for (std::string_view& field : fields) {
    const std::size_t comma = std::min(line.find(','), line.size());
    field = platform::Trimmed(line.substr(0, comma));
    line.remove_prefix(std::min(comma + 1, line.size()));
  }
  const auto* const kind = std::ranges::find(kKinds, fields[1], &KindWord::word);
  if (fields[0].size() != kCodeLength || kind == std::end(kKinds)) return std::nullopt;
  if (kind->kind == MasterPart::TEXT && fields[3].empty()) fields[3] = fields[2];
  if (fields[2].empty() || fields[3].empty()) return std::nullopt;
  const auto text = [&](std::size_t i) { return std::string(fields[i]); };
  return MasterPart{kind->kind, text(0), text(2), text(3), {text(4), text(5)}};
}

std::string RowOf(const MasterPart& part) {
  const std::string_view kind = std::ranges::find(kKinds, part.kind, &KindWord::kind)->word;
  std::string row = part.code + ',' + std::string(kind) + ',' + part.file + ',' + part.name;
  if (!part.classes[0].empty() || !part.classes[1].empty()) row += ',' + part.classes[0] + ',' + part.classes[1];
  return row + '\n';
}

std::optional<std::vector<MasterPart>> ReadMaster(const fs::path& file) {
  const std::optional<std::string> text = platform::ReadFile(file);
  if (!text) return std::nullopt;
  std::vector<MasterPart> parts;
  for (std::string_view rest = *text; !rest.empty();) {
    const std::size_t end = std::min(rest.find('\n'), rest.size());
    if (std::optional<MasterPart> part = ReadRow(rest.substr(0, end))) parts.push_back(std::move(*part));
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  return parts;
}

bool Write(const fs::path& file, const std::string& text) {
  std::error_code error;
  if (fs::exists(file, error)) {
    fs::copy_file(file, fs::path(file) += ".bak", fs::copy_options::overwrite_existing, error);
    if (error) return false;
  }
  platform::FileWriter writer(file);
  return writer.Write(text.data(), text.size()) && writer.Commit();
}

auto Coded(std::string_view code) {
  return [code](const MasterPart& part) { return part.code == code; };
}

// What the user made of a list, done to the same list as it stands now.
std::vector<MasterPart> Merged(std::vector<MasterPart> now, const std::vector<MasterPart>& before,
                               const std::vector<MasterPart>& after) {
  const auto place = [](const std::vector<MasterPart>& parts, const MasterPart& part) {
    return std::ranges::find(parts, part.code, &MasterPart::code) - parts.begin();
  };
  const auto has = [&](const std::vector<MasterPart>& parts, const MasterPart& part) {
    return place(parts, part) < std::ssize(parts);
  };
  std::erase_if(now, [&](const MasterPart& part) { return has(before, part) && !has(after, part); });
  for (const MasterPart& part : after) {
    if (std::ranges::find(before, part) != before.end()) continue;
    const auto same = std::ranges::find_if(now, Coded(part.code));
    same != now.end() ? void(*same = part) : now.push_back(part);
  }
  std::vector<std::ptrdiff_t> order;  // of those that were there before
  for (const MasterPart& part : after) {
    if (has(before, part)) order.push_back(place(before, part));
  }
  if (!std::ranges::is_sorted(order)) {
    std::ranges::stable_sort(now, {}, [&](const MasterPart& part) { return place(after, part); });
  }
  return now;
}

void Remove(const fs::path& file) {
  std::error_code ignored;  // nothing names it any more
  fs::remove(file, ignored);
}

}  // namespace

PartGroup::PartGroup(platform::DataFolder folder, const char* settings, std::string_view name)
    : folder_(std::move(folder)),
      settings_(settings),
      name_(name.empty() || name == "DEFAULT" ? kGeneral : name),
      section_(name_ == kGeneral ? "DEFAULT" : name_),
      master_(Get("MSTFILE")) {
  parts_ = Read();
}

std::vector<std::string> PartGroup::Names(const platform::DataFolder& folder, const char* settings) {
  constexpr int kMost = 999;
  std::map<int, std::string> names;
  for (const std::string& key : folder.Keys(settings, "SYSTEM")) {
    const int number = key.size() > 2 && platform::EqualIgnoringCase(key.substr(0, 2), "SC") ? std::atoi(&key[2]) : 0;
    if (number < 1 || number > kMost) continue;
    const std::string name = folder.Get(settings, "SYSTEM", key);
    if (!name.empty()) names[number] = name == "DEFAULT" ? kGeneral : name;
  }
  std::vector<std::string> listed;
  for (const auto& [number, name] : names) listed.push_back(name);
  return listed;
}

std::vector<MasterPart> PartGroup::Read() {
  if (master_.empty()) return {};
  const fs::path installed = folder_.Installed(master_);
  const fs::path own = folder_.Find(master_);
  const std::optional<std::vector<MasterPart>> programs = ReadMaster(installed);
  const std::optional<std::vector<MasterPart>> users = own != installed ? ReadMaster(own) : std::nullopt;
  hasMaster_ = programs || users;
  std::vector<MasterPart> parts = users ? *users : programs.value_or(std::vector<MasterPart>());
  if (!users) return parts;
  std::unordered_set<std::string_view> missing;  // of the program's, in the user's list
  if (programs) std::ranges::transform(*programs, std::inserter(missing, missing.end()), &MasterPart::code);
  for (MasterPart& part : parts) part.isOwn = missing.erase(part.code) == 0;
  if (programs) {
    std::ranges::copy_if(*programs, std::back_inserter(parts),
                         [&](const MasterPart& part) { return missing.contains(part.code); });
  }
  return parts;
}

const MasterPart* PartGroup::Find(std::string_view code) const {
  const auto part = std::ranges::find(parts_, code, &MasterPart::code);
  return part != parts_.end() ? &*part : nullptr;
}

const MasterPart* PartGroup::FindName(std::string_view name) const {
  const auto part = std::ranges::find(parts_.rbegin(), parts_.rend(), name, &MasterPart::name);
  return part != parts_.rend() ? &*part : nullptr;
}

fs::path PartGroup::FileOf(const MasterPart& part) const { return folder_.Find(NameInFolder(part)); }

PartDrawing PartGroup::Open(const MasterPart& part, double drawingScale) const {
  constexpr struct {
    double below;  // the scale of the drawing
    const char* folder;
    double size;  // drawing units for a millimetre of paper
  } kSizes[] = {{1.0 / 150, "/200/", 200}, {1.0 / 75, "/100/", 100}};
  constexpr double kUsualSize = 50;
  constexpr double kTextHeight = 3;
  const auto* const size =
      std::ranges::find_if(kSizes, [&](const auto& one) { return drawingScale > 0 && drawingScale < one.below; });
  const bool isUsual = size == std::end(kSizes);
  if (part.kind == MasterPart::TEXT) {
    return PartDrawing::Saying(part.file.c_str(), kTextHeight * (isUsual ? kUsualSize : size->size));
  }
  if (!isUsual) {
    const fs::path file = folder_.Find(Get("DIR") + size->folder + part.file);
    std::error_code error;
    if (fs::exists(file, error)) return PartDrawing::Read(file);
  }
  return PartDrawing::Read(FileOf(part));
}

// ---- changing it ----

bool PartGroup::Set(const platform::IniFile::Section& values) const {
  if (std::ranges::all_of(values, [&](const auto& one) { return Get(one.first.c_str()) == one.second; })) return true;
  platform::IniFile settings(folder_.OwnCopy(settings_));
  platform::IniFile::Section section = settings.Read(section_);
  for (const auto& value : values) {
    const auto old = std::ranges::find(section, value.first, [](const auto& one) { return one.first; });
    old != section.end() ? void(old->second = value.second) : section.push_back(value);
  }
  return settings.Write(section_, section);
}

bool PartGroup::Store(const std::vector<MasterPart>& parts) {
  const fs::path file = folder_.Own(master_);
  const std::vector<MasterPart> stored = Merged(Read(), parts_, parts);
  std::string text = "$VER\t2\n\n";
  for (const MasterPart& part : stored) text += RowOf(part);
  if (!Write(file, text)) {
    return Fails("マスタへの書き込み中にエラーが発生しました\n処理を中断します"_sj, "書き込みエラー"_sj);
  }
  for (const MasterPart& old : parts_) {
    const bool isUsed = old.kind == MasterPart::TEXT || std::ranges::any_of(stored, Coded(old.code)) ||
                        std::ranges::find(stored, old.file, &MasterPart::file) != stored.end();
    if (!old.isOwn || isUsed) continue;
    for (const char* const below : {"", kSmallFolder}) Remove(folder_.Own(NameInFolder(old, below)));
  }
  parts_ = Read();
  return true;
}

const MasterPart* PartGroup::Add(const PartDrawing& drawing, std::string_view name) {
  MasterPart part{MasterPart::DRAWING, NewCode(), {}, std::string(name)};
  part.file = part.code + ".okcf";
  if (part.code.empty() || !Save(part, drawing)) return nullptr;
  const MasterPart* const added = Append(part);
  if (added == nullptr) Remove(folder_.Own(NameInFolder(part)));
  return added;
}

const MasterPart* PartGroup::Add(std::string_view text) {
  return Append({MasterPart::TEXT, NewCode(), std::string(text), std::string(text)});
}

bool PartGroup::Redraw(const MasterPart& part, const PartDrawing& drawing) {
  MasterPart redrawn = part;
  redrawn.kind = MasterPart::DRAWING;
  redrawn.file = part.code + ".okcf";
  if (!Save(redrawn, drawing)) return false;  // in one piece
  if (part.kind == redrawn.kind && part.file == redrawn.file) return true;
  std::vector<MasterPart> parts = parts_;
  std::ranges::replace_if(
      parts, [&](const MasterPart& one) { return one.code == redrawn.code; }, redrawn);
  if (Store(parts)) return true;
  Remove(folder_.Own(NameInFolder(redrawn)));
  return false;
}

bool PartGroup::IsOwnCode(std::string_view code) {
  return code.size() == kCodeLength && code.starts_with("40") && code[kSerial - 1] == kOwn;
}

// In front the letters of the group, then a 1 and a number that no part of the group ever had.
std::string PartGroup::NewCode() const {
  constexpr const char* kCounter = "USRCODEMAX";
  constexpr std::size_t kPrefixLength = 4;
  const std::string prefix = Get("DEFCODE");
  int last = std::atoi(Get(kCounter).c_str());
  for (const MasterPart& part : parts_) last = std::max(last, std::atoi(part.code.substr(kSerial).c_str()));
  const std::string number = platform::Format("%07d", last + 1);
  std::string code = prefix + kOwn + number;
  if (prefix.size() != kPrefixLength || code.size() != kCodeLength) {
    Fails("ユーザー追加用の部材コードの作成に失敗しました"_sj, "エラー"_sj);
    return {};
  }
  Set(kCounter, number);
  return code;
}

bool PartGroup::SaveSmall(const MasterPart& part, const PartDrawing& drawing) const {
  return Save(part, drawing, kSmallFolder);
}

bool PartGroup::Save(const MasterPart& part, const PartDrawing& drawing, const char* below) const {
  return drawing.Save(folder_.Own(NameInFolder(part, below))) ||
         Fails("マスタの保存に失敗しました。\nディスクがいっぱいか、書き込みできない状態になっています。"_sj,
               "登録"_sj);
}

const MasterPart* PartGroup::Append(MasterPart part) {
  if (part.code.empty()) return nullptr;
  if (!IsName(part.name)) {
    Warn("名前に「,」と「\"」は使えません。"_sj, "シンボル登録"_sj);
    return nullptr;
  }
  std::vector<MasterPart> parts = parts_;
  const std::string code = part.code;
  parts.push_back(std::move(part));
  return Store(parts) ? Find(code) : nullptr;
}
