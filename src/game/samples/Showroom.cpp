#include "game/samples/Showroom.h"

#include "accounts/SendLivesAtStartManager.h"
#include "ads/PretendVideos.h"
#include "analytics/GameAnalytics.h"
#include "boot/GameEventsSystemBuilder.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/render/Camera.h"
#include "game/samples/FriendsSamples.h"
#include "game/samples/GiftsGallery.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/ILivesManager.h"
#include "inventory/InventorySystemBuilder.h"
#include "levelplay/flow/PreGameBoosters.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/MainProgressionManager.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/VipManager.h"
#include "lobby/Achievements.h"
#include "map/GateManager.h"
#include "map/LikeUsManager.h"
#include "platform/L.h"
#include "platform/PlatformSystemBuilders.h"
#include "platform/SystemInfo.h"
#include "presentation/AudioClientSystemBuilder.h"
#include "presentation/EffectPool.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/PretendPurchases.h"
#include "shop/ShopManagerSystemBuilder.h"
#include "shop/ShopViewHelper.h"
#include "ui/ShowTemplate.h"
#include "ui/UIViewManager.h"

Showroom::Showroom(const std::filesystem::path& dataFolder) {
    SystemInfoHelper::SetFacts(DeviceFacts::Read(dataFolder));
    LocalizationSystemBuilder(
        std::make_shared<StringFormattingOptions>(StringFormattingOptions{.thousandSeparatorOverride = ' '}))
        .Build();
    EffectPool::Instance().Preload();

    VantrelPlayerPrefs::SetGameSecret({});  // no file is open: they are forgotten with the program
    const auto lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    const auto timers = TimeTrackingSystemBuilder(lifeCycle).Build();
    repository.Register(timers.timeTracker);
    const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    repository.Register<IUserSettings>(settings);
    const auto context = repository.Register(std::make_shared<AnalyticsContext>());
    const auto [inventory, unlimitedItems] =
        InventorySystemBuilder(settings, std::make_shared<AnalyticsMemory>(), std::make_shared<ExternalAnalytics>(),
                               context, timers.timeTracker, std::make_shared<UnlimitedItemsProvider>())
            .Build();
    for (const InventoryItem& item : InventoryItem::All()) inventory->SetAmount(item, 2, {});
    inventory->SetAmount(InventoryItem::Coin, 1250, {});
    const auto configuration = std::make_shared<ConfigurationRepository>(
        Resources::LoadBytes("Configuration/configuration.json").value_or("{}"));
    repository.Register(
        LivesSystemBuilder(lifeCycle, inventory, timers.timeTracker, configuration).Build().livesManager);
    repository.Register(AudioClientSystemBuilder().Build().audioManager);
    repository.Register(inventory);
    repository.Register(unlimitedItems);
    const auto shop = repository.Register(
        ShopManagerSystemBuilder(std::make_shared<ShopManagerInterface>(), settings, inventory, configuration)
            .Build()
            .shopManager);
    const auto store =
        std::make_shared<InAppPurchase::PretendPurchases>(*configuration->GetConfig<InAppPurchase::IAPConfig>());
    const auto system = repository.Register(
        std::make_shared<ShopSystem>(ShopSystem{.shopManager = shop,
                                                .inventory = inventory,
                                                .store = store,
                                                .products = store->products,
                                                .purchaseFlowFactory = store,
                                                .config = configuration->GetConfig<ShopConfig>(),
                                                .videos = std::make_shared<PretendVideos>()}));
    repository.Register<IShopViewHelper>(std::make_shared<ShopViewHelper>(system));
    StandAtGate(settings, inventory, configuration);
    repository.Register<IConfigurationManager>(configuration);
    ShowFeats(settings, configuration);
    repository.Register(
        BoostersForSagaSystemBuilder(inventory, settings, repository.Get<IMainProgression>()).Build().boostersForSaga);
    repository.Register(std::make_shared<BonusDropManager>(
        inventory, repository.Get<IBoostersForSaga>(), repository.Get<IMainProgression>(), settings, configuration));
    repository.Register<IVip>(repository.Register(
        std::make_shared<VipManager>(settings, configuration, repository.Get<IMainProgression>(), *shop)));
    const auto streak = repository.Register(std::make_shared<PretendHotStreak>());
    streak->standing.tiers = configuration->GetConfig<HotStreakConfig>()->Tiers;
    repository.Register<IHotStreak>(streak);
    repository.Register(QXDBoostersSystemBuilder(configuration).Build().preGameBoosters);
    MakeSampleFriends(9).Register(repository);
    repository.Register(std::make_shared<SendLivesAtStartManager>(configuration));
    repository.Register(std::make_shared<LikeUsManager>(
        std::make_shared<ConfigurationRepository>(R"({"SocialConfig": {"FacebookNormalUrl": "https://cats.example",
            "FacebookRewards": {"Rewards": [{"Type": "Coin", "Amount": 40}, {"Type": "BoosterShield", "Amount": 1}]}}})"),
        settings, inventory));
    lifeCycle->BootWasCompleted();
}

// The first one, with a key that has just come.
void Showroom::StandAtGate(std::shared_ptr<IUserSettings> settings, std::shared_ptr<IInventoryManager> inventory,
                           std::shared_ptr<IConfigurationManager> configuration) {
    const auto progression = repository.Register<IMainProgression>(
        std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>()));
    const auto database = progression->GetDatabase();
    int gate = 0;
    while (database && gate < database->NumberOfAvailableLevels() && database->GetGateIndex(gate) < 0) ++gate;
    progression->Developer_CompleteLevels(gate - 1, 2, false);
    const auto gates =
        repository.Register(std::make_shared<GateManager>(progression, configuration, settings, inventory));
    for (const char* from : {"Mia", "Leo"}) gates->AddKey(from);
}

// Some are done, some were claimed, and others are on their way.
void Showroom::ShowFeats(std::shared_ptr<IUserSettings> settings,
                         std::shared_ptr<IConfigurationManager> configuration) {
    const auto events = repository.Register(GameEventsSystemBuilder().Build().gameEventManager);
    const auto manager = std::make_shared<AchievementsManager>(
        *events, std::make_shared<AchievementsHelper>(), ConfigGetter<AchievementsConfig>(configuration), settings);
    auto& state = settings->GetSettings<AchievementsManager::PersistableState>();
    for (int i = 0; const auto& achievement : manager->GetAllAchievements()) {
        const int step = i++ % 7;
        if (achievement->thresholdType != AchievementAsset::ThresholdType::ValueInSingleEventExact)
            state.SetProgress(achievement->Id(), achievement->objectiveThreshold * step / 5);
        if (step == 6) state.SetClaimed(achievement->Id());
    }
    repository.Register<IAchievementsManager>(manager);
}

bool Showroom::Show(const std::string& path) {
    const auto localize = [](const std::string& text) { return L::Get(text); };
    if (path != "UI/ShopView") return ShowTemplate(path, localize);
    // Its shelves are filled by who opens it.
    SceneObject::Create("Camera").Add<Camera>().cullingMask = 1;
    UIViewManager::CreateInstance(localize);
    ManagerRepository::Get<IShopViewHelper>()->ShowShopView(0);
    return true;
}
