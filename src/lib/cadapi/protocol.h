// What the command API and the main window say to each other: numbered messages, each with at most one block that the
// handler reads and writes in place while the message is delivered. Positions and element records in blocks are in
// database units. Both sides include this header.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

#include "lib/records/drawing_info.h"
#include "lib/records/element.h"
#include "lib/records/font_query.h"
#include "lib/records/search.h"
#include "platform/messages.h"

struct PX_DB;
struct PX_MARK;  // a selection set

namespace platform {
class Canvas;
}

enum KOMSG : std::uint32_t {
  WM_COMMAND = 273,  // posted: wParam is a command id, lParam its text or 0
  KOMSG_FRAME_STARTUP = 1026,
  KOMSG_EXIT_CMD = 2044,
  KOMSG_EVENT_CLEAR = 2046,
  KOMSG_EVENT_ADDMASK = 2047,
  KOMSG_GET_SYS_ATR = 2049,
  KOMSG_SET_SYS_ATR = 2050,
  KOMSG_WAIT_EVENT = 2051,
  KOMSG_DSP_MSG = 2054,
  KOMSG_SERCH_TAGELM = 2224,
  KOMSG_SET_TAGSERCH_NEXT = 2225,
  KOMSG_SERCH_WAKU = 2226,
  KOMSG_SET_SERCHMASK = 2227,
  KOMSG_GET_SERCHMASK = 2228,
  KOMSG_SERCH_TAGSTR = 2229,
  KOMSG_APD_ELEMENT_REC = 2324,
  KOMSG_DEL_ELEMENT = 2325,
  KOMSG_DSP_ONE = 2326,
  KOMSG_DEL_ALL = 2327,
  KOMSG_GET_TAGVALUE = 2329,
  KOMSG_SET_TAGVALUE = 2330,
  KOMSG_GET_ELEMENT = 2331,
  KOMSG_APD_ELEMENT = 2332,
  KOMSG_CHG_ELEMENT = 2334,
  KOMSG_MAKE_FGRP = 2335,
  KOMSG_APD_FGRPMEMBER = 2336,
  KOMSG_RESV_FGRP = 2339,
  KOMSG_GET_FGRPHEADER = 2340,
  KOMSG_DSP_ONECOL = 2341,
  KOMSG_PUT_FGRP = 2342,
  KOMSG_GET_FGRPMEMBER = 2343,
  KOMSG_DSP_ALL = 2374,
  KOMSG_DSP_HILIGHT_ON = 2375,
  KOMSG_DSP_HILIGHT_OFF = 2376,
  KOMSG_DSP_HILIGHT_CLEAR = 2377,
  KOMSG_DSP_REFRESH_VIEW = 2378,
  KOMSG_DSP_HILIGHT_MON = 2379,
  KOMSG_DSP_HILIGHT_MOFF = 2380,
  KOMSG_DSP_ELMNUM = 2381,
  KOMSG_DSP_RECT = 2382,
  KOMSG_RUB_APPEND = 2383,
  KOMSG_RUB_DSPALL = 2384,
  KOMSG_MOVE_WAKU_RUB = 2385,
  KOMSG_NEW_DRAWING = 2424,
  KOMSG_OPEN_DRAWING = 2425,
  KOMSG_SHOW_MAXIMIZED = 2426,
  KOMSG_SHOW_MINIMIZED = 2427,
  KOMSG_GET_ACTIVE_DB = 2428,
  KOMSG_GET_ACTIVE_VIEW = 2429,
  KOMSG_DDE_COMMAND = 2474,
  KOMSG_RUN_SYSCMD = 2475,
  KOMSG_DDE_CONNECT = 2476,
  KOMSG_DDE_DISCONNECT = 2477,
  KOMSG_DDE_EXECUTE = 2478,
  KOMSG_DDE_CINIT = 2479,
  KOMSG_DDE_CEXIT = 2480,
  KOMSG_MARK_CHECK = 2492,
  KOMSG_MARK_GETNUM = 2493,
  KOMSG_MARK_MAKE = 2494,
  KOMSG_MARK_FREE = 2495,
  KOMSG_MARK_SET = 2496,
  KOMSG_MARK_DEL = 2497,
  KOMSG_MARK_GETNEXT = 2498,
  KOMSG_SET_COPYPARA = 2499,
  KOMSG_COPY_ELMS = 2500,
  KOMSG_MOVE_ELMS = 2501,
  KOMSG_DEL_ELMS = 2502,
  KOMSG_HILIGHT_MARKFLAG = 2503,
  KOMSG_MAKE_PBOX = 2504,
  KOMSG_DEL_PBOX = 2505,
  KOMSG_SHOW_PBOX = 2506,
  KOMSG_HIDE_PBOX = 2507,
  KOMSG_INIT_PBOX = 2508,
  KOMSG_MK_PBOX_PBTN = 2509,
  KOMSG_MK_PBOX_RBTN = 2510,
  KOMSG_MK_PBOX_CBTN = 2511,
  KOMSG_MK_PBOX_LIST = 2512,
  KOMSG_MK_PBOX_EDIT = 2513,
  KOMSG_BREAK_UNDO = 2514,
  KOMSG_UNDO = 2515,
  KOMSG_REDO = 2516,
  KOMSG_HILIGHT_COL = 2519,
  KOMSG_LAYPAGE_COPY_ELMS = 2520,
  KOMSG_LAYPAGE_MOVE_ELMS = 2521,
  KOMSG_UNDOKEY = 2522,
  KOMSG_GET_CUR_ATR = 2524,
  KOMSG_SET_VIEW_FOCUS = 2525,
  KOMSG_LOCK_DB = 2526,
  KOMSG_UNLOCK_DB = 2527,
  KOMSG_SET_DB_HEAD = 2534,
  KOMSG_GET_DB_HEAD = 2535,
  KOMSG_SET_DB_LAY = 2536,
  KOMSG_GET_DB_LAY = 2537,
  KOMSG_GET_NOWDB = 2538,
  KOMSG_MAKE_DB = 2539,
  KOMSG_INIT_DB = 2540,
  KOMSG_DEL_DB = 2541,
  KOMSG_GET_NUM = 2542,
  KOMSG_YN = 2544,
  KOMSG_YNC = 2545,
  KOMSG_GET_AT_SYSCOLOR = 2546,
  KOMSG_GET_MSG = 2547,
  KOMSG_GET_PBOX_EDIT = 2554,
  KOMSG_PBOX_NOP1 = 2555,
  KOMSG_PBOX_RBTN = 2556,
  KOMSG_PBOX_CBOX = 2557,
  KOMSG_PBOX_LIST = 2558,
  KOMSG_PBOX_NOP2 = 2559,
  KOMSG_MK_PBOX_TEXT = 2560,
  KOMSG_SET_PBOX_EDIT = 2561,
  KOMSG_PBOX_PARTS_ENABLE = 2562,
  KOMSG_PBOX_COL = 2563,
  KOMSG_DDE_NEWADD = 2564,
  KOMSG_DDE_READDATA = 2565,
  KOMSG_DDE_GETNUM = 2566,
  KOMSG_DDE_UPDATEDATA = 2567,
  KOMSG_DDE_DELDATA = 2568,
  KOMSG_GET_SYS_INI = 2569,
  KOMSG_GET_CONFIG_PATH = 2570,
  KOMSG_OPEN_FILE = 2571,
  KOMSG_GET_SYS_INI_KEY = 2572,
  KOMSG_REQUEST_EVENT = 2573,
  KOMSG_CLEAR_UNDO = 2574,
  KOMSG_LAYOUT_TOGGLE = 2584,
  KOMSG_GET_FTAGSTR = 2585,
  KOMSG_SET_FTAGSTR = 2586,
  KOMSG_LAYOUT_ON = 2588,
  KOMSG_LAYOUT_OFF = 2589,
  KOMSG_FRAME_TO_TOP = 2590,
  KOMSG_PBOX_SETFOCUS = 2591,
  KOMSG_LOG = 2592,
  KOMSG_DDE_T_CONNECT = 2593,
  KOMSG_DDE_T_DISCONNECT = 2594,
  KOMSG_DDE_T_EXEC = 2595,
  KOMSG_CLOSE_FILE = 2597,
  KOMSG_SET_SYS_INI = 2598,
  KOMSG_RMENU_INIT = 2599,
  KOMSG_RMENU_MODE = 2600,
  KOMSG_RMENU_ADD = 2601,
  KOMSG_INPUT_WND_TOGGLE = 2602,
  KOMSG_INPUT_WND_TOGGLE2 = 2603,
  KOMSG_INPUT_WND_TOGGLE3 = 2604,
  KOMSG_GET_SYSTEMMARK = 2605,
  KOMSG_MAKE_GRP_EXT = 2606,
  KOMSG_RESV_GGRP = 2608,
  KOMSG_CALC_ELEMRECT = 2609,
  KOMSG_RSTR = 2610,
  KOMSG_STOP_UNDO = 2611,
  KOMSG_START_UNDO = 2612,
  KOMSG_RMENU_RET = 2613,
  KOMSG_QUERY_PANEL_MODE = 2614,
  KOMSG_GET_CLIP_RECT = 2615,
  KOMSG_GET_EXBUF = 2616,
  KOMSG_SET_EXBUF = 2617,
  KOMSG_PBOX_SET_KEY = 2618,
  KOMSG_CALC_PARAM = 2619,
  KOMSG_TEMP_DB = 2620,
  KOMSG_GET_NEXTMEMBER = 2621,
  KOMSG_LAYER_CHK = 2622,
  KOMSG_RMENU_SETMSK = 2623,
  KOMSG_LAYER_SPLIT = 2624,
  KOMSG_GET_SYSCOLOR = 2625,
  KOMSG_GET_PBOX_COMBO = 2626,
  KOMSG_SET_PBOX_COMBO = 2627,
  KOMSG_MK_PBOX_COMBO = 2628,
  KOMSG_SET_ZUMEN_FG = 2629,
  KOMSG_GET_TEMP_MARK = 2630,
  KOMSG_CMDPARA_SET = 2631,
  KOMSG_CMDPARA_GET = 2632,
  KOMSG_CMDPARA_SAVE = 2633,
  KOMSG_GET_SYSTEM_OBJ = 2634,
  KOMSG_SET_SELPBOX_MODE = 2635,
  KOMSG_GET_LAYNAME = 2636,
  KOMSG_SET_LAYNAME = 2637,
  KOMSG_DSP_MARKCOL = 2638,
  KOMSG_LAYER_MOVE_FG = 2639,
  KOMSG_EXTRDSP_HDC = 2640,
  KOMSG_EXTRDSPONE_HDC = 2641,
  KOMSG_TRANS_RECT = 2642,
  KOMSG_SLEEP_UNDO = 2645,
  KOMSG_SET_NUMDLG = 2646,
  KOMSG_CMD_CHANGE = 2647,
  KOMSG_MARK_GETEXTNEXT = 2648,
  KOMSG_LANGUAGE = 2649,
  KOMSG_COMPULSION_SAVE = 2650,
  KOMSG_ACTIVE_FILENAME = 2651,
  KOMSG_LOGBOX_CLOSE = 2652,
  KOMSG_GET_MEMOELEMENT = 2654,
  KOMSG_GET_DB_VERSION = 2655,
  KOMSG_MK_PBOX_LISTEXT = 2656,
  KOMSG_PAGE = 2657,
  KOMSG_SYS_QUERY = 2664,
  KOMSG_FILE_QUERY = 2665,
  KOMSG_INPUT_SCALE = 2667,
  KOMSG_USE3D = 2668,
  KOMSG_SERCH_SET_GRPFIND = 2669,
  KOMSG_CLEAR_FLAG28 = 2670,
  KOMSG_DIC_FUNCTION = 2671,    // wParam: PX_DIC, lParam: PX_DICPARAM
  KOMSG_GET_GROUP_HEAD = 2672,  // lParam: an element; answers the outermost group that holds it, or 0
  KOMSG_GET_REACH = 2673,       // lParam: a double for how near a point must be to mean something; 0 without a view
  KOMSG_GET_MEMBERCOUNT = 2674,
  KOMSG_COPY_GRP = 2675,
  KOMSG_INS_ELEMENT = 2676,
  KOMSG_DEL_MEMBER = 2677,
  KOMSG_GET_OWNER = 2678,
  KOMSG_INS_MEMBER = 2679,
  KOMSG_BEGIN_CHANGE = 2680,
  KOMSG_END_CHANGE = 2681,
  KOMSG_PICK_ELEMENT = 2682,
  KOMSG_FIND_COMPONENTS = 2683,
  KOMSG_IS_LOCKED = 2684,
  KOMSG_RENEW_LABELS = 2685,  // lParam: a std::vector<PX_NODE*> of pipes whose lines were changed
  KOMSG_BEND_PIPES = 2686,    // lParam: a KO_BENT_PIPES
  KOMSG_GET_EXTRDATA = 2690,
  KOMSG_SET_EXTRDATA = 2691,
  KOMSG_FRAME_PANEL_NOTIFY = 33768,
  KOMSG_FRAME_SYSCMD_BRACKET = 33769,
  KOMSG_WAIT_COMMAND = 33770,
  KOMSG_FRAME_LAYOUT = 33771,
  KOMSG_GET_PANEL_WND = 33772,
  KOMSG_GET_SYSTEM = 33775,
  KOMSG_GET_PROFILE_STRING = 33776,
  KOMSG_WRITE_PROFILE_STRING = 33777,
  KOMSG_TRANS_ELMS = 33868,
  KOMSG_GET_FRAME_DATA = 33869,
  KOMSG_SWAP_FRAME_PTR = 33870,
};

