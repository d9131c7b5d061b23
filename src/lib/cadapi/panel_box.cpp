// The panel of a command. The flat calls place parts by whole grid units, the class by real ones.
#include "lib/cadapi/transport.h"

namespace {

// Read each time a part is placed in grid units: a change counts for parts made afterwards and
// leaves the earlier ones where they are.
int panelType = 0;  // other than 0 has lower rows

// A creation that failed gives box 0: nothing is ever done to that one.
int SendToBox(KOMSG message, KO_PBOX_PARTS_BLOCK block) { return block.box == 0 ? 0 : Send(message, 0, &block); }

// ---- making parts ----

struct Place {
  int x, y, width, height;
};

// Columns are 12 pixels wide and rows 26 high, or 20 for a panel with lower rows. So x 2, y 3, w
// 5, h 1 give 26, 98, 60, 26 with panelType 0, and 26, 80, 60, 20 otherwise. The margins of 2 and
// 20 are added to the position only.
Place PixelsOfGrid(double x, double y, double w, double h) {
  constexpr double kColumn = 12;
  const double row = panelType != 0 ? 20 : 26;
  // Cuts the fraction off toward zero, before a margin is added: x 0.3 is 3.6 pixels, which gives
  // 3 + 2 = 5.
  const auto whole = [](double pixels) { return static_cast<int>(pixels); };
  return {whole(kColumn * x) + 2, whole(row * y) + 20, whole(kColumn * w), whole(row * h)};
}

// Serves the flat calls: if the panel mode is other than 0 their numbers are taken as pixels,
// otherwise as grid units.
Place PixelsOf(int x, int y, int w, int h) {
  return Send(KOMSG_QUERY_PANEL_MODE) != 0 ? Place{x, y, w, h} : PixelsOfGrid(x, y, w, h);
}

// Parts differ only in the message and in the few fields that a caller sets in block beforehand,
// such as initial; the common fields are filled in here. Lists, radio buttons and combos get their
// items through caption.
int MakePart(KOMSG message, int box, long id, const char* caption, Place place, KO_PBOX_PARTS_BLOCK block = {}) {
  block.box = box;
  block.part = static_cast<std::int32_t>(id);
  block.caption = caption;
  block.x = place.x;
  block.y = place.y;
  block.width = place.width;
  block.height = place.height;
  return SendToBox(message, block);
}

// ---- working parts ----

int ReadValue(KOMSG message, int box, int id, std::int32_t* value) {
  // The field set stays 0, which marks a read. SendToBox is no use here: it takes the block by
  // value, so the value read would end up in its own copy. The check for box 0 is repeated for
  // that reason.
  KO_PBOX_PARTS_BLOCK block{.box = box, .part = id};
  const int answer = box == 0 ? 0 : Send(message, 0, &block);
  // A failed read leaves the caller's value as it was, so a default put there beforehand survives.
  if (answer != 0) *value = block.value;
  return answer;
}

// Uses the same messages as ReadValue; set tells the two directions apart.
int WriteValue(KOMSG message, int box, int id, std::int32_t value) {
  return SendToBox(message, {.box = box, .part = id, .set = 1, .value = value});
}

std::int32_t Id(long number) { return static_cast<std::int32_t>(number); }

}  // namespace

int Kolib_SetCmdPanelType(int type) { return panelType = type; }
int Qb_Kolib_GetCmdPanelType() { return panelType; }

int Kolib_PnlSetPaperSelect() {
  constexpr int kToolPanel = 1;
  constexpr int kShowSheet = 3518;
  const auto panel = Send<platform::WindowId>(KOMSG_GET_PANEL_WND, kToolPanel);
  if (panel == 0) return 0;
  // Posted and not sent, so the answer 1 means that the panel was found, not that the command has
  // run.
  platform::Post(panel, {WM_COMMAND, kShowSheet});
  return 1;
}

