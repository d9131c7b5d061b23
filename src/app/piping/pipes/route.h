// The way of a run, from what it starts on to what it ends on. What hovers and what a click draws are made here.
#pragma once

#include "lib/piping/network.h"
#include "lib/shared/angle_steps.h"

struct Anchor {  // where a run starts or ends
  DPOINT at{};
  PX_NODE* on = nullptr;  // a pipe; null: a free point
};

struct RouteRules {
  AngleSteps steps;
  double length = 0;  // in plan; 0: free
};

struct Route {
  Anchor from, to;
  std::vector<DPOINT> corners;

  std::vector<DPOINT> Points() const;
};

DPOINT PlaceOnPipe(const Pipe& pipe, DPOINT cursor);

// A straight leg towards the cursor, or to where it meets the pipe `on`. Nothing: there is no such way.
std::optional<Anchor> EndOf(const Network& network, const RouteRules& rules, const Anchor& from, PX_NODE* on,
                            DPOINT cursor);
// The route with the cursor as its next corner. It never turns back sharply, and goes on where it runs straight.
std::optional<Route> Further(const Network& network, const RouteRules& rules, Route route, DPOINT cursor);

// A pipe for each leg. Levels grow with the length along the route.
std::vector<Pipe> PipesOf(const Route& route, const Pipe& style);