// ---- waiting for the user: KOMSG_WAIT_EVENT ----

// What a wait can end with. The same bits, in KO_EVENT_BLOCK::mask, tell what the command accepts.
enum PEV : std::uint32_t {
  PEV_EXIT = 1,  // ends the command: the wait returns 0
  PEV_ESC = 2,
  PEV_CALLBACK = 0x10,     // mask only: report cursor movement, for a rubber band
  PEV_VIEW_ACTIVE = 0x10,  // event only
  PEV_RUBBER = 0x20,
  PEV_MOUSEMOVE = 0x40,
  PEV_UNDO = 0x80,
  PEV_LDOWN = 0x100,
  PEV_GETPOS = 0x200,
  PEV_RBUTTON = 0x400,
  PEV_REDO = 0x800,
  PEV_GETELEM = 0x1000,
  PEV_PBOX = 0x2000,
  PEV_DDEGET = 0x4000,
  PEV_INFO = 0x8000,
  PEV_GETMARKELEM = 0x20000,
  PEV_LAYER_TILE = 0x40000,
  PEV_GETPOS_FREE = 0x100000,
  PEV_PARASAVE = 0x200000,
  PEV_EBOX_ESC = 0x400000,
  PEV_GRPFIND = 0x800000,
  PEV_SERVICE_POINT = 0x1000000,
  PEV_LOCKLAYER = 0x80000000,
};

