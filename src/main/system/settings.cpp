/*
 * Turns colour text into RGB numbers and keeps digit counts and their comparison tolerances in
 * step.
 */
#include "main/system/settings.h"

#include <QGuiApplication>
#include <QPalette>

namespace {

double ToleranceOf(std::int32_t& digits, const EpsDigits& limits) {
  // 5 digits give 10^-6. The count is corrected in the caller's settings too: 0 is below the
  // fewest, 2, and becomes the usual one.
  if (digits < limits.fewest || digits > limits.most) digits = limits.usual;
  return std::pow(10.0, -(digits + 1));
}

}  // namespace

std::uint32_t ParseColorText(std::string_view text) {
  if (text == "COLOR_3DFACE") return QGuiApplication::palette().color(QPalette::Button).rgb() & 0xFFFFFF;
  if (!text.starts_with('#')) return 0;
  return static_cast<std::uint32_t>(std::strtoul(std::string(text.substr(1, 6)).c_str(), nullptr, 16));
}

void UpdateEps(LocalSettingsSetup& setup, bool reset) {
  if (reset) setup.iDigit_dEps = setup.iDigit_dEpsAngle = 0;
  setup.dEps = ToleranceOf(setup.iDigit_dEps, kLengthEpsDigits);
  setup.dEpsAngle = ToleranceOf(setup.iDigit_dEpsAngle, kAngleEpsDigits);
}
