#include "game/boot/Boot.h"

#include "accounts/AppRequests.h"
#include "accounts/MyAccount.h"
#include "accounts/Portraits.h"
#include "accounts/SendLivesAtStartManager.h"
#include "accounts/SocialNetwork.h"
#include "analytics/Attribution.h"
#include "analytics/CrashReporting.h"
#include "analytics/ExternalAnalytics.h"
#include "analytics/GameAnalytics.h"
#include "analytics/ProgressionEvents.h"
#include "base/Log.h"
#include "boot/Constants.h"
#include "boot/FlowStack.h"
#include "boot/FullScreenManager.h"
#include "boot/GameEventManager.h"
#include "boot/RequestSwitch.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/client/VantrelRequest.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "content/CacheFolder.h"
#include "engine/app/Application.h"
#include "engine/net/HttpClient.h"
#include "game/boot/BootList.h"
#include "game/boot/PuzzleGameImplementation.h"
#include "game/boot/PuzzleTargetingParameters.h"
#include "game/boot/Splash.h"
#include "game/flows/CloudCurtain.h"
#include "game/flows/LevelFlows.h"
#include "inventory/BoosterUnlocked.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "inventory/IUnlimitedItems.h"
#include "inventory/UserCareManager.h"
#include "inventory/XperiaGift.h"
#include "levelplay/boosters/Freebies.h"
#include "levelplay/flow/CorePlayFlow.h"
#include "levelplay/flow/LevelFlowEvents.h"
#include "levelplay/flow/LoseLifeConsequence.h"
#include "levelplay/flow/PreGameBoosters.h"
#include "levelplay/flow/UncompletedLevelAttempts.h"
#include "levelplay/screen/LevelEndViews.h"
#include "levelplay/session/SeagullManager.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/features/IPrerequisites.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/HotStreakManager.h"
#include "liveops/offers/PiggyBankSystemBuilder.h"
#include "liveops/offers/SpecialOffers.h"
#include "liveops/offers/VipManager.h"
#include "liveops/surveys/SurveyPopup.h"
#include "map/Achievements.h"
#include "map/FlowFactory.h"
#include "map/LikeUsManager.h"
#include "map/MainLevelVictory.h"
#include "map/MapAssetBundles.h"
#include "map/ReviewManager.h"
#include "map/SagaMapView.h"
#include "map/hud/level/LevelObjectiveView.h"
#include "map/hud/lives/UnlimitedLives.h"
#include "map/offers/BuyCatPowerView.h"
#include "platform/ActivityManager.h"
#include "platform/ApplicationExit.h"
#include "platform/GameSessions.h"
#include "platform/L.h"
#include "platform/LocalNotifications.h"
#include "platform/MapPopups.h"
#include "platform/PushNotification.h"
#include "platform/StoreLauncher.h"
#include "platform/SystemInfo.h"
#include "presentation/EffectPool.h"
#include "presentation/IAudioManager.h"
#include "presentation/ViewAnalytics.h"
#include "runtime/FiberCtrl.h"
#include "runtime/ThreadEnumerator.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/DeferredPurchasesPopup.h"
#include "shop/ShopManagerSystemBuilder.h"
#include "shop/ShopViewHelper.h"
#include "ui/Dialogs.h"
#include "ui/UICamera.h"
#include "ui/UIController.h"

