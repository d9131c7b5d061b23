// The chain that a picked element belongs to, highlighted piece by piece as it is followed.
#pragma once

#include "lib/shared/geometry/connected_chain.h"

// Where it branches the user says which way to go. If he gives up nothing stays highlighted.
std::optional<ConnectedChain> PickConnectedChain(PX_NODE* picked, DPOINT pick);
