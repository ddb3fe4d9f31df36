#include "game/samples/Showroom.h"

#include "accounts/SendLivesAtStartManager.h"
#include "ads/PretendVideos.h"
#include "ads/rules/InterstitialPresenter.h"
#include "analytics/GameAnalytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/FlowStack.h"
#include "cloud/client/TimeTracking.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/render/Camera.h"
#include "game/boot/BootList.h"
#include "game/boot/InitializationObjects.h"
#include "game/samples/FriendsSamples.h"
#include "game/samples/GiftsGallery.h"
#include "game/samples/ShowFromGallery.h"
#include "game/samples/TournamentSample.h"
#include "game/samples/ViewSamples.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/ILivesManager.h"
#include "inventory/IRewardTarget.h"
#include "inventory/IUnlimitedItems.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/flow/PreGameBoosters.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/features/NoFeatureAssets.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/VipManager.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "lobby/Achievements.h"
#include "map/EventEntrance.h"
#include "map/GateManager.h"
#include "map/LikeUsManager.h"
#include "map/NotificationManager.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "presentation/EffectPool.h"
#include "presentation/IAudioManager.h"
#include "shop/PretendPurchases.h"
#include "shop/ShopViewHelper.h"
#include "ui/ShowTemplate.h"
#include "ui/UIViewManager.h"

namespace {

template <class T>
using Argument = DIContainer::Argument<T>;

// There is no other place to go to from here.
struct NoWayOut final : IFlowStack {
    std::shared_ptr<IFlow> Top() const override { return nullptr; }
    void Push(std::shared_ptr<IFlow>) override {}
    Routine PushAndWait(std::shared_ptr<IFlow>) override { co_return; }
    const std::vector<std::shared_ptr<IFlow>>& TraverseStack() const override { return none; }
    void TerminateAll() override {}
    std::vector<std::shared_ptr<IFlow>> none;
};

void FillPockets(std::shared_ptr<IInventoryManager> inventory) {
    for (const InventoryItem& item : InventoryItem::All()) {
        const bool isTime = item.Text().ends_with("_Unlimited");  // two seconds of it would be over at once
        inventory->SetAmount(item, isTime ? 0 : 2, {});
    }
    inventory->SetAmount(InventoryItem::Coin, 1250, {});
}

// The first one, with a key that has just come.
void StandAtGate(std::shared_ptr<IMainProgression> progression, std::shared_ptr<GateManager> gates) {
    const auto database = progression->GetDatabase();
    int gate = 0;
    while (database && gate < database->NumberOfAvailableLevels() && database->GetGateIndex(gate) < 0) ++gate;
    progression->Developer_CompleteLevels(gate - 1, 2, false);
    for (const char* from : {"Mia", "Leo"}) gates->AddKey(from);
}

// Some are done, some were claimed, and others are on their way.
void ShowFeats(std::shared_ptr<IAchievementsManager> manager) {
    auto& state = ManagerRepository::Get<IUserSettings>()->GetSettings<AchievementsManager::PersistableState>();
    for (int i = 0; const auto& achievement : manager->GetAllAchievements()) {
        const int step = i++ % 7;
        if (achievement->thresholdType != AchievementAsset::ThresholdType::ValueInSingleEventExact)
            state.SetProgress(achievement->Id(), achievement->objectiveThreshold * step / 5);
        if (step == 6) state.SetClaimed(achievement->Id());
    }
}

// Four days are done, one was missed, and the fifth quest waits.
void BeginQuest(std::shared_ptr<DailyQuest> quest) {
    quest->StartChallenge();
    for (int i = 0; i < 4; ++i) {
        quest->SubmitCurrentDailyQuestCompletion(i);
        quest->ConsumePendingReward();
    }
    auto& state = ManagerRepository::Get<IUserSettings>()->GetSettings<DailyQuest::PersistableState>();
    state.QuestCooldownEndDateString.reset();
    state.MissedQuestCount = 1;
}

}  // namespace

