// Parts that users place: symbols, fittings, frames, racks. A settings file names their groups; each has a master, a
// text file with a row for each part, and a folder with their drawings. The user's own parts, and his order of all, lie
// in his own folder; parts that a newer program brings come behind them.
#pragma once

#include <array>

#include "lib/parts/part_drawing.h"
#include "platform/data_folder.h"
#include "platform/ini.h"

struct MasterPart {  // a row
  enum Kind { NONE = -1, DRAWING = 1, SHAPE = 2, TEXT = 9, SHEET = 10 };
  Kind kind = NONE;
  std::string code;  // 12 characters
  std::string file;  // in the group's folder; of a TEXT what it says
  std::string name;
  std::array<std::string, 2> classes;  // that lists are narrowed down by
  bool isOwn = false;                  // the user's: only these can be deleted

  bool operator==(const MasterPart&) const = default;
};

class PartGroup {
 public:
  // "一般" is the section "DEFAULT".
  PartGroup(platform::DataFolder folder, const char* settings, std::string_view name);
  static std::vector<std::string> Names(const platform::DataFolder& folder, const char* settings);

  const std::string& Name() const { return name_; }
  bool HasMaster() const { return hasMaster_; }
  std::string Get(const char* key, std::string_view defaultText = {}) const {
    return folder_.Get(settings_, section_, key, defaultText);
  }
  bool Set(const char* key, std::string_view text) const { return folder_.Set(settings_, section_, key, text); }
  bool Set(const platform::IniFile::Section& values) const;  // written at once, where one of them is new

  const std::vector<MasterPart>& Parts() const { return parts_; }  // as they are listed
  const MasterPart* Find(std::string_view code) const;
  const MasterPart* FindName(std::string_view name) const;  // the last one
  // As lists show it; for a drawing of a small scale in another size, where the group has that.
  PartDrawing Open(const MasterPart& part, double drawingScale = 1) const;
  std::filesystem::path FileOf(const MasterPart& part) const;

  // A row ends at a comma, a quote or a line break.
  static bool IsName(std::string_view text) {
    return !platform::Trimmed(text).empty() && text.find_first_of(",\"\r\n") == text.npos;
  }
  // Of parts that users made. Two users may give the same one to different parts: only the name tells these apart.
  static bool IsOwnCode(std::string_view code);

  // Each says itself why it failed; then all that was stored stays.
  // These, in this order; own parts that are not among them go, with their drawings. What another program has stored in
  // the meantime stays: only what differs from Parts() is changed.
  bool Store(const std::vector<MasterPart>& parts);
  const MasterPart* Add(const PartDrawing& drawing, std::string_view name);  // a new one, with a code of its own
  const MasterPart* Add(std::string_view text);                              // one that is only a text
  bool Redraw(const MasterPart& part, const PartDrawing& drawing);
  bool SaveSmall(const MasterPart& part, const PartDrawing& drawing) const;  // for drawings of a small scale

 private:
  std::vector<MasterPart> Read();  // as the files have them now
  std::string NewCode() const;     // and counts it; empty: there is none left
  std::string NameInFolder(const MasterPart& part, const char* below = "") const {
    return Get("DIR") + '/' + below + part.file;
  }
  bool Save(const MasterPart& part, const PartDrawing& drawing, const char* below = "") const;
  const MasterPart* Append(MasterPart part);

  platform::DataFolder folder_;
  const char* settings_;
  std::string name_;
  std::string section_;
  std::string master_;
  bool hasMaster_ = false;
  std::vector<MasterPart> parts_;
};
