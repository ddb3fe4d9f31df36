#pragma once

#include <string>

#include "liveops/seasonpass/SeasonPassData.h"

// The picture of a badge in Atlases/SeasonPass. Settings may name one that nobody has drawn.
inline std::string SeasonPassBadgeSprite(SeasonPassStageBadge badge) {
    switch (badge) {
        case SeasonPassStageBadge::SILVER:
            return "badgeSilver";
        case SeasonPassStageBadge::GOLD:
            return "badgeGold";
        case SeasonPassStageBadge::PLATINUM:
            return "badgePlatinum";
        default:
            return "badgeBronze";
    }
}