// Which kind of part raised PEV_PBOX.
enum PBOX_EV : std::int32_t {
  PBOX_EV_PUSH = 1,
  PBOX_EV_CHECK = 0x10,
  PBOX_EV_RADIO = 0x100,
  PBOX_EV_LIST = 0x1000,
  PBOX_EV_EDIT = 0x10000,
  PBOX_EV_COMBO = 0x100000,
};

// Where a click may snap to.
enum KO_SNAP : std::int32_t {
  KO_SNAP_END_OR_CROSSING = 1,
  KO_SNAP_MIDDLE = 4,
  KO_SNAP_ANY_POINT = 8,
  KO_SNAP_CENTRE = 16,
  KO_SNAP_END = 32,
  KO_SNAP_CROSSING = 64,
  KO_SNAP_ON_LINE = 128,
  KO_SNAP_ALL = 255,
};

using KO_RUBBER_PROC = int (*)(DPOINT cursor, int flag);

using KO_WANTED = std::function<bool(PX_NODE*)>;     // asked about whole groups. Empty: all are wanted
using KO_MEANT = std::function<PX_NODE*(PX_NODE*)>;  // what a click on this element means: a part of it; null: nothing

struct KO_EVENT_BLOCK {
  std::uint32_t mask;        // PEV bits that the command accepts
  std::uint8_t reserved[3];  // commands send 0x0F, 0, 0
  std::uint8_t snapMask;     // KO_SNAP modes that the command allows
  DPOINT point;
  KO_RUBBER_PROC rubberBand;  // called while the cursor moves, with PEV_CALLBACK
  std::intptr_t data;         // an element, a mark, a layer or a text, by event
  std::int32_t partKind;      // PBOX_EV
  std::int32_t partValue;
  std::int32_t partId;
  const KO_WANTED* isWanted;  // of elements that a click may mean; null: all
};

