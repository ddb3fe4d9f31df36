#include "game/boot/BootList.h"

#include "accounts/AccountSystemBuilder.h"
#include "accounts/AppRequests.h"
#include "accounts/AppleSignin.h"
#include "accounts/AppleSigninSystemBuilder.h"
#include "accounts/AppleSynchronizationSystemBuilder.h"
#include "accounts/Authentication.h"
#include "accounts/FacebookAppRequestsSystemBuilder.h"
#include "accounts/FacebookPortraitsSystemBuilder.h"
#include "accounts/FacebookSynchronizationSystemBuilder.h"
#include "accounts/FacebookSystemBuilder.h"
#include "accounts/PlatformAuthenticationSystemBuilder.h"
#include "accounts/Portraits.h"
#include "accounts/SocialAccount.h"
#include "accounts/UserSettingsProviderSystemBuilder.h"
#include "ads/AdNetworkSystemBuilder.h"
#include "ads/AdsSystemBuilder.h"
#include "ads/CrossPromotion.h"
#include "ads/CrossPromotionSystemBuilder.h"
#include "ads/InterstitialAdUnits.h"
#include "ads/InterstitialsAbTestSystemBuilder.h"
#include "ads/PlacementSystemBuilder.h"
#include "ads/Placements.h"
#include "analytics/AppCenterCrashesSystemBuilder.h"
#include "analytics/Attribution.h"
#include "analytics/AttributionSystemBuilder.h"
#include "analytics/CrashReporting.h"
#include "analytics/ExternalAnalytics.h"
#include "analytics/ExternalAnalyticsProgressionEventsClientSystemBuilder.h"
#include "analytics/ExternalAnalyticsProgressionEventsSystemBuilder.h"
#include "analytics/ExternalAnalyticsSystemBuilder.h"
#include "analytics/GameAnalytics.h"
#include "analytics/InstallIdSystemBuilder.h"
#include "analytics/InstallTimeTrackingSystemBuilder.h"
#include "analytics/MeasurementPartners.h"
#include "analytics/MobileMeasurementPartnerSystemBuilder.h"
#include "analytics/ProgressionEvents.h"
#include "analytics/PuzzleCoreCommonAnalyticsSystemBuilder.h"
#include "analytics/Tooltips.h"
#include "analytics/TooltipsSystemBuilder.h"
#include "analytics/VantrelAnalytics.h"
#include "analytics/VantrelAnalyticsSystemBuilder.h"
#include "boot/BuilderOf.h"
#include "boot/DebuggingToolsClientSystemBuilder.h"
#include "boot/GameEventsSystemBuilder.h"
#include "boot/OnDeviceConsoleSystemBuilder.h"
#include "boot/PuzzleCoreCommonSystemBuilder.h"
#include "boot/RuntimeConsole.h"
#include "boot/TimeChecking.h"
#include "cloud/backup/UserSettingsBackup.h"
#include "cloud/backup/UserSettingsBackupSystemBuilder.h"
#include "cloud/client/TimeTracking.h"
#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/client/VantrelCloudSystemBuilder.h"
#include "cloud/client/VantrelRequest.h"
#include "cloud/client/VantrelRequestDiagnosticsSystemBuilder.h"
#include "cloud/client/VantrelRequestSystemBuilder.h"
#include "cloud/sync/AbTestSystemBuilder.h"
#include "cloud/sync/AbTests.h"
#include "cloud/sync/CloudConfigurationSystemBuilder.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/CloudSynchronizableSystemBuilder.h"
#include "cloud/sync/CloudSynchronizationHandler.h"
#include "cloud/sync/CloudSynchronizationHandlerSystemBuilder.h"
#include "cloud/sync/DeviceSynchronization.h"
#include "cloud/sync/DeviceSynchronizationSystemBuilder.h"
#include "cloud/sync/ExternalAccounts.h"
#include "cloud/sync/ExternalAccountsSynchronizationSystemBuilder.h"
#include "cloud/sync/FriendsSynchronization.h"
#include "cloud/sync/FriendsSynchronizationSystemBuilder.h"
#include "cloud/sync/Leaderboards.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/PresentPlayerSystemBuilder.h"
#include "cloud/sync/ProfileSynchronization.h"
#include "cloud/sync/ProfileSynchronizationSystemBuilder.h"
#include "cloud/sync/PuzzleCloudSystemBuilder.h"
#include "cloud/sync/UserSettingsSystemBuilder.h"
#include "cloud/sync/UserSynchronization.h"
#include "cloud/sync/UserSynchronizationSystemBuilder.h"
#include "content/AutomaticAssetBundles.h"
#include "content/AutomaticAssetBundlesSystemBuilder.h"
#include "content/ContentSystemBuilders.h"
#include "content/DeviceTier.h"
#include "content/TieredPerformanceSystemBuilder.h"
#include "content/ViewAssetBundles.h"
#include "content/ViewAssetBundlesSystemBuilder.h"
#include "game/boot/UserSettingsInitialization.h"
#include "game/standins/OfflineAdNetwork.h"
#include "game/standins/OfflineSocialNetwork.h"
#include "game/standins/OfflineStore.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/BoostersForSagaSystemBuilder.h"
#include "inventory/GameItems.h"
#include "inventory/GameItemsSystemBuilder.h"
#include "inventory/ILivesManager.h"
#include "inventory/InventorySystemBuilder.h"
#include "inventory/LivesSystemBuilder.h"
#include "inventory/RewardFlows.h"
#include "inventory/RewardsFactorySystemBuilder.h"
#include "levelplay/flow/PreGameBoosters.h"
#include "levelplay/flow/QXDBoostersSystemBuilder.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseSystemBuilder.h"
#include "levels/MainLevelsSystemBuilder.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/endless/EndlessChallengeSystemBuilder.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/eventmaps/DailyQuestSystemBuilder.h"
#include "liveops/eventmaps/OneLifeChallenge.h"
#include "liveops/eventmaps/OneLifeChallengeSystemBuilder.h"
#include "liveops/eventmaps/SlidesAndLadders.h"
#include "liveops/eventmaps/SlidesAndLaddersSystemBuilder.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/eventmaps/TreasureHuntSystemBuilder.h"
#include "liveops/features/FeatureManagerProviderSystemBuilder.h"
#include "liveops/features/FeatureManagerSystemBuilder.h"
#include "liveops/features/LevelReleaseSystemBuilder.h"
#include "liveops/features/LiveVersion.h"
#include "liveops/features/LiveVersionSystemBuilder.h"
#include "liveops/features/PrerequisiteClientSystemBuilder.h"
#include "liveops/features/PrerequisitesSystemBuilder.h"
#include "liveops/leveldash/LevelDash.h"
#include "liveops/leveldash/LevelDashSystemBuilder.h"
#include "liveops/mapevents/EngagementRewards.h"
#include "liveops/mapevents/EngagementRewardsSystemBuilder.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "liveops/mapevents/FindTheDifferenceSystemBuilder.h"
#include "liveops/mapevents/HardLevels.h"
#include "liveops/mapevents/HardLevelsSystemBuilder.h"
#include "liveops/mapevents/LevelRush.h"
#include "liveops/mapevents/LevelRushSystemBuilder.h"
#include "liveops/mapevents/ReengagementReward.h"
#include "liveops/mapevents/ReengagementRewardSystemBuilder.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/BonusDropSystemBuilder.h"
#include "liveops/offers/HotStreakManager.h"
#include "liveops/offers/HotStreakSystemBuilder.h"
#include "liveops/offers/PiggyBankSystemBuilder.h"
#include "liveops/offers/SpecialOffers.h"
#include "liveops/offers/SpecialOffersSystemBuilder.h"
#include "liveops/offers/VipManager.h"
#include "liveops/offers/VipSystemBuilder.h"
#include "liveops/seasonpass/SeasonPass.h"
#include "liveops/seasonpass/SeasonPassSystemBuilder.h"
#include "liveops/surveys/SurveyPopup.h"
#include "liveops/surveys/SurveySystemBuilder.h"
#include "liveops/tournaments/StarTournament.h"
#include "liveops/tournaments/StarTournamentSystemBuilder.h"
#include "liveops/tournaments/TournamentSystemBuilder.h"
#include "lobby/Achievements.h"
#include "lobby/AchievementsSystemBuilder.h"
#include "map/AdsForSagaGameSystemBuilder.h"
#include "map/GateManager.h"
#include "map/GateSystemBuilder.h"
#include "map/MapFlow.h"
#include "map/MapSystemBuilder.h"
#include "map/SideMapButtons.h"
#include "map/SideMapButtonsSystemBuilder.h"
#include "notifications/AskForNotificationSystemBuilder.h"
#include "notifications/DeepLinkingSystemBuilder.h"
#include "notifications/DeepLinks.h"
#include "notifications/LocalNotificationsSystemBuilder.h"
#include "notifications/PushServiceSystemBuilder.h"
#include "platform/AppStoreLauncherSystemBuilder.h"
#include "platform/BuildProperties.h"
#include "platform/BuildSupportSystemBuilder.h"
#include "platform/ConfigurationSystemBuilder.h"
#include "platform/GameSessionSystemBuilder.h"
#include "platform/GameSessions.h"
#include "platform/MapPopups.h"
#include "platform/MapPopupsSystemBuilder.h"
#include "platform/PlatformSystemBuilders.h"
#include "platform/StoreLauncher.h"
#include "presentation/AudioClientSystemBuilder.h"
#include "presentation/MusicSystemBuilder.h"
#include "presentation/ViewTutorials.h"
#include "presentation/ViewTutorialsSystemBuilder.h"
#include "privacy/AgeInfoManager.h"
#include "privacy/AgeInfoManagerSystemBuilder.h"
#include "privacy/AppTrackingSystemBuilder.h"
#include "privacy/PersonalData.h"
#include "privacy/PersonalDataSystemBuilder.h"
#include "privacy/PlayerConsentSystemBuilder.h"
#include "privacy/PlayerConsents.h"
#include "shop/IShop.h"
#include "shop/InAppPurchaseSystemBuilder.h"
#include "shop/PayingUserProvider.h"
#include "shop/PayingUserProviderSystemBuilder.h"
#include "shop/ShopItemPurchasingSystemBuilder.h"
#include "shop/ShopManagerSystemBuilder.h"
#include "shop/ShopViewHelper.h"
#include "shop/ShopViewsSystemBuilder.h"
#include "support/UserSupport.h"
#include "support/UserSupportSystemBuilder.h"
#include "ui/ClientCheats.h"
#include "ui/ClientCheatsSystemBuilder.h"
#include "ui/UiSystemBuilders.h"
#include "ui/ViewFrameworkForZarfUISystemBuilder.h"
#include "ui/ViewPresentation.h"

