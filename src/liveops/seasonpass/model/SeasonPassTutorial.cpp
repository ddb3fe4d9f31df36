#include "liveops/seasonpass/model/SeasonPassTutorial.h"

namespace {

class SeasonPassForSagaTutorial final : public ITutorialCondition {
public:
    explicit SeasonPassForSagaTutorial(std::shared_ptr<SeasonPassTutorialStatusQuerier> status)
        : status(std::move(status)) {}
    std::string_view Identifier() const override { return "SeasonPassTutorial"; }
    bool CanRun() const override { return status->CanRunTutorial(); }

private:
    std::shared_ptr<SeasonPassTutorialStatusQuerier> status;
};

}  // namespace

// The tour begins with the present of the first stage, so it can't run once the player has claimed that.
bool SeasonPassTutorialStatusQuerier::CanRunTutorial() const {
    const auto season = handler->GetFeatureInstanceMetaData();
    return season && !season->Rewards.empty() && activation->IsSeasonRunning() && config.Get()->TutorialEnabled &&
           progression->CanClaim(SeasonPassRewardsCategoryEnum::Free, season->Rewards.front());
}

bool SeasonPassTutorialStatusQuerier::HasSeenTutorial() const {
    return !persistence || persistence->HasCompletedTutorial("SeasonPass") || !CanRunTutorial();
}

void AddSeasonPassTutorialCondition(std::shared_ptr<SeasonPassTutorialStatusQuerier> status,
                                    ITutorialConditionRegistry& conditions) {
    conditions.AddCondition(std::make_shared<SeasonPassForSagaTutorial>(std::move(status)));
}