// What a click there means, among what the search settings find: KOMSG_PICK_ELEMENT, answered with 0 when it is
// nothing.
struct KO_PICK_BLOCK {
  DPOINT point;
  bool inGroups;          // members one by one
  const KO_MEANT* meant;  // null: each itself
  const KO_WANTED* isWanted;
  const char* question;  // where several lie
  PX_NODE* element;      // null: the user took none
};

// KOMSG_FIND_COMPONENTS: in the area where wParam is 1, else everywhere.
struct KO_FIND_BLOCK {
  DRECT area;
  std::int32_t page;
  bool isPaper;
  std::vector<PX_NODE*> found;
};

struct KO_RUB_BLOCK {  // KOMSG_RUB_APPEND, KOMSG_RUB_DSPALL
  platform::WindowId view;
  std::int32_t word;
  const PX_ELEMENT* element;
};

// ---- elements ----

// Every call that works on one element or mark. What a message does not use stays zero.
struct KO_ELEMENT_REQUEST {
  platform::WindowId view;
  PX_NODE* element;  // or the head of a group
  PX_MARK* mark;
  PX_NODE* member;    // KOMSG_COPY_GRP: which the record stands in for; KOMSG_INS_MEMBER: behind which it comes
  std::int32_t mode;  // reading: 0 the element itself, 1 the next one
  std::int32_t word;  // a colour, or a flag
  PX_ELEMENT* record;
  DRECT* rectangle;
};

