// The command API: how plug-ins talk to the main program. A call fills a block and sends one numbered message to the
// main window; the answer is the call's result. Coordinates are input units here and database units in the blocks.
//
// Every function is exported under its own name and under the same name behind "Qb_"; the build makes the second from
// this list. Texts are code page 932. Unless said otherwise a result of 0 is failure.
#pragma once

#include <cstdarg>
#include <cstdint>

#include "lib/cadapi/protocol.h"
#include "platform/export.h"

struct ConfigData;

// The plug-in that calls. Its module is kept for the resource calls.
struct KO_SYSPARA_TABLE {
  void* module;
};

extern "C" {

// ---- the library and the main program ----

EXPORTED int KoSetPara2(platform::WindowId mainWindow, const KO_SYSPARA_TABLE* table);
EXPORTED int Kolib_InitCadApi(platform::WindowId mainWindow);
EXPORTED const ConfigData* Kolib_SetTheConfigDataPtr(const ConfigData* config);
EXPORTED platform::WindowId KoGetActiveCadWnd();
EXPORTED platform::WindowId KoSetActiveCadWnd(platform::WindowId view);
EXPORTED int KoExitCmd();
EXPORTED int KoCmdChange(int permission);
EXPORTED int KoUSE3D(int on);
EXPORTED int KoGetCadTitle(int ignored, char* title);
EXPORTED int KoOpenFile(const char* path);
EXPORTED int KoCloseFile(const char* path);
EXPORTED int KoCompulsionSave(const char* path);  // null: under its own name
EXPORTED int KoSetActiveFileName(const char* name);
EXPORTED int KoGetActiveFileName(char* name);
EXPORTED double KoGetCursorArea();  // the pick aperture of 8 pixels, in input units

// ---- texts and numbers ----

EXPORTED int Koprintf(char* output, const char* format, ...);
EXPORTED int Qb_CNVFMT(std::va_list arguments, char* output);
EXPORTED double KoMakeStrByDouble(char* output, double value);  // the value as it is displayed
EXPORTED int KoLog(int level, const char* format, ...);
EXPORTED int KoLogBox(int level, const char* format, ...);

// ---- waiting for the user, and the rubber band ----

EXPORTED int KoGET_EVENT(KO_EVENT_BLOCK* event);  // returns a PEV code, 0 to end the command
EXPORTED std::intptr_t KoRUB_LINE(DPOINT start, DPOINT end);
EXPORTED std::intptr_t KoRUB_INFLINE(DPOINT start, DPOINT end, int colour);  // through both points, without end
EXPORTED std::intptr_t KoRUB_LINEATTR(DPOINT start, DPOINT end, std::uint32_t attributes);
EXPORTED std::intptr_t KoRUB_LINEADD(int word, DPOINT start, DPOINT end);
EXPORTED std::intptr_t KoRUB_CIRC(DPOINT centre, double radius);
EXPORTED std::intptr_t KoRUB_ARC(DPOINT centre, double radius, double startAngle, double endAngle);
EXPORTED std::intptr_t KoRUB_CHAR(DPOINT position, const char* text, int word, double angle, double pitch,
                                  double height, double widthRatio, int flags, int alignment);
EXPORTED std::intptr_t KoRUB_ELEM(const PX_ELEMENT* element);
EXPORTED std::intptr_t KoRUB_ADDELEM(int word, const PX_ELEMENT* element);
EXPORTED int KoRUB_DSPALL(int word);

// ---- elements ----

EXPORTED PX_NODE* KoAPD_POINT(DPOINT position);
EXPORTED PX_NODE* KoAPD_LINE(DPOINT start, DPOINT end);
EXPORTED PX_NODE* KoAPD_CIRC(DPOINT centre, double radius);
EXPORTED PX_NODE* KoAPD_ARC(DPOINT centre, double startAngle, double endAngle, double radius);
EXPORTED PX_NODE* KoAPD_CHAR(DPOINT position, const char* text, int word, double angle, double pitch, double height,
                             double widthRatio, int flags, int alignment);
EXPORTED PX_NODE* KoAPD_ELEMENT(const PX_ELEMENT* element);
EXPORTED PX_NODE* KoGET_ELEMENT(PX_NODE* element, int mode, PX_ELEMENT* record);  // mode 1: the one after
EXPORTED PX_NODE* KoGET_ELEMENTEXT(platform::WindowId view, PX_NODE* element, int mode, PX_ELEMENT* record);
EXPORTED int KoCHG_ELEMENT(PX_NODE* element, int word, const PX_ELEMENT* record);
EXPORTED int KoCHG_GCHKOFF();
EXPORTED int KoDEL_ELEMENT(PX_NODE* element, int word);
EXPORTED int KoDEL_ALL();
EXPORTED int KoTermSclFg(int on);
EXPORTED int KoCalcElemRect(DRECT* rectangle, const PX_ELEMENT* element);

// ---- the drawing: attributes, layers, tolerances, undo, lock ----

EXPORTED int KoGET_SYS_ATR(KO_SYS_ATR* attributes);
EXPORTED int KoSET_SYS_ATR(const KO_SYS_ATR* attributes);
EXPORTED int KoGET_DB_HEAD(PX_DBHEAD* head);
EXPORTED int KoSET_DB_HEAD(const PX_DBHEAD* head);
EXPORTED int KoGET_DB_LAY(PX_LAYERINFO* layers);
EXPORTED int KoSET_DB_LAY(const PX_LAYERINFO* layers);
EXPORTED int KoGetLayName(int layer, char* name, char* shortText);
EXPORTED int KoSetLayName(int layer, const char* name, const char* shortText);
EXPORTED int KoGetEPS(double* value);
EXPORTED int KoGetEPSANGLE(double* value);
EXPORTED int KoGetMaxVal(double* value);
EXPORTED int KoSetEPS(double value);
EXPORTED int KoSetEPSANGLE(double value);
EXPORTED int KoSetMaxVal(double value);
EXPORTED int KoGetDigit(std::int32_t* digits);
EXPORTED int KoSetDigit(int digits);
EXPORTED int KoGetZero();
EXPORTED int KoSetZero(int suppress);
EXPORTED int KoSET_SERCHMASK(const PX_SEARCH* mask);
EXPORTED int KoGET_SERCHMASK(PX_SEARCH* mask);
EXPORTED int KoBREAK_UNDO();
EXPORTED int KoSTART_UNDO();
EXPORTED int KoSTOP_UNDO();
EXPORTED int KoSLEEP_UNDO();
EXPORTED int KoWAKEUP_UNDO();
EXPORTED int KoUNDOKEY(int on);
EXPORTED int KoCLEAR_UNDO(PX_DB* db);
EXPORTED int KoLOCK_DB();
EXPORTED int KoUNLOCK_DB();
EXPORTED PX_DB* KoGET_NOWDB();
EXPORTED int KoGET_NUM();

// ---- pages and input scale ----

EXPORTED int KoGetCurrentPage();
EXPORTED int KoGetSpace();
EXPORTED int KoPageAuto();
EXPORTED int KoPageManual();
EXPORTED int KoSpaceAuto();
EXPORTED int KoSpaceManual();
EXPORTED int KoInputScaleModeOn();
EXPORTED int KoInputScaleModeOff();
EXPORTED int KoInputScaleModeChk();
EXPORTED int KoInputScaleModeSleep();
EXPORTED int KoInputScaleModeWakeup();
EXPORTED double KoGetInputScaleInp2Db();
EXPORTED double KoGetInputScaleDb2Inp();
EXPORTED int KoCalcPosInputScaleInp2Db(DPOINT* point);
EXPORTED int KoCalcPosInputScaleDb2Inp(DPOINT* point);
EXPORTED int KoCalcElmInputScaleInp2Db(PX_ELEMENT* element);
EXPORTED int KoCalcElmInputScaleDb2Inp(PX_ELEMENT* element);

// ---- showing and asking ----

EXPORTED int KoDSP_MSG(const char* text);  // the prompt
EXPORTED int KoDSP_ONE(PX_NODE* element, int word);
EXPORTED int KoDSP_ONECOL(PX_NODE* element, int colour);
EXPORTED int KoDSP_ALL();
EXPORTED int KoDSP_HILIGHT_ON(PX_NODE* element);
EXPORTED int KoDSP_HILIGHT_OFF(PX_NODE* element);
EXPORTED int KoDSP_HILIGHT_CLEAR();
EXPORTED int KoYN(const char* text, int ignored, int word);
EXPORTED int KoYNC(const char* text, int ignored, int word);

// ---- the panel of the command; positions in grid units ----

EXPORTED int KoMAKE_PBOX(const char* title);               // the box, 1 to 4
EXPORTED int KoINIT_PBOX(int box, int width, int height);  // shows it; pixels
EXPORTED int KoDEL_PBOX(int box);
EXPORTED int KoMK_PBOX_PBTN(int box, int id, const char* caption, int x, int y, int w, int h);
EXPORTED int KoMK_PBOX_CBTN(int box, int id, const char* caption, int x, int y, int w, int h, int state);
EXPORTED int KoMK_PBOX_RBTN(int box, int id, const char* items, int x, int y, int w, int h, int value);
EXPORTED int KoMK_PBOX_LIST(int box, int id, const char* items, int x, int y, int w, int h, int selection);
EXPORTED int KoMK_PBOX_LIST2(int box, int id, const char* items, int x, int y, int w, int h, int selection, int second);
EXPORTED int KoMK_PBOX_EDIT(int box, int id, const char* text, int x, int y, int w, int h);
EXPORTED int KoMK_PBOX_TEXT(int box, int id, const char* caption, int x, int y, int w, int h);
EXPORTED int KoMK_PBOX_COMBO(int box, int id, const char* items, const char* text, int x, int y, int w, int h);
EXPORTED int KoGET_PBOX_EDIT(int box, int id, char* text);
EXPORTED int KoSET_PBOX_EDIT(int box, int id, const char* text);
EXPORTED int KoGET_PBOX_COMBO(int box, int id, char* text);
EXPORTED int KoSET_PBOX_COMBO(int box, int id, const char* text);
EXPORTED int KoGET_PBOX_CBOX(int box, int id, std::int32_t* state);
EXPORTED int KoSET_PBOX_CBOX(int box, int id, const std::int32_t* state);
EXPORTED int KoGET_PBOX_RBTN(int box, int id, std::int32_t* value);
EXPORTED int KoSET_PBOX_RBTN(int box, int id, int value);
EXPORTED int KoGET_PBOX_LIST(int box, int id, std::int32_t* value);
EXPORTED int KoSET_PBOX_LIST(int box, int id, const std::int32_t* value);
EXPORTED int KoON_PBOX_PARTS(int box, int id);
EXPORTED int KoOFF_PBOX_PARTS(int box, int id);
EXPORTED int KoPBOX_COL(int box, int id, int textColour, int backColour);
EXPORTED int KoSETFOCUS(int box, int id);
EXPORTED int KoSET_KEY(int box, int id, const char* key);
EXPORTED int KoSET_KEY2(int box, int id, const char* key);
EXPORTED int KoSET_NUMDLG(int box, int id, const char* title, int mode);

// ---- the menu of the right mouse button ----

EXPORTED int KoRMENU_INIT();
EXPORTED int KoRMENU_ADDSTRING(int id, const char* text);
EXPORTED int KoRMENU_SEPARATOR();
EXPORTED int KoRMENU_BREAK();
EXPORTED int KoRMENU_MODE_ON();
EXPORTED int KoRMENU_MODE_OFF();  // the same as ON
EXPORTED int KoRMENU_SETMSK(int mask);
EXPORTED int KoRMENU_RET(int on);

// ---- settings and stored command parameters ----

EXPORTED int KoGetSysIni(const char* section, const char* key, char* output);
EXPORTED int KoSetSysIni(const char* section, const char* key, const char* value);
EXPORTED int KoGetSysIniKey(const char* section, char* output);
EXPORTED int KoGetConfigPath(const char* name, char* output);
EXPORTED int KoCmdParaGet(const char* section, const char* key, const char* defaultText, char* output);  // 257 bytes
EXPORTED int KoCmdParaSet(const char* section, const char* key, const char* value);
EXPORTED int KoCmdParaSave();  // 1 when the running command is to keep its parameters
EXPORTED int cadapi_GetPrivateProfileString(const char* section, const char* key, const char* defaultText, char* output,
                                            int size, const char* file);
EXPORTED int cadapi_WritePrivateProfileString(const char* section, const char* key, const char* value,
                                              const char* file);
EXPORTED const char* cadapi_SetAppProductName(const char* name);
EXPORTED int Kolib_GetDataPath(int kind, char* output, const char* file, int withBase);  // 0, or -1
EXPORTED int Kolib_GetDataPathStrcat(int kind, char* path, const char* file);
EXPORTED int Kolib_SetCmdPanelType(int type);

}  // extern "C"