// Gives the number of the box, which the other calls need; 0 means that none was made.
int KoMAKE_PBOX(const char* title) { return Send(KOMSG_MAKE_PBOX, 0, title); }
// Unlike the places of parts, the size does not go through PixelsOf: it is passed on as given.
int KoINIT_PBOX(int box, int width, int height) {
  return SendToBox(KOMSG_INIT_PBOX, {.box = box, .width = width, .height = height});
}
int KoDEL_PBOX(int box) { return box == 0 ? 0 : Send(KOMSG_DEL_PBOX, 0, box); }

int KoMK_PBOX_PBTN(int box, int id, const char* caption, int x, int y, int w, int h) {
  return MakePart(KOMSG_MK_PBOX_PBTN, box, id, caption, PixelsOf(x, y, w, h));
}
int KoMK_PBOX_CBTN(int box, int id, const char* caption, int x, int y, int w, int h, int state) {
  return MakePart(KOMSG_MK_PBOX_CBTN, box, id, caption, PixelsOf(x, y, w, h), {.initial = state});
}
int KoMK_PBOX_RBTN(int box, int id, const char* items, int x, int y, int w, int h, int value) {
  return MakePart(KOMSG_MK_PBOX_RBTN, box, id, items, PixelsOf(x, y, w, h), {.initial = value});
}
int KoMK_PBOX_LIST(int box, int id, const char* items, int x, int y, int w, int h, int selection) {
  return KoMK_PBOX_LIST2(box, id, items, x, y, w, h, selection, 0);
}
int KoMK_PBOX_LIST2(int box, int id, const char* items, int x, int y, int w, int h, int selection, int second) {
  return MakePart(KOMSG_MK_PBOX_LIST, box, id, items, PixelsOf(x, y, w, h), {.initial = selection, .extra = second});
}
int KoMK_PBOX_EDIT(int box, int id, const char* text, int x, int y, int w, int h) {
  return MakePart(KOMSG_MK_PBOX_EDIT, box, id, text, PixelsOf(x, y, w, h));
}
int KoMK_PBOX_TEXT(int box, int id, const char* caption, int x, int y, int w, int h) {
  return MakePart(KOMSG_MK_PBOX_TEXT, box, id, caption, PixelsOf(x, y, w, h));
}
// The items go in the caption field, so the text needs a field of its own.
int KoMK_PBOX_COMBO(int box, int id, const char* items, const char* text, int x, int y, int w, int h) {
  return MakePart(KOMSG_MK_PBOX_COMBO, box, id, items, PixelsOf(x, y, w, h), {.comboText = text});
}

// The block carries no size for the text, so the caller must give a buffer that holds whatever the
// part contains.
int KoGET_PBOX_EDIT(int box, int id, char* text) {
  return SendToBox(KOMSG_GET_PBOX_EDIT, {.box = box, .part = id, .output = text});
}
int KoSET_PBOX_EDIT(int box, int id, const char* text) {
  return SendToBox(KOMSG_SET_PBOX_EDIT, {.box = box, .part = id, .set = 1, .text = text});
}
int KoGET_PBOX_COMBO(int box, int id, char* text) {
  return SendToBox(KOMSG_GET_PBOX_COMBO, {.box = box, .part = id, .output = text});
}
int KoSET_PBOX_COMBO(int box, int id, const char* text) {
  return SendToBox(KOMSG_SET_PBOX_COMBO, {.box = box, .part = id, .set = 1, .text = text});
}

int KoGET_PBOX_CBOX(int box, int id, std::int32_t* state) { return ReadValue(KOMSG_PBOX_CBOX, box, id, state); }
// The value is read through the pointer before the box is checked, so the pointer must be valid
// even for box 0; KoSET_PBOX_LIST does the same.
int KoSET_PBOX_CBOX(int box, int id, const std::int32_t* state) { return WriteValue(KOMSG_PBOX_CBOX, box, id, *state); }
int KoGET_PBOX_RBTN(int box, int id, std::int32_t* value) { return ReadValue(KOMSG_PBOX_RBTN, box, id, value); }
int KoSET_PBOX_RBTN(int box, int id, int value) { return WriteValue(KOMSG_PBOX_RBTN, box, id, value); }
int KoGET_PBOX_LIST(int box, int id, std::int32_t* value) { return ReadValue(KOMSG_PBOX_LIST, box, id, value); }
int KoSET_PBOX_LIST(int box, int id, const std::int32_t* value) { return WriteValue(KOMSG_PBOX_LIST, box, id, *value); }