struct KO_TEXT_STYLE {
  char font[32];
  double height;
  double widthRatio;
  double pitch;
  std::uint16_t colour;
  std::uint8_t style;      // PX_TEXT_STYLE
  std::uint8_t alignment;  // as PX_TEXT has it
};

// The current attributes of a view, which new elements take.
struct KO_SYS_ATR {
  std::int32_t colour;
  std::int32_t lineType;
  std::int32_t lineWidth;
  std::int32_t startMark;
  std::int32_t endMark;
  std::uint16_t layer;
  PX_BITS<kLayers> display;
  PX_BITS<kLayers> detect;
  KO_TEXT_STYLE text;
};

struct KO_MARK_BLOCK {
  PX_MARK* mark;
  PX_NODE* element;
};

struct KO_TAG_BLOCK {  // KOMSG_SET_TAGVALUE, KOMSG_GET_FTAGSTR, KOMSG_SET_FTAGSTR, KOMSG_GET_EXTRDATA,
                       // KOMSG_SET_EXTRDATA
  PX_NODE* element;
  char* text;
  std::int32_t value;
};

struct KO_LINK_BLOCK {  // KOMSG_DDE_NEWADD to KOMSG_DDE_DELDATA, KOMSG_SERCH_TAGSTR
  platform::WindowId view;
  PX_NODE* element;
  std::int32_t index;
  char* key;  // 30 bytes each when reading
  char* value;
};

