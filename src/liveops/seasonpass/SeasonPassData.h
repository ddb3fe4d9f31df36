// What a season is made of: its settings as the backend plans them, what the player has reached in it, and what
// outlives the seasons.
#pragma once

#include <limits>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/DateTime.h"
#include "base/Enumeration.h"
#include "liveops/features/FeatureData.h"
#include "platform/ConfigProvider.h"

enum class SeasonPassRewardsCategoryEnum : int { Free = 0, Premium = 1 };
enum class SeasonPassStageBadge : int { BRONZE = 0, SILVER = 1, GOLD = 2, PLATINUM = 3 };
enum class SeasonPassSpotlightDisplayMode : int {
    DontShow = 0,
    ExtraSmall = 1,
    Small = 2,
    Medium = 3,
    Large = 4,
    ExtraLarge = 5
};

// ---- The settings of a season. They may change while it runs: hold them for one showing, and ask anew afterwards.

struct SeasonPassItemRewardData {
    std::string ItemId;         // an InventoryItem
    std::string SpecialItemId;  // in its place: something that another module owns and draws
    int Amount = -1;
    SeasonPassSpotlightDisplayMode SpotlightDisplayMode = SeasonPassSpotlightDisplayMode::DontShow;

    // Whether the game can give this reward. It can't give the picture that stands for all rewards of the pass, nor
    // rewards that the settings promise by mistake.
    bool CanBeGiven() const;

    bool operator==(const SeasonPassItemRewardData&) const = default;
    static void Describe(auto& type) {
        using Data = SeasonPassItemRewardData;
        type.Json("itemId", &Data::ItemId).Json("specialItemId", &Data::SpecialItemId).Json("amount", &Data::Amount);
        type.Json("spotlightDisplayMode", &Data::SpotlightDisplayMode);
    }
};
using SeasonPassRewards = std::vector<SeasonPassItemRewardData>;
// Adds two numbers that aren't negative, and stops at the greatest int. Settings and letters may contain any amount.
inline int AddWithLimit(int a, int b) {
    return a > std::numeric_limits<int>::max() - b ? std::numeric_limits<int>::max() : a + b;
}

struct SeasonPassRewardsConfig {
    int Stage = -1;  // its number
    SeasonPassStageBadge StageBadge = SeasonPassStageBadge::BRONZE;
    int Points = -1;  // with which it is reached, counted from the beginning of the season; 0 for the first one
    SeasonPassRewards FreeRewards, PremiumRewards;
    int FreeRewardChest = 0, PremiumRewardChest = 0;  // the kind of chest that several rewards lie in; 0: none is named

    const SeasonPassRewards& Rewards(SeasonPassRewardsCategoryEnum category) const {
        return category == SeasonPassRewardsCategoryEnum::Free ? FreeRewards : PremiumRewards;
    }

    static void Describe(auto& type) {
        using Config = SeasonPassRewardsConfig;
        type.Json("stage", &Config::Stage).Json("stageBadge", &Config::StageBadge).Json("points", &Config::Points);
        type.Json("freeReward", &Config::FreeRewards).Json("freeRewardChest", &Config::FreeRewardChest);
        type.Json("premiumReward", &Config::PremiumRewards).Json("premiumRewardChest", &Config::PremiumRewardChest);
    }
};

struct SeasonPassIAPConfig {
    std::string IAPIdentifier;  // without the store's prefix
    static void Describe(auto& type) { type.Json("iapIdentifier", &SeasonPassIAPConfig::IAPIdentifier); }
};

// The pass together with some stages. Here the first stage is 0.
struct SeasonPassExtraStagesPurchaseConfig {
    std::string ExtraStagesIAPIdentifier;
    int OfferFromStage = 0, OfferUntilStage = 0;  // both included
    int ExtraStagesAmount = 0;                    // on top of the one that is reached; none are offered below 1

    static void Describe(auto& type) {
        using Config = SeasonPassExtraStagesPurchaseConfig;
        type.Json("extraStagesIAPIdentifier", &Config::ExtraStagesIAPIdentifier);
        type.Json("offerFromStage", &Config::OfferFromStage).Json("offerUntilStage", &Config::OfferUntilStage);
        type.Json("extraStagesAmount", &Config::ExtraStagesAmount);
    }
};

// Reminds players who haven't bought the pass.
struct SeasonPassAboutToEndReminderConfig {
    int MinimumStage = 0;  // the first one is 0
    int MaximumTimes = 0;
    int DaysBeforeEndToStartShowingView = 0;
    int MinimumHoursGapBetweenViews = 0;

