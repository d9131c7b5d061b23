// The boxes of the running commands, and the messages that make, fill and read them.
#include <QTimer>

#include <array>

#include "lib/widgets/panel_look.h"
#include "main/panels/app_panel.h"
#include "main/panels/panels.h"
#include "main/panels/part_widget.h"
#include "main/server/server.h"
#include "main/system/csv.h"
#include "main/system/system.h"
#include "main/view/view.h"

namespace {

using Request = KO_PBOX_PARTS_BLOCK;

constexpr std::size_t kMostParts = 50;
// One more than the 256 bytes an edit may hold; given to CopyText as the size of a request's
// output.
constexpr std::size_t kTextSize = 257;

std::array<PanelBox, 4> boxes;  // numbered from 1; 0 is what a command gets when all are taken

// Numbers 1 to 4 give boxes[0] to boxes[3]; anything else, such as the 0 of a failed MakeBox,
// gives null, which callers must test.
PanelBox* BoxOf(std::intptr_t number) {
  const bool valid = number >= 1 && number <= static_cast<std::intptr_t>(boxes.size());
  return valid ? &boxes[static_cast<std::size_t>(number - 1)] : nullptr;
}

// Removes what is on the screen and keeps the parts, so that LayOutBox can build the widgets anew.
// Widgets that went with the floating window are null in shownBy by the time the loop runs, as
// QPointer clears itself, so nothing is deleted twice.
void RemoveWidgets(PanelBox& box) {
  if (IsPartBeingEdited()) GiveFocusToView();
  if (BoxInAppPanel() == &box) EmptyAppPanel();
  delete box.window;
  for (const BoxPart& part : box.parts) {
    for (const QPointer<PartWidget>& widget : part.shownBy) delete widget;
  }
}

// The widgets keep references to the parts, so they must be gone before the parts are.
void Reset(PanelBox& box) {
  RemoveWidgets(box);
  box = {};
}

// ---- boxes ----

std::intptr_t MakeBox(std::intptr_t, std::intptr_t lParam) {
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    if (boxes[i].taken) continue;
    const auto* const title = reinterpret_cast<const char*>(lParam);
    boxes[i] = {.taken = true, .title = title == nullptr ? "" : title};
    return static_cast<std::intptr_t>(i) + 1;
  }
  return 0;
}

// Here lParam is the number of the box, not the address of a request.
std::intptr_t DeleteBox(std::intptr_t, std::intptr_t lParam) {
  PanelBox* const box = BoxOf(lParam);
  if (box == nullptr) return 0;
  Reset(*box);
  return 1;
}

std::intptr_t LayOutBox(std::intptr_t, std::intptr_t lParam) {
  const auto& request = BlockAt<Request>(lParam);
  PanelBox* const box = BoxOf(request.box);
  if (box == nullptr) return 0;
  // The box may be on the screen already; its old widgets go before it is shown again, docked or
  // floating.
  RemoveWidgets(*box);
  constexpr int kTallestDocked = 79;
  // Heights from 0 to 79 are docked in the application's panel. Taller ones float, and so does a
  // negative height, whatever its size: a request of 200 by -60 floats at 213 by 47.
  if (request.height >= 0 && request.height <= kTallestDocked) return ShowInAppPanel(*box);
  ShowFloating(*box, {request.width + 13, std::abs(request.height) - 13});
  return 1;
}

// Works on a window's id rather than a box number, and answers 1 even if no window has that id.
template <bool Visible>
std::intptr_t ShowWindow(std::intptr_t, std::intptr_t lParam) {
  auto* const window = dynamic_cast<QWidget*>(platform::FindTarget(static_cast<platform::WindowId>(lParam)));
  if (window != nullptr) window->setVisible(Visible);
  return 1;
}

// ---- making parts ----

std::string Copy(const char* text, std::size_t most = std::string::npos) {
  const std::string_view whole = text == nullptr ? "" : text;
  return std::string(whole.substr(0, platform::WholeLength(whole, most)));
}

void SetColours(BoxPart& part, int text, int back) {
  // Anything outside 0 to 256 becomes -1, the usual look.
  const auto number = [](int colour) { return colour >= 0 && colour <= 256 ? colour : -1; };
  part.textColour = number(text);
  part.backColour = number(back);
}

// What the user's colour file says about a button: under the running command, or else under the title of the box.
void LookUpColours(const PanelBox& box, BoxPart& part) {
  const std::string command = std::to_string(RunningCmdId());
  // For command 12 and a box titled SELECT ELEM the sections are "12_SELECT ELEM" and then "SELECT
  // ELEM"; for other boxes they are "12" and then the title. The first section that has both
  // colours decides, and one with a single colour is passed over.
  for (const std::string& section : {box.title == "SELECT ELEM" ? command + "_" + box.title : command, box.title}) {
    const std::string text = ReadPboxColorString(section, part.text + "_TextColor");
    const std::string back = ReadPboxColorString(section, part.text + "_BakColor");
    if (text.empty() || back.empty()) continue;
    return SetColours(part, std::atoi(text.c_str()), std::atoi(back.c_str()));
  }
}