// How the next KOMSG_LAYPAGE_COPY_ELMS, KOMSG_LAYPAGE_MOVE_ELMS or KOMSG_TRANS_ELMS places the elements:
// KOMSG_SET_COPYPARA.
struct KO_COPY_BLOCK {
  double scale;
  double scaleY;
  double angle;
  DPOINT source;
  DPOINT target;
};

struct KO_LAYPAGE_BLOCK {  // KOMSG_LAYPAGE_COPY_ELMS, KOMSG_LAYPAGE_MOVE_ELMS; -1 is each element's own
  PX_MARK* mark;
  std::int32_t layer;
  std::int32_t page;
  std::int32_t paperSpace;
};

// ---- elements that are only shown, never stored: KOMSG_TEMP_DB ----

enum KO_TEMPDB : std::int32_t {
  KO_TEMPDB_CREATE = 1,
  KO_TEMPDB_DESTROY,
  KO_TEMPDB_ADD,
  KO_TEMPDB_DELETE_ALL,
  KO_TEMPDB_DELETE,
  KO_TEMPDB_SHOW_ALL,
  KO_TEMPDB_READ,
  KO_TEMPDB_SHOW,
  KO_TEMPDB_CHANGE,
};

struct KO_TEMPDB_BLOCK {
  platform::WindowId view;
  std::int32_t operation;  // KO_TEMPDB
  std::int32_t colour;     // -1: the elements' own
  PX_NODE* element;
  std::int32_t mode;  // reading: 0 the element itself, 1 the next one
  PX_ELEMENT* record;
};

// ---- showing ----

enum KO_HIGHLIGHT : std::int32_t {  // codes of KOMSG_HILIGHT_COL beside the colours, which blink behind 257
  KO_HIGHLIGHT_USUAL = 0,
  KO_HIGHLIGHT_BLINKS = 257,
  KO_HIGHLIGHT_OWN = 514,  // in its own colour, blinking
};

struct KO_RECT_BLOCK {  // KOMSG_DSP_RECT
  DPOINT corner;
  DPOINT oppositeCorner;
};

struct KO_DRAG_BLOCK {  // KOMSG_MOVE_WAKU_RUB: marked elements hang on the cursor
  platform::WindowId view;
  PX_MARK* mark;
  DPOINT source;
  DPOINT target;
  double angle;
  double scale;
  std::int32_t mode;  // 0 shows them anew, 1 takes them away
};

struct KO_CANVAS_BLOCK {  // KOMSG_EXTRDSP_HDC, KOMSG_EXTRDSPONE_HDC: the drawing, or a piece of it, on a caller's
                          // canvas
  platform::WindowId view;
  platform::Canvas* canvas;
  PX_DB* drawing;
  PX_NODE* element;
  DRECT* visible;         // in drawing units
  std::int32_t place[4];  // on the canvas: left, top, right, bottom
};

struct KO_BENT_PIPES {
  std::vector<PX_NODE*> bent, moved;    // these whole, with the others
  std::function<DPOINT(DPOINT)> place;  // where a point of a bent one comes to lie
  std::function<bool()> changeOthers;   // is called once: the pipes follow what they lead to
};

struct KO_TRANS_RECT_BLOCK {  // KOMSG_TRANS_RECT: from drawing units to pixels of the view, in place
  platform::WindowId view;
  std::int32_t word;
  DRECT* rectangle;
};

// ---- the drawing ----

enum KO_CALC : std::int32_t {  // selectors of KOMSG_CALC_PARAM
  KO_CALC_GET_EPS = 1,
  KO_CALC_SET_EPS,
  KO_CALC_GET_EPS_ANGLE,
  KO_CALC_SET_EPS_ANGLE,
  KO_CALC_GET_DIGIT,
  KO_CALC_SET_DIGIT,
  KO_CALC_GET_ZERO,  // answered with the setting itself
  KO_CALC_SET_ZERO,
  KO_CALC_GET_MAX,
  KO_CALC_SET_MAX,
};

