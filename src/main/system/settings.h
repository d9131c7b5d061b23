// The settings, with their factory values. A member is named as its key in the settings files.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/text.h"

struct ConfigData {
  // What the foundation reads; the others join with the settings files.
  std::string TT = "brioCAD設備Z"_sj;
  std::string DSPDEFFONT = "ＭＳ ゴシック"_sj;
  std::int32_t SHARE = 1;
  std::int32_t WRITECHK = 1;
  std::int32_t SAVENAME = 0;
  std::int32_t SAFE = 1;
  std::int32_t LANGUAGE = 0;
  std::int32_t LOG = 0;
  std::int32_t MULTIBOOT = 1;
  std::int32_t INPUTLAYERLOAD = 1;
  std::int32_t RMOUSE = 1;
  std::uint32_t TIMESTEP = 170;
  std::array<std::int32_t, 5> INIT_PARAMETER{4};  // colour, line type, line width, start and end mark

  struct {
    std::string ZUMENDIR;
    std::int32_t RDONLY = 0;
    std::string RMENU = "rightmenu.ini";
  } File;

  struct {
    std::int32_t AppPanelType = 1;
    std::int32_t RightMenuMode = 1;
  } Menu;

  struct {
    std::int32_t INIT_COLOR = 4;
    std::uint32_t COLOR_SYS_BK = 0xC0C0C0;  // 0xRRGGBB
    std::uint32_t COLOR_PANEL = 0xFFFFB5;
  } SystemColor;
};

struct LocalSettingsSetup {
  std::int32_t bBkColor = 0;  // drawing area: 0 black, 1 white, others COLOR_SYS_BK
  std::int32_t iRubberCol = 3;
  std::int32_t bLastPosViewFg = 0;
  std::int32_t iUndoCount = 10;
  std::int32_t iSnapShowMode = 3;
  std::int32_t iDigit = 5;
  std::int32_t bZero = 1;
  std::int32_t bColorMode = 2;
  std::int32_t bLineWidthSize = 1;
  std::int32_t bPaperOrg = 0;
  std::int32_t iStartOpenDlgFg = 0;
  double dEps = 1e-6;  // tolerances of lengths and angles
  double dEpsAngle = 1e-4;
  std::int32_t snapModes = 255;  // bits of the snap modes that are on
  double dDefPaperScale = 0.02;
  double dDelPaperCx = 420;
  double dDelPaperCy = 297;
  std::array<std::int32_t, 5> iCmdPanelCurrPage{};
};

struct LocalSettingsWindow {
  std::array<std::int32_t, 4> Screen{};  // left, top, right, bottom; all 0: not kept yet
};
