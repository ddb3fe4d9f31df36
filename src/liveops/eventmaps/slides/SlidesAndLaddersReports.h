#pragma once

#include "liveops/eventmaps/SlidesAndLadders.h"

// What analytics hear of slides and ladders, as soon as it is stored.
namespace SlidesAndLaddersReports {

void Spun(IAnalytics& analytics, const SlidesAndLaddersHandler& event, const WheelSlot& slot, int from, int to,
          int spinCount);
void Played(IAnalytics& analytics, const SlidesAndLaddersHandler::LevelResult& result, int chestRank,
            const std::string& sessionId);

}  // namespace SlidesAndLaddersReports