// Only records the part as data; the widget is made when the box is laid out. Answers 0 for an
// unknown box and for one that already has 50 parts.
template <PartKind Kind>
std::intptr_t MakePart(std::intptr_t, std::intptr_t lParam) {
  const auto& request = BlockAt<Request>(lParam);
  PanelBox* const box = BoxOf(request.box);
  if (box == nullptr || box->parts.size() >= kMostParts) return 0;
  BoxPart& part = box->parts.emplace_back(BoxPart{.kind = Kind,
                                                  .id = request.part,
                                                  .place{request.x, request.y, request.width, request.height},
                                                  .text = Copy(request.caption)});
  // A radio row does not take the initial value and starts at 0 until a message sets it.
  if constexpr (Kind == PartKind::Check || Kind == PartKind::List) part.value = request.initial;
  if constexpr (Kind == PartKind::List) part.starsAreWide = request.extra != 1;
  if constexpr (Kind == PartKind::Combo) part.comboText = Copy(request.comboText, 255);
  // Comes after the text is stored, because the caption is part of the key in the colour file.
  if constexpr (Kind == PartKind::Push || Kind == PartKind::Radio || Kind == PartKind::Check) LookUpColours(*box, part);
  return 1;
}

// ---- working parts ----

template <void (*Work)(Request&, BoxPart&)>
std::intptr_t OnPart(std::intptr_t, std::intptr_t lParam) {
  auto& request = BlockAt<Request>(lParam);
  PanelBox* const box = BoxOf(request.box);
  BoxPart* const part = box == nullptr ? nullptr : FindPart(*box, request.part);
  if (part == nullptr) return 0;
  Work(request, *part);
  ShowPart(*part);
  return 1;
}

void GetEdit(Request& request, BoxPart& part) { platform::CopyText(request.output, kTextSize, part.text); }
void SetEdit(Request& request, BoxPart& part) { part.text = Copy(request.text, 256); }
void GetCombo(Request& request, BoxPart& part) { platform::CopyText(request.output, kTextSize, part.comboText); }
void SetCombo(Request& request, BoxPart& part) { part.comboText = Copy(request.text, 255); }
// Serves radio rows, checks and lists alike. With set at 0 the value goes from the part into the
// request, otherwise from the request into the part.
void Value(Request& request, BoxPart& part) {
  request.set == 0 ? request.value = part.value : part.value = request.value;
}
void Enable(Request& request, BoxPart& part) { part.enabled = request.set != 0; }
void Colour(Request& request, BoxPart& part) { SetColours(part, request.textColour, request.backColour); }
void SetKey(Request& request, BoxPart& part) { part.historyKey = Copy(request.text, 63); }

void Focus(Request&, BoxPart& part) {
  if (part.shownBy.empty() || part.shownBy.front() == nullptr) return;
  PartWidget* const widget = part.shownBy.front();
  // The widget is also the context of the timer, so the call is dropped if the widget is deleted
  // before it runs.
  QTimer::singleShot(0, widget, [widget] { widget->OpenInput(); });  // when the command waits again
}

std::intptr_t NumberInput(std::intptr_t, std::intptr_t lParam) {
  constexpr int kAnyBox = -100;  // asks whether numbers are keyed in on the screen at all
  const auto& request = BlockAt<Request>(lParam);
  if (request.box == kAnyBox) return GetCadSystem().setup.bDspNumDlgFg;
  PanelBox* const box = BoxOf(request.box);
  BoxPart* const part = box == nullptr ? nullptr : FindPart(*box, request.part);
  // A question about a missing part is answered by -1, since 0 is a valid mode; setting the mode
  // of a missing part answers 0.
  if (request.set == 0) return part != nullptr ? part->numberMode : -1;
  if (part == nullptr) return 0;
  part->numberMode = request.mode;
  part->numberTitle = Copy(request.text, 63);
  return 1;
}

std::intptr_t Nothing(std::intptr_t, std::intptr_t) { return 1; }

