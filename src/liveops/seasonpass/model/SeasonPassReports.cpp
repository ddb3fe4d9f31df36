#include "liveops/seasonpass/model/SeasonPassReports.h"

void ReportSeasonPass(std::shared_ptr<IAnalytics> analytics, std::shared_ptr<SeasonPassActivation> activation,
                      std::shared_ptr<SeasonPassProgression> progression, SeasonPassPlayLevelController& levels,
                      SeasonPassRewardsController& rewards) {
    const auto log = [=](auto event) {
        event.featureInstanceId = activation->FeatureID();
        event.purchasedSeasonPass = progression->HasPurchasedSeasonPass();
        analytics->LogEvent(std::move(event));
    };
    levels.PointsForLevelAttemptCalculated.SubscribeForever([=](int points, int level) {
        SeasonPassReceivePointsEvent event;
        event.points = points;
        event.totalPoints = progression->GetPoints();
        event.level = level;
        log(event);
    });
    rewards.RewardsClaimed.SubscribeForever([=](SeasonPassRewardsCategoryEnum category, int stage) {
        SeasonPassClaimRewardEvent event;
        event.stage = stage;
        event.category = category == SeasonPassRewardsCategoryEnum::Free ? "Free" : "Premium";
        log(event);
    });
}