struct KO_CALC_BLOCK {
  platform::WindowId view;
  std::int32_t selector;
  std::int32_t integer;
  double real;
  std::int32_t* integerResult;
  double* realResult;
};

struct KO_LAYNAME_BLOCK {
  std::int32_t layer;
  char* name;  // 256 bytes
  char* shortText;
};

enum KO_QUERY : std::intptr_t {  // of KOMSG_SYS_QUERY, in wParam
  KO_QUERY_GET_SAVE_HOOK = 0,    // whether a command runs in place of saving the drawing; -1 without one
  KO_QUERY_SET_SAVE_HOOK,        // lParam 0 or 1
  KO_QUERY_COMMAND,              // the running one's id
  KO_QUERY_REFERENCE_MODE,       // lParam 0 or 1 sets it, 2 asks
  KO_QUERY_PLUGIN,               // of the command in lParam: the name of its file, or 0
  KO_QUERY_CALL_EVENT,
  KO_QUERY_MODIFIED,  // -1 without a drawing
  KO_QUERY_SAVE_AS,
  KO_QUERY_BACKGROUND,
  KO_QUERY_CLASH_MODE,  // what becomes of elements in the colour of the background
};

enum KO_PAGE : std::intptr_t {  // operations of KOMSG_PAGE, in wParam
  KOMSG_PAGE_GET_CURRENT = 0,
  KOMSG_PAGE_SET_CURRENT,
  KOMSG_PAGE_GET_BITS,
  KOMSG_PAGE_SET_BITS,
  KOMSG_PAGE_USE,
  KOMSG_PAGE_ADD,
  KOMSG_PAGE_GET_LAY,
  KOMSG_PAGE_SET_LAY,
  KOMSG_PAGE_GET_HEAD,
  KOMSG_PAGE_SET_HEAD,
  KOMSG_PAGE_DSP_PAPER,
  KOMSG_PAGE_DSP_MODEL,
  KOMSG_PAGE_SET_MARK,
  KOMSG_PAGE_GET_LEVEL,
  KOMSG_PAGE_GET_DOWNNEXT,
  KOMSG_PAGE_DSP_VIEW,
  KOMSG_PAGE_GET_SPACE,
  KOMSG_PAGE_GET_PAGESPACE,
  KOMSG_PAGE_GET_TRANS,
  KOMSG_PAGE_SET_TRANS,
  KOMSG_PAGE_GET_DSPRECT,
  KOMSG_PAGE_SET_TRANSFG,
  KOMSG_PAGE_COUNT_VIEWPORT,
  KOMSG_PAGE_CHK_EXTR,
  KOMSG_PAGE_SET_CURRENT_WND,
  KOMSG_PAGE_COPY_ELMPARAM,
  KOMSG_PAGE_SET_DSPRECT,
  KOMSG_PAGE_GET_NEXT_ID,
  KOMSG_PAGE_GET_UP_ID,
};

struct KO_PAGE_BLOCK {
  std::int32_t page;  // or the space: 0 model, 1 paper, 2 viewport
  std::int32_t parent;
  void* buffer;  // a PX_PAGE_STATE, PX_LAYERINFO or PX_DBHEAD
  double* scale;
  double* angle;
  DPOINT origin;
  DRECT rectangle;
  PX_MARK* mark;
  PX_NODE* element;
  PX_NODE* target;
};

enum KO_SCALE : std::intptr_t {  // operations of KOMSG_INPUT_SCALE, in wParam; lParam is what they convert in place
  KO_SCALE_ON = 1,
  KO_SCALE_OFF,
  KO_SCALE_IS_ON,
  KO_SCALE_DB_TO_INPUT,  // the factor, into a double
  KO_SCALE_INPUT_TO_DB,
  KO_SCALE_ELEMENT_TO_INPUT,
  KO_SCALE_POINT_TO_INPUT,
  KO_SCALE_ELEMENT_TO_DB,
  KO_SCALE_POINT_TO_DB,
  KO_SCALE_SUSPEND,
  KO_SCALE_RESUME,
  KO_SCALE_ELEMENT_TO_DB_OF,  // for a given window, with a KO_SCALE_BLOCK
  KO_SCALE_ELEMENT_TO_INPUT_OF,
  KO_SCALE_ENABLE = 20,
};