namespace {

constexpr Color skyColor{0.42f, 0.8f, 1, 1}, deepBlue{0.05f, 0.2f, 0.46f, 1};

// Adds what the views did last to crash logs.
class CrashLogDecorator final : public ICrashLogDecorator {
public:
    std::string GetDecoratorName() const override { return "Client"; }
    Json GetExtraData() const override {
        Json::List actions;
        for (const auto& [what, frame, viewStack] : UIViewManager::Instance().RecentActions()) {
            const Json::List stack(viewStack.begin(), viewStack.end());
            actions.push_back(JsonTable{{"action", what}, {"frame", frame}, {"stack", stack}});
        }
        return JsonTable{{"ZarfUIDebugData", JsonTable{{"actions", std::move(actions)}}}};
    }
};

class GameSessionManagerProvider final : public IGameSessionManagerProvider {
public:
    std::shared_ptr<const GameSessionConfig> Configuration() const override {
        return ManagerRepository::Get<IConfigurationManager>()->GetConfig<GameSessionConfig>();
    }
    bool IsOnAMap() const override { return UIViewManager::Instance().FindView<SagaMapView>(); }
};

// Tells the player once that nothing he reaches will be there next time.
Routine WarnWhenNothingIsSaved() {
    UIViewManager& views = UIViewManager::Instance();
    // Not before the first screen is there, which would cover it.
    while (VantrelPlayerPrefs::CanSave() || !views.GetTopLayerView() || views.IsFading() || views.FrontFill() > 0)
        co_yield NextFrame{};
    views.ShowView<MessageBoxView>(
        L::Get("Not saved"),
        L::Get("Your progress can't be saved on this device. Please check that its disk isn't full or locked."),
        L::Get("OK"));
}

}  // namespace

Boot::~Boot() {
    application.End();
    JoinThreads();
    LevelDatabaseCollection::Instance().SetBundles(nullptr);
    PuzzleGame::Initialize(nullptr);
    if (!hasBooted) return;
    Flow::TerminateAndClearQueue();
    // Flows know the stacks that keep them.
    GetBuildResults().Get<IFlowStack>()->TerminateAll();
    GetBuildResults().Get<IFullScreenManager>()->ForgetOwners();
}

void Boot::Start() {
    errors = application.GetScene().unhandledError.Subscribe(
        [this](std::exception_ptr error, const std::string& where) { ErrorRaised(std::move(error), where); });
    // What a game before this one was doing when it ended may have held them.
    UICamera::ResetState();
    RequestSwitch::Reset();
    VantrelPlayerPrefs::Open(application.DataFolder() / "preferences");
    AppCenterCrashesSystemBuilder::ConstructCrashReporter(application);
    ActivityManager::Follow(application);
    UIViewManager::CreateInstance([](const std::string& text) { return L::Get(text); });
    UIViewManager::Instance().backQuadColor = deepBlue;
    UIViewManager::Instance().backQuadAlpha = 0.68f;
    UIViewManager::Instance().SetFrontFillColor(skyColor);
    FiberCtrl::Pool().Run(ShowSplash(skyColor, [self = shared_from_this()] { FiberCtrl::Pool().Run(self->Setup()); }),
                          true);
}

// Until the crash reporter is there, nobody else would tell.
void Boot::ErrorRaised(std::exception_ptr error, const std::string& where) {
    const bool isFirst = !std::exchange(hasFailed, true);
    if (GetBuildResults().Find(keyOf<ICrashReporter>)) {
        if (isFirst) UICamera::DisableInput();  // a broken game must not go on
        return;
    }
    const ScriptException exception = ScriptException::Of(error, where);
    Log::Error("the game can't start: {}\n{}", exception.message, exception.stackTrace);
    application.Quit();
}

std::vector<BuilderInfo> Boot::GetTypesToBoot() const { return ::GetTypesToBoot(); }

