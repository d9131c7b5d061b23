/*
 * Makes a number's row open the calculator at a click, or returns it unchanged where KoSET_NUMDLG
 * gives 0.
 */
#include "lib/shared/reckoned.h"

#include "lib/cadapi/cadapi.h"
#include "lib/widgets/calculator.h"

rows::Row Reckoned(rows::Row number, int kind, const char* title) {
  constexpr int kAnyPanel = -100;
  const bool isWanted = KoSET_NUMDLG(kAnyPanel, 0, "", 0) != 0;
  return isWanted ? rows::ReckonedAtClick(std::move(number), kind, title) : number;
}
