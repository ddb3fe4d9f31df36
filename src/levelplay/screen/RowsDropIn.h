#pragma once

#include "base/Curve.h"
#include "runtime/Routine.h"

class GameBoard;

// The rows of a board fall into their places one after another, the lowest first. Those below `lowestRow` are there
// already. The curve goes from 1, which is `height` above, to 0.
Routine RowsDropIn(GameBoard* board, int lowestRow, float height, Curve fall);