void Boot::AddInitializationObjects(AutomaticBootstrapper& added) {
    const auto constants = std::make_shared<ConstantsProvider>(ReadConstants(constantsFile));
    VantrelPlayerPrefs::SetGameSecret(constants->GetConstantValue("SHARED_GAME_SECRET"));
    if (const auto authorities = constants->GetConstantValue("TRUSTED_AUTHORITIES"); !authorities.empty())
        HttpClient::TrustAlso(authorities);
    DeviceFacts facts = DeviceFacts::Read(application.DataFolder());
    facts.versionName = constants->GetConstantValue("VERSION_NAME");
    facts.versionCode = std::stoi(constants->GetConstantValue("VERSION_CODE"));
    SystemInfoHelper::SetFacts(std::move(facts));
    added.AddBuildResult<ConstantsProvider, IConstantsProvider>(constants);
    added.AddBuildResult<ApplicationLifeCycleEvents, IApplicationLifeCycleEvents>(
        std::make_shared<ApplicationLifeCycleEvents>(ActivityManager::onResumeEvent));
    added.AddBuildResult<CrashLogDecorator, ICrashLogDecorator>(std::make_shared<CrashLogDecorator>());
    added.AddBuildResult<GameSessionManagerProvider, IGameSessionManagerProvider>(
        std::make_shared<GameSessionManagerProvider>());
    added.AddBuildResult(
        std::make_shared<StringFormattingOptions>(StringFormattingOptions{.thousandSeparatorOverride = ' '}));
    added.AddBuildResult<CloudTransition, IFullScreenTransition>(std::make_shared<CloudTransition>());
    added.AddBuildResult(std::make_shared<IPlayFlowEvents>());
    added.AddBuildResult<AchievementsHelper, AchievementsManager::IAchievementsHelper>(
        std::make_shared<AchievementsHelper>());
    added.AddBuildResult(std::make_shared<UnlimitedItemsProvider>());
    added.AddBuildResult<ShopManagerInterface, IShopManagerInterface>(std::make_shared<ShopManagerInterface>());
    added.AddBuildResult(std::make_shared<ExpirationConfiguration>(ExpirationConfiguration{TimeSpan::FromDays(30)}));
    added.AddBuildResult(std::make_shared<CacheFolder>(CacheFolder{application.DataFolder() / "cache"}));
    added.AddBuildResult(std::make_shared<ApplicationExit>(ApplicationExit{[this] { application.Quit(); }}));
    added.AddBuildResult<LocalNotifications::NotificationList, LocalNotifications::IScheduler>(
        std::make_shared<LocalNotifications::NotificationList>());
    added.AddBuildResult<AnalyticsContext, IAnalyticsContextProvider>(std::make_shared<AnalyticsContext>());
    added.AddBuildResult(std::make_shared<VantrelRequestConfiguration>(
        VantrelRequestConfiguration{.pauseRequests = RequestSwitch::AreRequestsBlocked}));
    added.AddBuildResult<NoPushNotification, IPushNotification>(std::make_shared<NoPushNotification>());
    added.AddBuildResult<AttributionForceSKAdNetworkHandling, IForceSKAdNetworkHandling>(
        std::make_shared<AttributionForceSKAdNetworkHandling>());
    added.AddBuildResult<StorePage, IStoreLauncher>(
        std::make_shared<StorePage>(constants->GetConstantValue("STORE_PAGE")));
    added.AddBuildResult<AttributionLog, IAttributionSdk>(std::make_shared<AttributionLog>());
}

Routine Boot::Setup() {
    bootstrapper.AddSystemBuilders(GetTypesToBoot());
    AddInitializationObjects(bootstrapper);
    bootstrapper.Boot();
    co_yield RegisterManagers();

    repository.SetupManagers();
    hasBooted = true;
    BootCompleted();
    GetBuildResults().Get<ApplicationLifeCycleEvents>()->BootWasCompleted();
    EffectPool::Instance().Preload();
    if (const auto flow = CreateFirstFlow())
        GetBuildResults().Get<IFlowStack>()->Push(flow);
    else
        Flow::Start(ManagerRepository::Get<IFlowFactory>()->CreateBootFlow());
    FiberCtrl::Pool().Run(WarnWhenNothingIsSaved());
}

