// Plane geometry of the commands. Angles are radians, anticlockwise, results in [0, 2π). Points are given by value;
// only x and y count. Unless said otherwise a function returns 1, or 0 with its outputs cleared.
#pragma once

#include "lib/records/element.h"

struct KoCALCrossPoint {
  DPOINT point;
  int position;  // where on the two pieces; 99 holds no point
};

struct KoCALError {
  char routine[10];
  int code;
  char message[62];
};

// ---- tolerances and errors ----

int KoCAL_INIT(const double tolerances[2]);  // length and angle; needed before anything else
void KoCALSetError(const char* routine, int code, const char* message);
const KoCALError& KoCALLastError();
double KoCALNormalizeAngle(double angle);

// ---- points, lines and angles ----

int KoCAL2DPP(DPOINT p1, DPOINT p2, double* distance);
int KoCAL2APP(DPOINT p1, DPOINT p2, double* angle);
int KoCAL2DVL(DPOINT p1, DPOINT p2, double direction[2], double* length);
int KoCAL2MLN(DPOINT p1, DPOINT p2, double middle[2]);
int KoCAL2PTL(DPOINT start, double angle, double length, double middle[2], double end[2]);
int KoCAL2AAR(DPOINT centre, DPOINT start, DPOINT end, double* radius, double angles[2]);
int KoCAL2ROT(const DPOINT* points, int count, DPOINT centre, double angle, DPOINT* rotated);
int KoCAL2MIR(DPOINT axisA, DPOINT axisB, const DPOINT* points, int count, DPOINT* mirrored);
int KoPointRotScl(DPOINT* point, DPOINT base, double angle, double factor);
int KoCAL2DPL(DPOINT p, DPOINT a, DPOINT b, double distances[2], DPOINT points[2], int* flag);
int KoCAL2JPL(DPOINT a, DPOINT b, DPOINT p, int* side);
int KoCALChkLine(DPOINT a, DPOINT b, DPOINT p, int* position);
int KoCAL2ALL(DPOINT a, DPOINT b, DPOINT c, DPOINT d, double* angle, int* relation);
int KoCALLineAngleStep(DPOINT p1, DPOINT p2, double step, DPOINT* end, double* angle, double* length);
int KoCAL2OFL(DPOINT p1, DPOINT p2, DPOINT side, double distance, DPOINT line[2]);

// ---- intersections: the number of points on both pieces, -1 for bad input ----
// `crossings` has one record for two lines and two records otherwise; `count` tells how many are filled.

int KoCAL2CLL(DPOINT p1, DPOINT p2, DPOINT p3, DPOINT p4, KoCALCrossPoint* crossing, int* count);
int KoCAL2CLC(DPOINT p1, DPOINT p2, DPOINT centre, double radius, KoCALCrossPoint* crossings, int* count);
int KoCAL2CLA(DPOINT p1, DPOINT p2, DPOINT centre, double radius, double start, double end, KoCALCrossPoint* crossings,
              int* count);
int KoCAL2CCC(DPOINT centre1, double radius1, DPOINT centre2, double radius2, KoCALCrossPoint* crossings, int* count);
int KoCAL2CCA(DPOINT centre1, double radius1, DPOINT centre2, double radius2, double start, double end,
              KoCALCrossPoint* crossings, int* count);
int KoCAL2CAA(DPOINT centre1, double radius1, double start1, double end1, DPOINT centre2, double radius2, double start2,
              double end2, KoCALCrossPoint* crossings, int* count);
int KoCAL2PAR(DPOINT centre, double radius, double start, double end, double startPoint[2], double endPoint[2]);
int KoCALChkCircle(DPOINT centre, double radius, double start, double end, DPOINT p, int* position);

// ---- circles and arcs from what they touch ----

int KoCAL2CTP(DPOINT p1, DPOINT p2, DPOINT p3, double centre[2], double* radius);
int KoCAL2CTR(DPOINT p1, DPOINT p2, double radius, DPOINT side, double centre[2]);
