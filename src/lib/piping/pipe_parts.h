// Risers and ends of pipes: they have the data of a pipe, and the shape of a style.
#pragma once

#include "lib/piping/edit.h"
#include "lib/piping/masters.h"

// At its first end. In double line it is as large as the pipe, else a sign on the sheet. Nothing: the style that its
// code names has no such shape.
std::optional<ElementTree> DrawnPart(const PipingMasters& masters, const Pipe& part, double angle,
                                     const PipingSettings& settings, double drawingScale);
// As its new data tell, in another form or size. Where there is no shape for that, it looks as before.
PX_NODE* RenewPart(PipingEdit& edit, const PipingMasters& masters, PX_NODE* part, const piping::PipeData& data);

// What closes a pipe tells nothing of it, but is as large where that is drawn in double lines. Null: it closes none.
std::optional<ElementTree> DrawnPipeEnd(const PipingMasters& masters, const Pipe& part, double angle,
                                        const Pipe* closed, const PipingSettings& settings, double drawingScale);
std::vector<PX_NODE*> PipeEndsOf(const Network& network, const Pipe& pipe);         // what closes it
void RenewPipeEnds(PipingEdit& edit, const PipingMasters& masters, PX_NODE* pipe);  // after its form or size changed

// A new one takes the place of one like it: of what closes the pipe, or of the risers that reach the same levels. A
// riser also takes that of the joint there, and the pipes end at its ring.
PX_NODE* PutPart(PipingEdit& edit, const ElementTree& part);

PX_NODE* RiserAt(const Network& network, DPOINT point, int systems);  // null: none has its middle there
// How far its ring lies from its middle: pipes that end there are drawn up to it.
double RingOf(const Network& network, PX_NODE* riser);
// Those that stand already. One that has no room for that stays.
void EndPipesAtRing(PipingEdit& edit, PX_NODE* part);