LevelServices Boot::GetLevelServices() const {
    // On other maps than the main one it counts how far players are there.
    const auto isBoosterUnlocked = [boosters = GetBuildResults().Get<IBoostersForSaga>()](InventoryItem booster,
                                                                                          const LevelProxy& level) {
        return dynamic_cast<MainLevelDatabase*>(level.LevelCollection().get())
                   ? boosters->IsBoosterUnlocked(booster, level.Index())
                   : boosters->IsBoosterUnlocked(booster);
    };
    const auto buyItem = [shop = ManagerRepository::Get<IShopViewHelper>()](std::string item,
                                                                            EnumeratorResult<bool> wasBought) {
        return shop->ShowBuyItemViewAndWait(item, [wasBought](bool isBought) { wasBought.value = isBought; });
    };
    const auto offerPowerRefill = [offers = ManagerRepository::Get<LevelOfferServices>()](
                                      std::string item, bool isFree, EnumeratorResult<bool> wasBought) {
        return BuyCatPowerView::Offer(*offers, std::move(item), isFree, wasBought);
    };
    const LevelSteps steps{
        .useBooster = [](std::string item,
                         Handle<GameView> screen) { return BoosterLogic::ResolveBooster(InventoryItem(item), screen); },
        .objective = LevelObjectiveView::Show,
        .gift = [settings = GetBuildResults().Get<IUserSettings>()](
                    Handle<GameView> screen,
                    bool wasBought) { return FreebieLogic::ResolveFreeGift(wasBought, screen, settings); },
        .celebration = LevelCompleteSlideInView::Show};
    return {
        .gameEvents = GetBuildResults().Get<IGameEventManager>(),
        .analytics = GetBuildResults().Get<IAnalytics>(),
        .configuration = GetBuildResults().Get<IConfigurationManager>(),
        .inventory = GetBuildResults().Get<IInventoryManager>(),
        .userCare = ManagerRepository::Get<UserCareManager>(),
        .seagull = ManagerRepository::Get<SeagullManager>(),
        .bonusDrops = ManagerRepository::Get<BonusDropManager>(),
        .boosters = GetBuildResults().Get<IBoostersForSaga>(),
        .isBoosterUnlocked = isBoosterUnlocked,
        .streakBonus =
            [] {
                const auto streak = ManagerRepository::Get<HotStreakManager>();
                return streak->SecondsLeft() > 0 ? streak->CurrentTierBonus() : std::vector<ItemAmount>();
            },
        .buyItem = buyItem,
        .offerPowerRefill = offerPowerRefill,
        .piggyBankProgress =
            [] {
                const auto bank = ManagerRepository::Get<PiggyBankManager>();
                return bank->IsActive() ? std::optional(bank->Progress()) : std::nullopt;
            },
        .deliverCloudData = [data = GetBuildResults().Get<ICloudSynchronizableDataDistributor>()] { data->Deliver(); },
        .steps = steps};
}

MainLevelServices Boot::GetMainLevelServices() const {
    return {.playFlowFactory = ManagerRepository::Get<IPlayFlowFactory>(),
            .progression = GetBuildResults().Get<IMainProgression>(),
            .victory = std::make_shared<MainLevelVictory>(),
            .leaderboards = GetBuildResults().Get<ILeaderboards>()};
}

MainMapServices Boot::GetMainMapServices() const {
    const BuildResults& results = GetBuildResults();
    return {.facade = ManagerRepository::Get<MapFacade>(),
            .levels = GetMainLevelServices(),
            .gates = results.Get<GateManager>(),
            .popups = results.Get<IMapPopupManager>(),
            .sessions = results.Get<IGameSessionManager>(),
            .placements = results.Get<IPlacementRunner>(),
            .settings = results.Get<IUserSettings>(),
            .account = results.Get<IAccount>(),
            .gameEvents = results.Get<IGameEventManager>(),
            .deliverCloudData = [data = results.Get<ICloudSynchronizableDataDistributor>()] { data->Deliver(); }};
}

// The ways into the game, and the map as its home.
void Boot::RegisterStart() {
    const BuildResults& results = GetBuildResults();
    repository.Register(std::make_shared<MapFacade>(MapFacade{.fullScreenManager = results.Get<IFullScreenManager>(),
                                                              .flowStack = results.Get<IFlowStack>(),
                                                              .lifeCycle = results.Get<ApplicationLifeCycleEvents>()}));
    MainMapServices services = GetMainMapServices();
    services.story = std::make_shared<StoryFlowProvider>();
    const auto maps = std::make_shared<MainMapFlowFactory>(std::move(services));
    repository.Register<IMainMapFlowFactory>(maps);
    repository.Register<IFlowFactory>(
        std::make_shared<FlowFactory>(StartServices{.flowStack = results.Get<IFlowStack>(),
                                                    .fullScreenManager = results.Get<IFullScreenManager>(),
                                                    .mainMapFlowFactory = maps,
                                                    .progression = results.Get<IMainProgression>(),
                                                    .levels = GetLevelServices()}));
}

