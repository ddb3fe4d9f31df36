#include "liveops/seasonpass/views/SeasonPassTutorial.h"

// season-track: fill these in.
bool SeasonPassTutorialStatusQuerier::HasSeenTutorial() const { return true; }

void AddSeasonPassTutorialCondition(const SeasonPassServices&, ITutorialConditionRegistry&) {}