// One message serves both ways: set 1 switches the part on, 0 off.
int KoON_PBOX_PARTS(int box, int id) { return SendToBox(KOMSG_PBOX_PARTS_ENABLE, {.box = box, .part = id, .set = 1}); }
int KoOFF_PBOX_PARTS(int box, int id) { return SendToBox(KOMSG_PBOX_PARTS_ENABLE, {.box = box, .part = id, .set = 0}); }
int KoPBOX_COL(int box, int id, int textColour, int backColour) {
  return SendToBox(KOMSG_PBOX_COL, {.box = box, .part = id, .textColour = textColour, .backColour = backColour});
}
int KoSETFOCUS(int box, int id) { return SendToBox(KOMSG_PBOX_SETFOCUS, {.box = box, .part = id}); }
int KoSET_KEY(int box, int id, const char* key) {
  return SendToBox(KOMSG_PBOX_SET_KEY, {.box = box, .part = id, .set = 1, .text = key});
}
int KoSET_KEY2(int box, int id, const char* key) { return KoSET_KEY(box, id, key); }
int KoSET_NUMDLG(int box, int id, const char* title, int mode) {
  return SendToBox(KOMSG_SET_NUMDLG, {.box = box, .part = id, .set = 1, .text = title, .mode = mode});
}

// ---- the class ----

NxApi_AppPanel::~NxApi_AppPanel() { DeletePBOX(); }

// Without the setting the answer is 1, and text that does not begin with a number gives 0. The
// type is only returned: it takes effect once the caller passes it to Kolib_SetCmdPanelType.
int NxApi_AppPanel::GetAppPanelType() {
  char type[256];
  cadapi_GetPrivateProfileString("SYSTEM", "Menu/AppPanelType", "1", type, sizeof type,
                                 "%SYSTEM_MEMORY%ConfigData.xml");
  return std::atoi(type);
}

// The new number replaces an earlier one without deleting that box, so call DeletePBOX before
// making another. On failure box_ becomes 0 and the calls for parts do nothing.
long NxApi_AppPanel::CreatePBOX(const char* title) { return box_ = KoMAKE_PBOX(title); }
int NxApi_AppPanel::InitPBOX(double width, double height) {
  return KoINIT_PBOX(box_, static_cast<int>(width), static_cast<int>(height));
}
// The member is set to -1 before the box is deleted, so a second call, such as the one from the
// destructor, finds nothing to delete and gives 0. Make no call for a part before the next
// CreatePBOX, since SendToBox holds back box 0 only.
int NxApi_AppPanel::DeletePBOX() {
  const int box = std::exchange(box_, -1);
  return box > 0 ? KoDEL_PBOX(box) : 0;
}

