#pragma once

#include "liveops/seasonpass/model/SeasonPassModel.h"

// Whether to remind the player of the pass that he hasn't bought: as the season nears its end, and at chosen stages.
// True once for each occasion, which is then stored.
bool RemindOfSeasonPass(const SeasonPassModel& model);