Showroom::Showroom(Application& application)
    : container(GetTypesToBoot(),
                {DIContainer::ClassOf<SendLivesAtStartManager>(Argument<IConfigurationManager>{"configuration"}),
                 DIContainer::ClassOf<LikeUsManager>(Argument<IConfigurationManager>{"configuration"},
                                                     Argument<IUserSettings>{"settings"},
                                                     Argument<IInventoryManager>{"inventory"})}) {
    AutomaticBootstrapper given;
    AddInitializationObjects(given, application, {});
    container.UseObjects(given.GetBuildResults());
    Bring<IFlowStack>(repository.Register<IFlowStack>(std::make_shared<NoWayOut>()));
    BringWhatStandsIn();
    container.Resolve<ILocalizationRuntime>();  // from now on there are texts
    EffectPool::Instance().Preload();

    Share<IConfigurationManager, IUserSettings, AnalyticsContext, ITimeTracker, IInventoryManager, IUnlimitedItems,
          IMainProgression, GateManager>();
    container.ResolveStaticMethod(StandAtGate);
    // Nothing is planned before a gallery does.
    Bring<IFeatureManager>(repository.Register(
        MakeFeatureManager(ManagerRepository::Get<IUserSettings>(), ManagerRepository::Get<ITimeTracker>(),
                           std::make_shared<VantrelDateTime>(), std::make_shared<AnalyticsMemory>())));
    Share<DailyQuest, EventEntrances>();
    container.ResolveStaticMethod(BeginQuest);
    container.ResolveStaticMethod(FillPockets);
    Share<ILivesManager, IAudioManager, IShopManager, IGameEventManager, IAchievementsManager, IBoostersForSaga,
          BonusDropManager, VipManager, IPreGameBoosters, SendLivesAtStartManager, LikeUsManager>();
    container.ResolveStaticMethod(ShowFeats);
    const auto vip = repository.Register<IVip>(container.Resolve<VipManager>());
    repository.Register(std::make_shared<NotificationManager>(
        NotificationManager::Services{.scheduler = std::make_shared<LocalNotifications::NotificationList>(),
                                      .push = std::make_shared<NoPushNotification>(),
                                      .settings = container.Resolve<IUserSettings>(),
                                      .vip = vip}));
    OpenShop();
    Share<Tournament, ITournament>();
    container.ResolveStaticMethod(SeatInTournament);
    const auto streak = repository.Register(std::make_shared<PretendHotStreak>());
    streak->standing.tiers = ManagerRepository::Get<IConfigurationManager>()->GetConfig<HotStreakConfig>()->Tiers;
    repository.Register<IHotStreak>(streak);
    repository.Register(std::make_shared<RewardPanels>(RewardPanels{{"UI/Blocks/BoosterBar"}}));
    repository.Register<IPlayFlowFactory>(std::shared_ptr<IPlayFlowFactory>());
    container.Resolve<ApplicationLifeCycleEvents>()->BootWasCompleted();
}

// In place of what would ask the network.
void Showroom::BringWhatStandsIn() {
    repository.Register<IRewardedVideoPresenter>(std::make_shared<PretendVideos>());
    repository.Register<IInterstitialPresenter>(std::make_shared<InterstitialPresenter>(
        std::make_shared<VantrelDateTime>(), std::make_shared<AnalyticsMemory>()));
    Bring<IUserSettings>(std::make_shared<UserSettingsManager>(0, nullptr, nullptr));
    const PretendFriends friends = MakeSampleFriends(9);
    friends.Register(repository);
    Bring<IAccount>(friends.account);
    Bring<IAnalytics>(std::make_shared<AnalyticsMemory>());
    Bring<RequestFactory>(MakeSampleBackend());
    Bring<ILevelAmountProvider>(std::make_shared<DefaultLevelAmountProvider>());
    container.For<LikeUsManager>().WhenInjecting<IConfigurationManager>().UseObject(
        std::make_shared<ConfigurationRepository>(R"({"SocialConfig": {"FacebookNormalUrl": "https://cats.example",
            "FacebookRewards": {"Rewards": [{"Type": "Coin", "Amount": 40}, {"Type": "BoosterShield", "Amount": 1}]}}})"));
}

void Showroom::OpenShop() {
    const auto configuration = container.Resolve<IConfigurationManager>();
    const auto store =
        std::make_shared<InAppPurchase::PretendPurchases>(*configuration->GetConfig<InAppPurchase::IAPConfig>());
    const auto shop =
        repository.Register(std::make_shared<ShopSystem>(ShopSystem{.shopManager = container.Resolve<IShopManager>(),
                                                                    .inventory = container.Resolve<IInventoryManager>(),
                                                                    .store = store,
                                                                    .products = store->products,
                                                                    .purchaseFlowFactory = store,
                                                                    .config = configuration->GetConfig<ShopConfig>(),
                                                                    .videos = std::make_shared<PretendVideos>()}));
    repository.Register<IShopViewHelper>(std::make_shared<ShopViewHelper>(shop));
}

bool Showroom::Show(const std::string& path) {
    const auto localize = [](const std::string& text) { return L::Get(text); };
    if (ShowFromGallery(path, localize)) return true;
    if (path != "UI/ShopView") {
        const bool isThere = ShowTemplate(path, localize, MakeSampleParameters(path));
        if (isThere) FillShownView();
        return isThere;
    }
    // The shelves of the shop are filled by the helper that opens it, so the template isn't shown directly.
    SceneObject::Create("Camera").Add<Camera>().cullingMask = 1;
    UIViewManager::CreateInstance(localize);
    ManagerRepository::Get<IShopViewHelper>()->ShowShopView(0);
    return true;
}