// The class calls PixelsOfGrid directly, so its numbers are grid units in any panel mode and may
// have fractions: y 1.5 with rows of 26 gives 39 + 20 = 59.
int NxApi_AppPanel::CreatePBTN(long id, const char* caption, double x, double y, double w, double h) {
  return MakePart(KOMSG_MK_PBOX_PBTN, box_, id, caption, PixelsOfGrid(x, y, w, h));
}
int NxApi_AppPanel::CreateCBTN(long id, const char* caption, double x, double y, double w, double h,
                               std::int16_t state) {
  return MakePart(KOMSG_MK_PBOX_CBTN, box_, id, caption, PixelsOfGrid(x, y, w, h), {.initial = state});
}
int NxApi_AppPanel::CreateRBTN(long id, const char* items, double x, double y, double w, double h, std::int16_t value) {
  return MakePart(KOMSG_MK_PBOX_RBTN, box_, id, items, PixelsOfGrid(x, y, w, h), {.initial = value});
}
int NxApi_AppPanel::CreateLIST(long id, const char* items, double x, double y, double w, double h,
                               std::int16_t selection) {
  return CreateLIST2(id, items, x, y, w, h, selection, 0);
}
int NxApi_AppPanel::CreateLIST2(long id, const char* items, double x, double y, double w, double h,
                                std::int16_t selection, std::int16_t second) {
  return MakePart(KOMSG_MK_PBOX_LIST, box_, id, items, PixelsOfGrid(x, y, w, h),
                  {.initial = selection, .extra = second});
}
int NxApi_AppPanel::CreateEDIT(long id, const char* text, double x, double y, double w, double h) {
  return MakePart(KOMSG_MK_PBOX_EDIT, box_, id, text, PixelsOfGrid(x, y, w, h));
}
int NxApi_AppPanel::CreateTEXT(long id, const char* caption, double x, double y, double w, double h) {
  return MakePart(KOMSG_MK_PBOX_TEXT, box_, id, caption, PixelsOfGrid(x, y, w, h));
}
int NxApi_AppPanel::CreateCOMBO(long id, const char* items, const char* text, double x, double y, double w, double h) {
  return MakePart(KOMSG_MK_PBOX_COMBO, box_, id, items, PixelsOfGrid(x, y, w, h), {.comboText = text});
}

int NxApi_AppPanel::GetEDIT(long id, char* text) { return KoGET_PBOX_EDIT(box_, Id(id), text); }
int NxApi_AppPanel::SetEDIT(long id, const char* text) { return KoSET_PBOX_EDIT(box_, Id(id), text); }
int NxApi_AppPanel::SetEDIT(long id, double value) {
  char text[1024];
  KoMakeStrByDouble(text, value);
  return SetEDIT(id, text);
}
// The temporary string lives until the call has returned, so the pointer stays valid while SetEDIT
// runs.
int NxApi_AppPanel::SetEDIT(long id, int value) { return SetEDIT(id, std::to_string(value).c_str()); }
int NxApi_AppPanel::GetCOMBO(long id, char* text) { return KoGET_PBOX_COMBO(box_, Id(id), text); }
int NxApi_AppPanel::SetCOMBO(long id, const char* text) { return KoSET_PBOX_COMBO(box_, Id(id), text); }
int NxApi_AppPanel::GetCBOX(long id, int* state) { return KoGET_PBOX_CBOX(box_, Id(id), state); }
int NxApi_AppPanel::SetCBOX(long id, const int* state) { return KoSET_PBOX_CBOX(box_, Id(id), state); }
int NxApi_AppPanel::GetRBTN(long id, int* value) { return KoGET_PBOX_RBTN(box_, Id(id), value); }
int NxApi_AppPanel::SetRBTN(long id, int value) { return KoSET_PBOX_RBTN(box_, Id(id), value); }
int NxApi_AppPanel::GetLIST(long id, int* value) { return KoGET_PBOX_LIST(box_, Id(id), value); }
int NxApi_AppPanel::SetLIST(long id, const int* value) { return KoSET_PBOX_LIST(box_, Id(id), value); }
int NxApi_AppPanel::OnPARTS(long id) { return KoON_PBOX_PARTS(box_, Id(id)); }
int NxApi_AppPanel::OffPARTS(long id) { return KoOFF_PBOX_PARTS(box_, Id(id)); }
int NxApi_AppPanel::SetColor(long id, long textColour, long backColour) {
  return KoPBOX_COL(box_, Id(id), Id(textColour), Id(backColour));
}
int NxApi_AppPanel::SetFocus(long id) { return KoSETFOCUS(box_, Id(id)); }
int NxApi_AppPanel::SetKey(long id, const char* key) { return KoSET_KEY(box_, Id(id), key); }
int NxApi_AppPanel::SetKey2(long id, const char* key) { return KoSET_KEY(box_, Id(id), key); }
int NxApi_AppPanel::SetNumDlg(long id, const char* title, int mode) { return KoSET_NUMDLG(box_, Id(id), title, mode); }
