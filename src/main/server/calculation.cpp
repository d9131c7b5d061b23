// The numbers that commands compute with: tolerances, digits and the largest value.
#include "main/server/internal.h"
#include "main/system/system.h"

namespace {

struct Tolerances {
  double distance = 1e-6;
  double angle = 1e-4;
};

Tolerances tolerances;
double largest = 1e14;

// A drawing can carry its own tolerances.
Tolerances TolerancesOf(const PX_DB* db) {
  if (db == nullptr) return tolerances;
  return {db->info->tolerance, std::atan2(db->info->angleToleranceSine, db->info->angleToleranceCosine)};
}

void SetTolerances(PX_DB* db, const Tolerances& values) {
  if (db == nullptr) {
    tolerances = values;
    PXioSetEps(values.distance, values.angle);
    return;
  }
  db->info->tolerance = values.distance;
  db->info->angleToleranceCosine = std::cos(values.angle);
  db->info->angleToleranceSine = std::sin(values.angle);
}

}  // namespace

void InitTolerances() {
  tolerances = {};
  PXioSetEps(tolerances.distance, tolerances.angle);
  PXioSetDBInfoEpsValue(tolerances.distance, tolerances.angle);
}

std::intptr_t HandleCalcParam(std::intptr_t, std::intptr_t lParam) {
  const auto& request = BlockAt<const KO_CALC_BLOCK>(lParam);
  LocalSettingsSetup& setup = GetCadSystem().setup;
  const PDBINFO* const info = CadWndInfo(CadWndOfId(request.view));
  PX_DB* const db = setup.iEpsMode == 1 && info != nullptr ? info->Db() : nullptr;
  const Tolerances now = TolerancesOf(db);
  switch (request.selector) {
    case KO_CALC_GET_EPS: *request.realResult = now.distance; break;
    case KO_CALC_SET_EPS: SetTolerances(db, {request.real, now.angle}); break;
    case KO_CALC_GET_EPS_ANGLE: *request.realResult = now.angle; break;
    case KO_CALC_SET_EPS_ANGLE: SetTolerances(db, {now.distance, request.real}); break;
    case KO_CALC_GET_DIGIT: *request.integerResult = setup.iDigit; break;
    case KO_CALC_SET_DIGIT: setup.iDigit = request.integer; break;
    case KO_CALC_GET_ZERO: return setup.bZero;
    case KO_CALC_SET_ZERO: setup.bZero = request.integer; break;
    case KO_CALC_GET_MAX: *request.realResult = largest; break;
    case KO_CALC_SET_MAX: largest = request.real; break;
  }
  return 1;
}
