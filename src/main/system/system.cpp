#include "main/system/system.h"

CCadSystem& GetCadSystem() {
  static CCadSystem system;
  return system;
}