namespace {

template <class... Builders>
std::vector<BuilderInfo> ListOf() {
    return {BuilderOf<Builders>()...};
}

}  // namespace

std::vector<BuilderInfo> GetTypesToBoot() {
    // One a line, so that several people can add theirs.
    // clang-format off
    return ListOf<
        AbTestSystemBuilder,
        InstallIdSystemBuilder,
        AccountSystemBuilder,
        AchievementsSystemBuilder,
        AdManagerSystemBuilder,
        AdsForSagaGameSystemBuilder,
        AdsSystemBuilder,
        AppCenterCrashesSystemBuilder,
        AppleSigninSystemBuilder,
        AppleSynchronizationSystemBuilder,
        AppStoreLauncherSystemBuilder,
        AskForNotificationSystemBuilder,
        AssetBundleSystemBuilder,
        AudioClientSystemBuilder,
        BoostersForSagaSystemBuilder,
        BuildSupportSystemBuilder,
        ClientCheatsSystemBuilder,
        CloudSynchronizableSystemBuilder,
        CloudConfigurationSystemBuilder,
        CloudSynchronizationHandlerSystemBuilder,
        ConfigurationSystemBuilder,
        CrossPromotionProviderSystemBuidler,
        CrossPromotionSystemBuilder,
        DebuggingToolsClientSystemBuilder,
        DeviceSynchronizationSystemBuilder,
        ExternalAccountsSynchronizationSystemBuilder,
        FacebookAppRequestsSystemBuilder,
        FacebookPortraitsSystemBuilder,
        FacebookSynchronizationSystemBuilder,
        FacebookSystemBuilder,
        FeatureManagerProviderSystemBuilder,
        FeatureManagerSystemBuilder,
        FriendsSynchronizationSystemBuilder,
        GameEventsSystemBuilder,
        GameSessionSystemBuilder,
        GateSystemBuilder,
        InAppPurchaseSystemBuilder,
        InstallTimeTrackingSystemBuilder,
        InventorySystemBuilder,
        LevelDatabaseSystemBuilder,
        LivesSystemBuilder,
        LiveVersionSystemBuilder,
        LocalizationSystemBuilder,
        MainLevelsSystemBuilder,
        ManagedAssetBundleSystemBuilder,
        MapPopupsSystemBuilder,
        MapSystemBuilder,
        MusicSystemBuilder,
        ZarfUISystemBuilder,
        ZarfUIViewsInitializationSystemBuilder,
        PushServiceSystemBuilder,
        PayingUserProviderSystemBuilder,
        PiggyBankClientSystemBuilder,
        PiggyBankSystemBuilder,
        PlacementSystemBuilder,
        PlatformAuthenticationSystemBuilder,
        PrerequisiteClientSystemBuilder,
        PrerequisitesSystemBuilder,
        PresentPlayerSystemBuilder,
        ProfileSynchronizationSystemBuilder,
        PuzzleCloudSystemBuilder,
        PuzzleCoreCommonSystemBuilder,
        PuzzleCoreCommonAnalyticsSystemBuilder,
        RewardsFactorySystemBuilder,
        GlimvaleUISystemBuilder,
        ShopManagerSystemBuilder,
        ShopViewsSystemBuilder,
        SideMapButtonsSystemBuilder,
        QXDBoostersSystemBuilder,
        StarTournamentSystemBuilder,
        SystemInfoHelperSystemBuilder,
        VantrelAnalyticsSystemBuilder,
        TieredPerformanceSystemBuilder,
        ExternalAnalyticsSystemBuilder,
        VantrelCloudSystemBuilder,
        VantrelRequestDiagnosticsSystemBuilder,
        VantrelRequestSystemBuilder,
        TimeTrackingSystemBuilder,
        TooltipsSystemBuilder,
        OnDeviceConsoleSystemBuilder,
        TournamentSystemBuilder,
        UrlCachingSystemBuilder,
        UserSettingsBackupSystemBuilder,
        UserSettingsInitializationSystemBuilder,
        UserSettingsSystemBuilder,
        UserSupportSystemBuilder,
        UserSynchronizationSystemBuilder,
        ViewTutorialsSystemBuilder,
        AppTrackingSystemBuilder,
        PlayerConsentSystemBuilder,
        AgeInfoManagerSystemBuilder,
        ReengagementRewardSystemBuilder,
        AutomaticAssetBundlesSystemBuilder,
        LocalNotificationsSystemBuilder,
        MobileMeasurementPartnerSystemBuilder,
        AttributionSystemBuilder,
        ShopItemPurchasing::ShopItemPurchasingSystemBuilder,
        GameItemsSystemBuilder,
        SpecialOffersSystemBuilder,
        SeasonPassSystemBuilder,
        BonusDropSystemBuilder,
        HotStreakSystemBuilder,
        LevelDashSystemBuilder,
        EndlessChallengeSystemBuilder,
        LevelRushSystemBuilder,
        VipSystemBuilder,
        SurveySystemBuilder,
        TreasureHuntSystemBuilder,
        SlidesAndLaddersSystemBuilder,
        OneLifeChallengeSystemBuilder,
        DailyQuestSystemBuilder,
        ExternalAnalyticsProgressionEventsClientSystemBuilder,
        ExternalAnalyticsProgressionEventsSystemBuilder,
        InterstitialsAbTestSystemBuilder,
        HardLevelsSystemBuilder,
        FindTheDifferenceSystemBuilder,
        LevelReleaseSystemBuilder,
        DeepLinkingSystemBuilder,
        EngagementRewardsSystemBuilder,
        PersonalDataSystemBuilder,
        ViewAssetBundlesSystemBuilder,
        UserSettingsProviderSystemBuilder,
        ViewFrameworkForZarfUISystemBuilder,
        OfflineAdNetworkSystemBuilder,
        OfflineSocialNetworkSystemBuilder,
        OfflineStoreBillingSystemBuilder,
        AdNetworkSystemBuilder>();
    // clang-format on
}