// How levels are played, for everybody who leads into them.
void Boot::RegisterLevels() {
    const BuildResults& results = GetBuildResults();
    const auto games =
        std::make_shared<PlayLevelImplementationFactory>(GetLevelServices(), std::make_shared<LevelFlows>());
    games->RegisterSelectedPregameBoosterCallback(
        [chosen = results.Get<IPreGameBoosters>()] { return chosen->GetPreGameSelectedBoosters(); });
    const auto playFlows = results.Get<IPlayFlowEvents>();
    repository.Register(std::make_shared<LevelEventsLogger>(
        results.Get<IAnalytics>(), *playFlows, results.Get<IMainProgression>(), results.Get<IExternalAnalytics>()));
    repository.Register(std::make_shared<UncompletedLevelAttempts>(
        *playFlows, *results.Get<ApplicationLifeCycleEvents>(), results.Get<ICrashReporter>()));
    ManagerRepository::Get<LevelOfferServices>()->consequences->RegisterPlugin(
        std::make_shared<LoseLifeConsequencePlugin>(results.Get<ILivesManager>(), results.Get<IInventoryManager>(),
                                                    games->SessionGetter()));
    repository.Register<IPlayFlowFactory>(std::make_shared<PlayFlowFactory>(
        results.Get<IFullScreenManager>(), games, results.Get<ILivesManager>(), results.Get<IPlayFlowEvents>()));
}

// What is sold for coins, and offered in levels.
void Boot::RegisterShop() {
    const BuildResults& results = GetBuildResults();
    const auto shop = repository.Register(results.Get<IShopManager>());
    shop->ShopItemBought.SubscribeForever(
        [lives = results.Get<ILivesManager>(), gates = results.Get<GateManager>()](const ShopItem& item) {
            if (item.Type == ShopItemIdentifier::ExtraLives.Text()) lives->FillAllLives({});
            if (item.Type == ShopItemIdentifier::UnlockGate.Text()) gates->UnlockGate();
        });
    const auto bundlesTest = std::make_shared<ShopBundlesABTestListener>(results.Get<IAbTestModel>());
    results.Get<IAbTestModel>()->RegisterAbTestResponder(bundlesTest);
    const auto system = repository.Register(std::make_shared<ShopSystem>(
        ShopSystem{.shopManager = shop,
                   .inventory = results.Get<IInventoryManager>(),
                   .store = results.Get<InAppPurchase::IStore>(),
                   .products = results.Get<InAppPurchase::IProducts>(),
                   .purchaseFlowFactory = results.Get<InAppPurchase::IPurchaseFlowFactory>(),
                   .config = results.Get<IConfigurationManager>()->GetConfig<ShopConfig>(),
                   .bundlesTest = bundlesTest,
                   .analytics = results.Get<IAnalytics>()}));
    repository.Register<IShopViewHelper>(std::make_shared<ShopViewHelper>(*system));
    const auto userCare = repository.Register(
        std::make_shared<UserCareManager>(results.Get<IInventoryManager>(), *results.Get<ICrashReporter>()));
    repository.Register(
        std::make_shared<LevelOfferServices>(LevelOfferServices{.shop = shop,
                                                                .inventory = results.Get<IInventoryManager>(),
                                                                .configuration = results.Get<IConfigurationManager>(),
                                                                .userCare = userCare}));
}

