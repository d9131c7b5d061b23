// The numbers that commands compute with: tolerances, digits and the largest value.
#include "main/server/internal.h"
#include "main/system/system.h"

namespace {

double largest = 1e14;

}  // namespace

std::intptr_t HandleCalcParam(std::intptr_t, std::intptr_t lParam) {
  const auto& request = BlockAt<const KO_CALC_BLOCK>(lParam);
  LocalSettingsSetup& setup = GetCadSystem().setup;
  const PX_DB* const db = setup.iEpsMode == 1 ? DrawingIn(request.view) : nullptr;  // each has tolerances of its own
  PX_DBHEAD* const own = db != nullptr ? db->info : nullptr;
  switch (request.selector) {
    case KO_CALC_GET_EPS: *request.realResult = own != nullptr ? own->tolerance : setup.dEps; break;
    case KO_CALC_SET_EPS: (own != nullptr ? own->tolerance : setup.dEps) = request.real; break;
    case KO_CALC_GET_EPS_ANGLE:
      *request.realResult =
          own != nullptr ? std::atan2(own->angleToleranceSine, own->angleToleranceCosine) : setup.dEpsAngle;
      break;
    case KO_CALC_SET_EPS_ANGLE:
      if (own == nullptr) {
        setup.dEpsAngle = request.real;
      } else {
        own->angleToleranceCosine = std::cos(request.real);
        own->angleToleranceSine = std::sin(request.real);
      }
      break;
    case KO_CALC_GET_DIGIT: *request.integerResult = setup.iDigit; break;
    case KO_CALC_SET_DIGIT: setup.iDigit = request.integer; break;
    case KO_CALC_GET_ZERO: return setup.bZero;
    case KO_CALC_SET_ZERO: setup.bZero = request.integer; break;
    case KO_CALC_GET_MAX: *request.realResult = largest; break;
    case KO_CALC_SET_MAX: largest = request.real; break;
  }
  if (own == nullptr && (request.selector == KO_CALC_SET_EPS || request.selector == KO_CALC_SET_EPS_ANGLE)) {
    PXioSetEps(setup.dEps, setup.dEpsAngle);  // the database computes with the same
  }
  return 1;
}