    static void Describe(auto& type) {
        using Config = SeasonPassAboutToEndReminderConfig;
        type.Json("minimumStage", &Config::MinimumStage).Json("maximumTimes", &Config::MaximumTimes);
        type.Json("daysBeforeEndToStartShowingView", &Config::DaysBeforeEndToStartShowingView);
        type.Json("minimumHoursGap", &Config::MinimumHoursGapBetweenViews);
    }
};
struct SeasonPassTargetedStagesReminderConfig {
    std::vector<int> TargetStagesToShowReminder;  // counted from 1, whatever their numbers
    static void Describe(auto& type) {
        type.Json("targetStagesToShowReminder", &SeasonPassTargetedStagesReminderConfig::TargetStagesToShowReminder);
    }
};

struct SeasonPassRewardPromotionConfig {
    std::string PromotedRewardIdentifier;  // a special one
    static void Describe(auto& type) {
        type.Json("promotedRewardIdentifier", &SeasonPassRewardPromotionConfig::PromotedRewardIdentifier);
    }
};

// When the main view opens by itself, once after each start of the game.
struct SeasonPassMainViewContextConfig {
    bool ShowMainViewOnAppLaunchUnclaimedRewards = false;  // if something can be claimed
    bool ShowMainViewOnAppLaunchNonPurchaser = false;      // if the player hasn't bought the pass

    static void Describe(auto& type) {
        using Config = SeasonPassMainViewContextConfig;
        type.Json("showMainViewOnAppLaunchUnclaimedRewards", &Config::ShowMainViewOnAppLaunchUnclaimedRewards);
        type.Json("showMainViewOnAppLaunchNonPurchaser", &Config::ShowMainViewOnAppLaunchNonPurchaser);
    }
};

struct SeasonPassMetadata : FeatureMetaData {
    std::string SeasonId;    // no other season has it
    std::string SeasonName;  // a text that is translated
    ::SeasonPassIAPConfig SeasonPassIAPConfig;
    ::SeasonPassExtraStagesPurchaseConfig SeasonPassExtraStagesPurchaseConfig;
    ::SeasonPassAboutToEndReminderConfig SeasonPassAboutToEndReminderConfig;
    ::SeasonPassTargetedStagesReminderConfig SeasonPassTargetedStagesReminderConfig;
    ::SeasonPassRewardPromotionConfig SeasonPassRewardPromotionConfig;
    ::SeasonPassMainViewContextConfig SeasonPassMainViewContextConfig;
    std::vector<SeasonPassRewardsConfig> Rewards;  // the stages

    const std::string& GetIAPIdentifier() const { return SeasonPassIAPConfig.IAPIdentifier; }
    const std::string& GetPromotionRewardIdentifier() const {
        return SeasonPassRewardPromotionConfig.PromotedRewardIdentifier;
    }
    // The stage with this number, or null.
    const SeasonPassRewardsConfig* FindStage(int number) const;
    int FirstNumber() const { return Rewards.empty() ? 1 : Rewards.front().Stage; }
    int PositionOf(const SeasonPassRewardsConfig& stage) const { return stage.Stage - FirstNumber(); }
    int PositionReached(int points) const;  // of the last stage for which these are enough
    bool HasPremiumRewards() const;         // without them there is no pass to buy
    int TotalPoints() const { return Rewards.empty() ? 0 : Rewards.back().Points; }
    // The inventory notes the rewards of a stage as a present with this id.
    std::string PresentId(SeasonPassRewardsCategoryEnum category, int stage) const {
        return fmt::format("{}/{}/{}", SeasonId, NameOf(category), stage);
    }
    // Stages 1, 2, 3, ... or 0, 1, 2, ... whose points rise from 0, and rewards of at least one of something. Others
    // don't begin.
    bool IsSound() const;

    static void Describe(auto& type) {
        using Data = SeasonPassMetadata;
        type.Json("seasonId", &Data::SeasonId).Json("seasonName", &Data::SeasonName);
        type.Json("iap", &Data::SeasonPassIAPConfig);
        type.Json("extraStagesPurchase", &Data::SeasonPassExtraStagesPurchaseConfig);
        type.Json("aboutToEndReminder", &Data::SeasonPassAboutToEndReminderConfig);
        type.Json("targetedStagesReminder", &Data::SeasonPassTargetedStagesReminderConfig);
        type.Json("rewardPromotion", &Data::SeasonPassRewardPromotionConfig);
        type.Json("mainViewContext", &Data::SeasonPassMainViewContextConfig).Json("rewards", &Data::Rewards);
    }
};

// ---- What the player has reached. Joining with another device replaces these records: don't keep one over a wait.

