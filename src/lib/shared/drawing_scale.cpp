#include "lib/shared/drawing_scale.h"

PX_DBHEAD DrawingHead() {
  PX_DBHEAD head{};
  if (KoGET_DB_HEAD(&head) == 0 || !(head.scale > 0)) head.scale = 1;
  return head;
}

double DrawingScale() { return DrawingHead().scale; }