// Whoever misses one of them shows no button that would lead to it.
void Boot::RegisterFriends() {
    const BuildResults& results = GetBuildResults();
    if (!results.Get<ISocialNetwork>()->IsAvailable()) return;
    repository.Register(results.Get<IFacebookCache>());
    repository.Register(results.Get<IFriendsUpdater>());
    repository.Register(results.Get<IPortraitLoader>());
    repository.Register(results.Get<IAppRequestRepository>());
    repository.Register(results.Get<IAppRequestConsumer>());
    repository.Register(results.Get<IAppRequestSender>());
    repository.Register(results.Get<ICooldownRepository>());
    repository.Register(std::make_shared<SendLivesAtStartManager>(results.Get<IConfigurationManager>()));
}

// What comes up on the map by itself. The configuration says when, and what comes first.
void Boot::RegisterMapPopups() {
    const BuildResults& results = GetBuildResults();
    const auto popups = results.Get<IMapPopupManager>();
    const auto reviews = repository.Register(
        std::make_shared<ReviewManager>(results.Get<IConfigurationManager>(), results.Get<IAnalytics>(),
                                        results.Get<RequestFactory>(), results.Get<IAccount>()));
    popups->RegisterPopupObject(std::make_shared<ReviewPopup>(reviews));
    popups->RegisterPopupObject(
        repository.Register(std::make_shared<XperiaGiftPopupManager>(results.Get<IInventoryManager>())));
    popups->RegisterPopupObject(std::make_shared<VisualDeferredPurchasesPopup>(
        results.Get<InAppPurchase::IPersistedCompletedDeferredPurchases>()));
    popups->RegisterPopupObject(std::make_shared<BoosterUnlockedPopup>(
        results.Get<IBoostersForSaga>(), results.Get<IInventoryManager>(), results.Get<IConfigurationManager>()));
    popups->RegisterPopupObject(repository.Register(std::make_shared<BonusDropManager>(
        results.Get<IInventoryManager>(), results.Get<IBoostersForSaga>(), results.Get<IMainProgression>(),
        results.Get<IUserSettings>(), results.Get<IConfigurationManager>())));
    // Only MakeVipPopups would offer it: it is closed until they are registered.
    repository.Register<IVip>(repository.Register(
        std::make_shared<VipManager>(results.Get<IUserSettings>(), results.Get<IConfigurationManager>(),
                                     results.Get<IMainProgression>(), *results.Get<IShopManager>())));
    popups->RegisterPopupObject(std::make_shared<UnlimitedLivesPopup>(
        results.Get<ILivesManager>(), results.Get<IMainProgression>(), results.Get<IConfigurationManager>()));
}

// Live events: whoever runs a type of them stands in the list at the end.
void Boot::RegisterFeatures() {
    const BuildResults& results = GetBuildResults();
    const auto features = repository.Register(results.Get<IFeatureManager>());
    const auto surveys = std::make_shared<SurveyNormalFeatureTypeHandler>(features);
    results.Get<IMapPopupManager>()->RegisterPopupObject(std::make_shared<SurveyNormalPopup>(
        std::make_shared<SurveyManager>(results.Get<IInventoryManager>(), results.Get<IAnalytics>()), features,
        surveys));
    const auto streak = repository.Register(std::make_shared<HotStreakManager>(
        features, *results.Get<IPlayFlowEvents>(), results.Get<IConfigurationManager>(), results.Get<IAnalytics>()));
    repository.Register<IHotStreak>(streak);
    for (const auto& popup : MakeHotStreakPopups(streak)) results.Get<IMapPopupManager>()->RegisterPopupObject(popup);
    repository.Register(std::make_shared<SpecialOffersSystem>(
        SpecialOffersSystemBuilder(
            features, results.Get<InAppPurchase::IProducts>(), results.Get<ShopItemPurchasing::IShop>(),
            results.Get<ISupportedGameItemsRegistry>(), results.Get<IConfigurationManager>(), results.Get<IAnalytics>(),
            results.Get<IMainProgression>(), results.Get<IMapPopupManager>(),
            results.Get<ISideMapButtonControllerProviderRegistry>(), results.Get<IPlacementRunnableRegistry>())
            .Build()));
    features->RegisterFeatureHandlers({surveys, streak});
}