struct SeasonPassInstanceCustomData final : FeatureInstanceCustomData {
    int AccumulatedPoints = 0;                                                   // without those of its tickets
    std::vector<int> FreeRewardsStagesCollected, PremiumRewardsStagesCollected;  // numbers of stages
    bool SeasonPassPurchased = false;
    DateTime AboutToEndViewShownTimestamp = DateTime::FromUnixSeconds(0);  // 1970: never
    bool HasSeenIntroView = false;
    int NumberOfTimesAboutToEndReminderShown = 0;
    int HighestStageReminderShownFor = -1;
    bool MainViewShownForCurrentFeatureInstance = false;

    static void Describe(auto& type) {
        using Data = SeasonPassInstanceCustomData;
        type.template Extends<FeatureInstanceCustomData>().Json("ap", &Data::AccumulatedPoints);
        type.Json("frsc", &Data::FreeRewardsStagesCollected).Json("prsc", &Data::PremiumRewardsStagesCollected);
        type.Json("spp", &Data::SeasonPassPurchased).Json("atest", &Data::AboutToEndViewShownTimestamp);
        type.Json("ist", &Data::HasSeenIntroView).Json("notatevs", &Data::NumberOfTimesAboutToEndReminderShown);
        type.Json("hsrsf", &Data::HighestStageReminderShownFor);
        type.Json("mvsfcfi", &Data::MainViewShownForCurrentFeatureInstance);
    }
};

struct SeasonPassUnclaimedRewardsData {
    SeasonPassRewards UnclaimedFreeRewards, UnclaimedPremiumRewards;
    static void Describe(auto& type) {
        type.Json("ufr", &SeasonPassUnclaimedRewardsData::UnclaimedFreeRewards)
            .Json("upr", &SeasonPassUnclaimedRewardsData::UnclaimedPremiumRewards);
    }
};
// A pass that was paid, or sent by the support.
struct SeasonPassTicket {
    std::string OpenedSeason;  // id of its instance ("spring-1"); empty while it waits for the next one
    std::string SeasonId;      // of the same season, which may be planned again under another id
    int Points = 0;            // that came with it
    std::string Product;       // named in full; what it brings besides is only known in a season

    static void Describe(auto& type) {
        type.Json("season", &SeasonPassTicket::OpenedSeason).Json("points", &SeasonPassTicket::Points);
        type.Json("product", &SeasonPassTicket::Product).Json("seasonId", &SeasonPassTicket::SeasonId);
    }
};
struct SeasonPassTypeCustomData final : FeatureTypeCustomData {
    std::map<std::string, SeasonPassUnclaimedRewardsData> UnclaimedRewardsPerSeason;  // by SeasonId
    // The tickets by their payments. Each payment opens one season, whichever device it arrives on.
    std::map<std::string, SeasonPassTicket> Tickets;

    static void Describe(auto& type) {
        type.template Extends<FeatureTypeCustomData>()
            .Json("urps", &SeasonPassTypeCustomData::UnclaimedRewardsPerSeason)
            .Json("tickets", &SeasonPassTypeCustomData::Tickets);
    }
};

// ---- The configuration

struct SeasonPassConfig {
    struct PointsPerLevelAttempt {
        std::string Id;
        int LevelAttempt = 0;  // more attempts than the table has give what its last one gives
        int Points = 0;
        static void Describe(auto& type) {
            type.Json("Id", &PointsPerLevelAttempt::Id).Json("LevelAttempt", &PointsPerLevelAttempt::LevelAttempt);
            type.Json("Points", &PointsPerLevelAttempt::Points);
        }
    };
    bool FeatureEnabled = false;
    int LevelRequired = 0;  // human number of the farthest level that is open
    bool TutorialEnabled = false;
    int NumberOfLivesAfterSeasonPassPurchase = 0;  // for as long as the season runs
    std::vector<PointsPerLevelAttempt> PointsPerLevelAttemptForRegularLevels, PointsPerLevelAttemptForHardLevels;

    int GetPoints(int attempt, bool isHard) const;  // for the first victory at a level

    static void Describe(auto& type) {
        using Config = SeasonPassConfig;
        type.With(ConfigProvider{"SeasonPassConfig"}).Json("Enabled", &Config::FeatureEnabled);
        type.Json("LevelRequiredToUnlock", &Config::LevelRequired).Json("TutorialEnabled", &Config::TutorialEnabled);
        type.Json("NumberOfLivesAfterSeasonPassPurchase", &Config::NumberOfLivesAfterSeasonPassPurchase);
        type.Json("PointsPerLevelAttemptForRegularLevels", &Config::PointsPerLevelAttemptForRegularLevels);
        type.Json("PointsPerLevelAttemptForHardLevels", &Config::PointsPerLevelAttemptForHardLevels);
    }
};
