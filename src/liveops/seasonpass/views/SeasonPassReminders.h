#pragma once

#include "liveops/seasonpass/model/SeasonPassModel.h"

// Whether who hasn't bought the pass is to be reminded of it now: as the season nears its end, and at chosen stages.
// True once for each occasion, and it is remembered.
bool RemindOfSeasonPass(const SeasonPassModel& model);