// Ties each message to its handler; PanelBoxHandlers gives this table out, so a new message of the
// boxes needs a line here. The templates make a separate function for each kind of part or piece
// of work.
constexpr Handler kHandlers[] = {
    {KOMSG_MAKE_PBOX, MakeBox},
    {KOMSG_DEL_PBOX, DeleteBox},
    {KOMSG_SHOW_PBOX, ShowWindow<true>},
    {KOMSG_HIDE_PBOX, ShowWindow<false>},
    {KOMSG_INIT_PBOX, LayOutBox},
    {KOMSG_MK_PBOX_PBTN, MakePart<PartKind::Push>},
    {KOMSG_MK_PBOX_RBTN, MakePart<PartKind::Radio>},
    {KOMSG_MK_PBOX_CBTN, MakePart<PartKind::Check>},
    {KOMSG_MK_PBOX_LIST, MakePart<PartKind::List>},
    {KOMSG_MK_PBOX_LISTEXT, MakePart<PartKind::List>},
    {KOMSG_MK_PBOX_EDIT, MakePart<PartKind::Edit>},
    {KOMSG_MK_PBOX_TEXT, MakePart<PartKind::Text>},
    {KOMSG_MK_PBOX_COMBO, MakePart<PartKind::Combo>},
    {KOMSG_GET_PBOX_EDIT, OnPart<GetEdit>},
    {KOMSG_SET_PBOX_EDIT, OnPart<SetEdit>},
    {KOMSG_GET_PBOX_COMBO, OnPart<GetCombo>},
    {KOMSG_SET_PBOX_COMBO, OnPart<SetCombo>},
    {KOMSG_PBOX_RBTN, OnPart<Value>},
    {KOMSG_PBOX_CBOX, OnPart<Value>},
    {KOMSG_PBOX_LIST, OnPart<Value>},
    {KOMSG_PBOX_NOP1, Nothing},
    {KOMSG_PBOX_NOP2, Nothing},
    {KOMSG_PBOX_PARTS_ENABLE, OnPart<Enable>},
    {KOMSG_PBOX_COL, OnPart<Colour>},
    {KOMSG_PBOX_SETFOCUS, OnPart<Focus>},
    {KOMSG_PBOX_SET_KEY, OnPart<SetKey>},
    {KOMSG_SET_NUMDLG, NumberInput},
};

}  // namespace

// If two parts have the same id, the one made first is found. The pointer stays valid while parts
// are added, as a deque does not move its elements then, but not after the box is reset.
BoxPart* FindPart(PanelBox& box, int id) {
  const auto found = std::find_if(box.parts.begin(), box.parts.end(), [id](const BoxPart& p) { return p.id == id; });
  return found == box.parts.end() ? nullptr : &*found;
}

std::vector<std::string> PartEntries(const BoxPart& part) { return CCsvParser(part.text).fields; }

HandlerTable PanelBoxHandlers() { return kHandlers; }

int CountPanelBoxes() { return static_cast<int>(std::ranges::count(boxes, true, &PanelBox::taken)); }

void PboxResetAll() { std::for_each(boxes.begin(), boxes.end(), Reset); }

// Looks only at the docked box and takes its first push button with one of these exact captions.
// The press is posted, not carried out here, so true means that such a button was found.
bool PressOkButton() {
  PanelBox* const box = BoxInAppPanel();
  if (box == nullptr) return false;
  constexpr std::string_view kFinishing[] = {"OK", "Ok", "完了"_sj, "領域完了"_sj};
  for (const BoxPart& part : box->parts) {
    if (part.kind != PartKind::Push || std::ranges::find(kFinishing, part.text) == std::end(kFinishing)) continue;
    PostPartEvent(PEV_PBOX, PBOX_EV_PUSH, part.id, 0);
    return true;
  }
  return false;
}

// Ids may occur in several boxes: those where the part is missing, disabled or not on the screen
// are passed over. The first widget that still exists does the work, and its answer is final.
bool WorkPart(int id, std::string_view value) {
  for (PanelBox& box : boxes) {
    const BoxPart* const part = FindPart(box, id);
    if (part == nullptr || !part->enabled) continue;
    for (const QPointer<PartWidget>& widget : part->shownBy) {
      if (widget != nullptr) return widget->Work(value);
    }
  }
  return false;
}

// Reads the data of the part rather than a widget, so it also answers for parts that are disabled
// or not on the screen. The first box with the id counts.
std::optional<ShownPart> ShownByPart(int id) {
  for (PanelBox& box : boxes) {
    const BoxPart* const part = FindPart(box, id);
    if (part == nullptr) continue;
    ShownPart shown{part->text, part->value};
    if (part->kind == PartKind::Check) shown.text = part->value != 0 ? "on" : "off";
    if (part->kind == PartKind::Combo) shown.text = part->comboText;
    if (part->kind == PartKind::Radio || part->kind == PartKind::List) {
      const std::vector<std::string> entries = PartEntries(*part);
      // As an unsigned number -1 is larger than any count of entries, so the one comparison covers
      // both ends. With entries A, B, C a value of 1 gives B, while -1 or 3 gives an empty text.
      const auto chosen = static_cast<std::size_t>(part->value);  // -1 for none
      shown.text = chosen < entries.size() ? entries[chosen] : "";
    }
    return shown;
  }
  return {};
}
