// Plane geometry of the commands. Angles are radians, anticlockwise, results in [0, 2π). Points are given by value;
// only x and y count. Unless said otherwise a function returns 1, or 0 with its outputs cleared.
#pragma once

#include "lib/records/element.h"

struct KoCALCrossPoint {
  DPOINT point;
  int position;  // where on the two pieces; 99 holds no point
};

struct KoCALFilletArc {
  double centre[2];
  double start;
  double end;
  double startPoint[2];  // where it touches the lines
  double endPoint[2];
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
double SafeAtan2(double y, double x);  // 0 where there is no angle
bool IsInvalidDouble(double value);    // infinite or undefined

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
int KoCAL2MLL(DPOINT p1, DPOINT p2, DPOINT p3, DPOINT p4, double crossing[2], double onBisector[2]);
int KoCAL2PRP(DPOINT p1, DPOINT p2, DPOINT p, double moved[2]);  // by the line's length, to its right

// ---- intersections: the number of points on both pieces, -1 for bad input ----
// `crossings` has one record for two lines and two records otherwise; `count` tells how many are filled.

int KoCAL2CLL(const DPOINT& p1, const DPOINT& p2, const DPOINT& p3, const DPOINT& p4, KoCALCrossPoint* crossing,
              int* count);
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
int KoCAL2ATP(DPOINT p1, DPOINT p2, DPOINT onArc, double centre[2], double* radius, double* start, double* end);
int KoCAL2ATR(DPOINT p1, DPOINT p2, double radius, DPOINT nearMiddle, double centre[2], double* start, double* end);
int KoCAL2MAR(DPOINT centre, double radius, double start, double end, double middle[2]);

// In the corner between the directions of both lines (0), of the first and against the second (1), against both (2), or
// against the first and of the second (3).
int KoCAL2SLA(DPOINT p1, DPOINT p2, DPOINT p3, DPOINT p4, double radius, int corner, KoCALFilletArc* fillet);

// ---- ellipses: a centre, the end of one half axis, and the other's length divided by that one's ----
// Angles are directions from the centre, as in the drawing. An arc with the same start and end is the whole ellipse.

int KoCALEllAngPoint2(DPOINT centre, DPOINT axisEnd, double ratio, double angle, DPOINT* point);  // not cleared
int KoCALEllAngPoint2(DPOINT centre, double radius, double ratio, double rotation, double angle, DPOINT* point);
int KoCALChkEllipse(DPOINT centre, DPOINT axisEnd, double ratio, double start, double end, DPOINT p, int* position);

// Intersections as above, with two records for a line, otherwise with four.
int KoCAL2CLE(DPOINT p1, DPOINT p2, DPOINT centre, DPOINT axisEnd, double ratio, KoCALCrossPoint* crossings,
              int* count);
int KoCAL2CLD(DPOINT p1, DPOINT p2, DPOINT centre, DPOINT axisEnd, double ratio, double start, double end,
              KoCALCrossPoint* crossings, int* count);
int KoCAL2CCE(DPOINT centre, double radius, DPOINT centre2, DPOINT axisEnd2, double ratio2, KoCALCrossPoint* crossings,
              int* count);
int KoCAL2CCD(DPOINT centre, double radius, DPOINT centre2, DPOINT axisEnd2, double ratio2, double start2, double end2,
              KoCALCrossPoint* crossings, int* count);
int KoCAL2CAE(DPOINT centre, double radius, double start, double end, DPOINT centre2, DPOINT axisEnd2, double ratio2,
              KoCALCrossPoint* crossings, int* count);
int KoCAL2CAD(DPOINT centre, double radius, double start, double end, DPOINT centre2, DPOINT axisEnd2, double ratio2,
              double start2, double end2, KoCALCrossPoint* crossings, int* count);
int KoCAL2CEE(DPOINT centre1, DPOINT axisEnd1, double ratio1, DPOINT centre2, DPOINT axisEnd2, double ratio2,
              KoCALCrossPoint* crossings, int* count);
int KoCAL2CED(DPOINT centre1, DPOINT axisEnd1, double ratio1, DPOINT centre2, DPOINT axisEnd2, double ratio2,
              double start2, double end2, KoCALCrossPoint* crossings, int* count);
int KoCAL2CDD(DPOINT centre1, DPOINT axisEnd1, double ratio1, double start1, double end1, DPOINT centre2,
              DPOINT axisEnd2, double ratio2, double start2, double end2, KoCALCrossPoint* crossings, int* count);

// ---- elements: all kinds but groups and images ----

int KoElemOffset(PX_ELEMENT* element, double dx, double dy);
int KoElemRotScl(PX_ELEMENT* element, DPOINT base, double angle, double factor);

// Mirrored about the line through two points. MirrorElem takes lines, points, circles, arcs and texts; a text has the
// room of its mirror image, even if it then stands on its head. The other one takes all kinds; texts that could be read
// still can. It turns a symbol as if its figure group had been mirrored about the level line through its base.
int MirrorElem(PX_ELEMENT* element, DPOINT axisStart, DPOINT axisEnd);
int MirrorElemReadable(PX_ELEMENT* element, DPOINT axisStart, DPOINT axisEnd);

// ---- cutting an element at others ----
// First the crossings of two elements, arcs taken as whole circles and ellipses, with each point's angle as seen from
// the centre of each curve; then those on the element to be cut, in order from its start. A crossing at an end of a
// line or at the end of an arc cuts nothing off and is dropped.

int CutPointsLineLine(const PX_ELEMENT& line1, const PX_ELEMENT& line2, KoCALCrossPoint* crossing, int* count);
int CutPointsLineCircle(const PX_ELEMENT& circle, const PX_ELEMENT& line, KoCALCrossPoint* crossings, int* count,
                        double* angles);
int CutPointsLineEllipse(const PX_ELEMENT& ellipse, const PX_ELEMENT& line, KoCALCrossPoint* crossings, int* count,
                         double* angles);
int CutPointsCircleCircle(const PX_ELEMENT& circle1, const PX_ELEMENT& circle2, KoCALCrossPoint* crossings, int* count,
                          double* angles1, double* angles2);
int CutPointsCircleEllipse(const PX_ELEMENT& circle, const PX_ELEMENT& ellipse, KoCALCrossPoint* crossings, int* count,
                           double* circleAngles, double* ellipseAngles);
int CutPointsEllipseEllipse(const PX_ELEMENT& ellipse1, const PX_ELEMENT& ellipse2, KoCALCrossPoint* crossings,
                            int* count, double* angles1, double* angles2);

int SortCutPointsOnLine(const PX_ELEMENT& line, DPOINT* points, int count);  // each returns how many are left
int SortCutPointsOnArc(const PX_ELEMENT& arc, DPOINT* points, double* angles, int count);
int SortCutPointsOnEllipse(const PX_ELEMENT& arc, DPOINT* points, double* angles, int count);