// The panel of a command by real grid positions. It deletes its box when it goes.
class EXPORTED NxApi_AppPanel {
 public:
  NxApi_AppPanel() = default;
  explicit NxApi_AppPanel(long box) : box_(static_cast<std::int32_t>(box)) {}
  ~NxApi_AppPanel();
  NxApi_AppPanel(const NxApi_AppPanel&) = default;
  NxApi_AppPanel& operator=(const NxApi_AppPanel&) = default;

  static int GetAppPanelType();  // 1: commands use the flat calls, others: this class

  long GetHPBOX() const { return box_; }
  void SetHPBOX(long box) { box_ = static_cast<std::int32_t>(box); }
  long CreatePBOX(const char* title);
  int InitPBOX(double width, double height);  // pixels
  int DeletePBOX();

  int CreatePBTN(long id, const char* caption, double x, double y, double w, double h);
  int CreateCBTN(long id, const char* caption, double x, double y, double w, double h, std::int16_t state);
  int CreateRBTN(long id, const char* items, double x, double y, double w, double h, std::int16_t value);
  int CreateLIST(long id, const char* items, double x, double y, double w, double h, std::int16_t selection);
  int CreateLIST2(long id, const char* items, double x, double y, double w, double h, std::int16_t selection,
                  std::int16_t second);
  int CreateEDIT(long id, const char* text, double x, double y, double w, double h);
  int CreateTEXT(long id, const char* caption, double x, double y, double w, double h);
  int CreateCOMBO(long id, const char* items, const char* text, double x, double y, double w, double h);

  int GetEDIT(long id, char* text);
  int SetEDIT(long id, const char* text);
  int SetEDIT(long id, double value);
  int SetEDIT(long id, int value);
  int GetCOMBO(long id, char* text);
  int SetCOMBO(long id, const char* text);
  int GetCBOX(long id, int* state);
  int SetCBOX(long id, const int* state);
  int GetRBTN(long id, int* value);
  int SetRBTN(long id, int value);
  int GetLIST(long id, int* value);
  int SetLIST(long id, const int* value);
  int OnPARTS(long id);
  int OffPARTS(long id);
  int SetColor(long id, long textColour, long backColour);
  int SetFocus(long id);
  int SetKey(long id, const char* key);
  int SetKey2(long id, const char* key);
  int SetNumDlg(long id, const char* title, int mode);

 private:
  std::int32_t box_ = -1;  // -1: none
};