struct KO_SCALE_BLOCK {
  platform::WindowId view;
  PX_ELEMENT* element;
};

// ---- settings ----

struct KO_CONFIG_BLOCK {  // system settings and stored command parameters; texts read are at most 256 bytes
  const char* section;
  const char* key;   // KOMSG_GET_CONFIG_PATH: the name of the settings file
  const char* text;  // the default when reading, the new value when writing; a path
  char* output;
};

struct KO_PROFILE_BLOCK {
  const char* section;
  const char* key;
  const char* text;  // the default when reading, the new value when writing
  char* output;
  std::int32_t size;
  const char* file;  // may begin with a path macro
};

// ---- the panel of a command ----

struct KO_PBOX_PARTS_BLOCK {
  std::int32_t box;
  std::int32_t part;
  // making a part
  const char* caption;
  std::int32_t x, y, width, height;  // pixels; KOMSG_INIT_PBOX: the size of the box
  std::int32_t initial;
  std::intptr_t extra;  // of a list
  const char* comboText;
  // working a part
  std::int32_t set;         // 0 reads, 1 writes; KOMSG_PBOX_PARTS_ENABLE: 1 enables, 0 disables
  std::int32_t value;       // in, and out when reading
  const char* text;         // new text, key name or dialog title
  char* output;             // 257 bytes
  std::int32_t textColour;  // KOMSG_PBOX_COL
  std::int32_t backColour;
  std::int32_t mode;  // of the numeric dialog
};

struct KO_RMENU_ITEM_BLOCK {  // KOMSG_RMENU_ADD
  const char* text;           // at most 79 bytes
  std::int32_t kind;          // 1 item, 2 separator, 4 column break
  std::int32_t id;
};

// ---- questions ----

struct KO_QUESTION_BLOCK {
  const char* text;
  std::int32_t word;  // where the box stands
};

// ---- scanned sheets: KOMSG_RSTR ----

enum KO_RSTR : std::int32_t {
  KO_RSTR_ADD = 1,
  KO_RSTR_DELETE = 2,  // all of them without an element
  KO_RSTR_COUNT = 5,
  KO_RSTR_COUNT2 = 6,
  KO_RSTR_INFO = 7,
  KO_RSTR_GET_DATA = 8,
  KO_RSTR_CLIP = 9,
  KO_RSTR_TO_PIXEL = 10,
  KO_RSTR_TO_DRAWING = 11,
  KO_RSTR_EXPAND = 12,
  KO_RSTR_COMPRESS = 13,
  KO_RSTR_CUT = 14,
  KO_RSTR_MAKE = 15,
};

struct KO_RSTR_CUT_BLOCK {        // KO_RSTR_GET_DATA takes the rectangle and the output only
  std::int32_t x1, y1, x2, y2;    // pixels
  std::int32_t originX, originY;  // taken off the rectangle
  std::int32_t width, height;     // of the source, in pixels
  const void* bits;               // one for each pixel, in rows of whole 16-bit words
  double angle;
  double factor;
  void* output;  // likewise
  double factorX, factorY;
};

struct KO_RSTR_BLOCK {
  platform::WindowId view;
  std::int32_t operation;  // KO_RSTR
  PX_NODE* element;
  const void* data;     // of a TIFF file
  std::int32_t length;  // of the data
  PX_ELEMENT* record;
  DPOINT* point;  // converted in place, or the first corner
  DPOINT* oppositeCorner;
  KO_RSTR_CUT_BLOCK* cut;
  double resolution;  // KO_RSTR_MAKE: dots per inch
  std::int32_t error;
};
