#pragma once

#include "runtime/Routine.h"

class GameBoard;

// Shows what the level is about: for a second all else is a little darker, and each cat hops once.
Routine PointOutCats(GameBoard* board);