void Boot::RegisterPiggyBank() {
    const BuildResults& results = GetBuildResults();
    repository.Register(
        PiggyBankSystemBuilder::Build({.progression = results.Get<IMainProgression>(),
                                       .provider = results.Get<IPiggyBankProvider>(),
                                       .purchaseFlows = results.Get<InAppPurchase::IPurchaseFlowFactory>(),
                                       .configuration = results.Get<IConfigurationManager>(),
                                       .settings = results.Get<IUserSettings>(),
                                       .inventory = results.Get<IInventoryManager>(),
                                       .analytics = results.Get<IAnalytics>()},
                                      *ManagerRepository::Get<MapFacade>(), *results.Get<IMapPopupManager>(),
                                      *results.Get<ISideMapButtonControllerProviderRegistry>()));
}

Routine Boot::RegisterManagers() {
    const BuildResults& results = GetBuildResults();
    PuzzleGame::Initialize(MakePuzzleGame(results));
    repository.Register(results.Get<IConfigurationManager>());
    repository.Register(results.Get<IAnalytics>());
    repository.Register(results.Get<IExternalAnalytics>());
    repository.Register(results.Get<IClientProgressionEventsLogger>());
    repository.Register(results.Get<AnalyticsContext>());
    repository.Register(results.Get<IFlowStack>());
    repository.Register(results.Get<IAccount>());
    repository.Register(results.Get<ISocialNetwork>());
    repository.Register(results.Get<IAuthenticationControllerFactory>());
    repository.Register(std::make_shared<AccountViewControllerFactory>(
        results.Get<IAccount>(), results.Get<IAuthenticationControllerFactory>()));
    repository.Register(results.Get<IMainProgression>());
    repository.Register(results.Get<IInventoryManager>());
    repository.Register(results.Get<IUnlimitedItems>());
    repository.Register(results.Get<ILivesManager>());
    repository.Register(results.Get<IBoostersForSaga>());
    RegisterShop();
    repository.Register(results.Get<IAudioManager>());
    repository.Register(results.Get<IUIController>());
    repository.Register(std::make_shared<ViewReporterRepository>(UIViewManager::Instance(), results.Get<IAnalytics>()));
    repository.Register(results.Get<IFullScreenManager>());
    repository.Register(results.Get<IGameEventManager>());
    repository.Register(results.Get<IUserSettings>());
    repository.Register(results.Get<IAchievementsManager>());
    repository.Register(results.Get<ILeaderboards>());
    RegisterFriends();
    repository.Register(std::make_shared<LikeUsManager>(
        results.Get<IConfigurationManager>(), results.Get<IUserSettings>(), results.Get<IInventoryManager>()));
    repository.Register(std::make_shared<SeagullManager>(results.Get<IConfigurationManager>()));
    repository.Register(results.Get<IMapPopupManager>());
    repository.Register(results.Get<GateManager>());
    repository.Register<IMapAssetBundles>(std::make_shared<MapAutomaticAssetBundleManager>(
        results.Get<IExistenceQuerier>(), results.Get<IDownloadRequestFactory>()));
    RegisterMapPopups();
    repository.Register(results.Get<IPreGameBoosters>());
    RegisterLevels();
    RegisterStart();
    repository.Register(results.Get<ICloudSynchronizableDataDistributor>());
    results.Get<TargetingParametersHandler>()->RegisterTargetingParametersProvider(
        PuzzleTargetingParameters{results.Get<IMainProgression>(), results.Get<IPersistableAttributionCache>()});
    repository.Register<IApplicationLifeCycleEvents>(results.Get<ApplicationLifeCycleEvents>());
    results.Get<AnalyticsContext>()->Follow(*results.Get<IFlowStack>());
    RegisterFeatures();
    RegisterPiggyBank();
    co_yield NextFrame{};
    // Nothing may be asked of the network until everybody is there.
    RequestSwitch::Block();
    co_yield OnExit{[] { RequestSwitch::Release(); }};
}
