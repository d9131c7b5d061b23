// The numbers that commands compute with: tolerances, digits and the largest value.
#include "main/server/internal.h"
#include "main/system/system.h"

namespace {

double largest = 1e14;

}  // namespace

std::intptr_t HandleCalcParam(std::intptr_t, std::intptr_t lParam) {
  const auto& request = BlockAt<const KO_CALC_BLOCK>(lParam);
  LocalSettingsSetup& setup = GetCadSystem().setup;
  switch (request.selector) {
    case KO_CALC_GET_EPS: *request.realResult = setup.dEps; break;
    case KO_CALC_SET_EPS: setup.dEps = request.real; break;
    case KO_CALC_GET_EPS_ANGLE: *request.realResult = setup.dEpsAngle; break;
    case KO_CALC_SET_EPS_ANGLE: setup.dEpsAngle = request.real; break;
    case KO_CALC_GET_DIGIT: *request.integerResult = setup.iDigit; break;
    case KO_CALC_SET_DIGIT: setup.iDigit = request.integer; break;
    case KO_CALC_GET_ZERO: return setup.bZero;
    case KO_CALC_SET_ZERO: setup.bZero = request.integer; break;
    case KO_CALC_GET_MAX: *request.realResult = largest; break;
    case KO_CALC_SET_MAX: largest = request.real; break;
  }
  if (request.selector == KO_CALC_SET_EPS || request.selector == KO_CALC_SET_EPS_ANGLE) {
    PXioSetEps(setup.dEps, setup.dEpsAngle);  // the database computes with the same
  }
  return 1;
}
