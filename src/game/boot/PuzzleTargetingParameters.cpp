#include "game/boot/PuzzleTargetingParameters.h"

JsonTable PuzzleTargetingParameters::operator()() const {
    JsonTable parameters{{"levelId", progression->GetFarthestUnlockedLevelHumanNumber()},
                         {"isPayingUser", user->IsPayingUser()},
                         {"totalInterstitialsShown", interstitials->TotalInterstitialsShown()}};
    const PersistableAttribution& origin = attribution->GetAttribution();
    if (!origin.network && !origin.adgroup && !origin.campaign && !origin.creative && !origin.clickLabel)
        return parameters;
    const auto orNull = [](const std::optional<std::string>& text) { return text ? Json(*text) : Json(); };
    parameters["adGroup"] = orNull(origin.adgroup);
    parameters["campaign"] = orNull(origin.campaign);
    parameters["creative"] = orNull(origin.creative);
    parameters["clickLabel"] = orNull(origin.clickLabel);
    return parameters;
}
