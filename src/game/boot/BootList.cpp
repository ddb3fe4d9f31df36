#include "game/boot/BootList.h"

#include "accounts/AccountSystemBuilder.h"
#include "accounts/AppRequests.h"
#include "accounts/AppleSignin.h"
#include "accounts/Authentication.h"
#include "accounts/Portraits.h"
#include "accounts/SocialAccount.h"
#include "accounts/UserSettingsProviderSystemBuilder.h"
#include "ads/AdNetworkSystemBuilder.h"
#include "ads/AdsSystemBuilder.h"
#include "ads/CrossPromotion.h"
#include "ads/InterstitialAdUnits.h"
#include "ads/Placements.h"
#include "analytics/Attribution.h"
#include "analytics/CrashReporting.h"
#include "analytics/ExternalAnalytics.h"
#include "analytics/GameAnalytics.h"
#include "analytics/MeasurementPartners.h"
#include "analytics/ProgressionEvents.h"
#include "analytics/Tooltips.h"
#include "analytics/VantrelAnalytics.h"
#include "boot/GameEventsSystemBuilder.h"
#include "boot/PuzzleCoreCommonSystemBuilder.h"
#include "boot/RuntimeConsole.h"
#include "boot/TimeChecking.h"
#include "cloud/backup/UserSettingsBackup.h"
#include "cloud/client/RequestDiagnostics.h"
#include "cloud/client/TimeTracking.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/client/VantrelRequest.h"
#include "cloud/sync/AbTests.h"
#include "cloud/sync/CloudConfiguration.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/CloudSynchronizationHandler.h"
#include "cloud/sync/DeviceSynchronization.h"
#include "cloud/sync/ExternalAccounts.h"
#include "cloud/sync/FriendsSynchronization.h"
#include "cloud/sync/Leaderboards.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/ProfileSynchronization.h"
#include "cloud/sync/UserSettingsSystemBuilder.h"
#include "cloud/sync/UserSynchronization.h"
#include "content/AutomaticAssetBundles.h"
#include "content/ContentSystemBuilders.h"
#include "content/DeviceTier.h"
#include "content/ViewAssetBundles.h"
#include "game/boot/UserSettingsInitialization.h"
#include "game/standins/OfflineAdNetwork.h"
#include "game/standins/OfflineSocialNetwork.h"
#include "game/standins/OfflineStore.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/GameItems.h"
#include "inventory/ILivesManager.h"
#include "inventory/InventorySystemBuilder.h"
#include "inventory/RewardFlows.h"
#include "levelplay/flow/PreGameBoosters.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseSystemBuilder.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/eventmaps/OneLifeChallenge.h"
#include "liveops/eventmaps/SlidesAndLadders.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/features/FeatureManagerSystemBuilder.h"
#include "liveops/features/LevelRelease.h"
#include "liveops/features/LiveVersion.h"
#include "liveops/leveldash/LevelDash.h"
#include "liveops/mapevents/EngagementRewards.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "liveops/mapevents/HardLevels.h"
#include "liveops/mapevents/LevelRush.h"
#include "liveops/mapevents/ReengagementReward.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/HotStreakManager.h"
#include "liveops/offers/PiggyBankSystemBuilder.h"
#include "liveops/offers/SpecialOffers.h"
#include "liveops/offers/VipManager.h"
#include "liveops/seasonpass/SeasonPass.h"
#include "liveops/surveys/SurveyPopup.h"
#include "liveops/tournaments/RankedTournament.h"
#include "liveops/tournaments/StarTournament.h"
#include "lobby/Achievements.h"
#include "map/AdsForSagaGame.h"
#include "map/GateManager.h"
#include "map/MapFlow.h"
#include "map/SideMapButtons.h"
#include "notifications/AskForNotifications.h"
#include "notifications/DeepLinks.h"
#include "notifications/LocalNotificationsSystemBuilder.h"
#include "notifications/PushServiceSystemBuilder.h"
#include "platform/BuildProperties.h"
#include "platform/GameSessions.h"
#include "platform/MapPopups.h"
#include "platform/PlatformSystemBuilders.h"
#include "platform/StoreLauncher.h"
#include "presentation/AudioClientSystemBuilder.h"
#include "presentation/MusicSystemBuilder.h"
#include "presentation/ViewTutorials.h"
#include "privacy/AgeInfoManager.h"
#include "privacy/AppTracking.h"
#include "privacy/PersonalData.h"
#include "privacy/PlayerConsents.h"
#include "shop/IShop.h"
#include "shop/InAppPurchaseSystemBuilder.h"
#include "shop/PayingUserProvider.h"
#include "shop/ShopManagerSystemBuilder.h"
#include "shop/ShopViewHelper.h"
#include "support/UserSupport.h"
#include "ui/ClientCheats.h"
#include "ui/UiSystemBuilders.h"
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
