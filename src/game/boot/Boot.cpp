#include "game/boot/Boot.h"

#include "accounts/AppRequests.h"
#include "accounts/MyAccount.h"
#include "accounts/Portraits.h"
#include "accounts/SendLivesAtStartManager.h"
#include "accounts/SocialAccount.h"
#include "accounts/SocialNetwork.h"
#include "ads/IInterstitialPresenter.h"
#include "ads/IRewardedVideoPresenter.h"
#include "analytics/AppCenterCrashesSystemBuilder.h"
#include "analytics/CrashReporting.h"
#include "analytics/ExternalAnalytics.h"
#include "analytics/GameAnalytics.h"
#include "base/Log.h"
#include "boot/FlowStack.h"
#include "boot/FullScreenManager.h"
#include "boot/GameEventManager.h"
#include "boot/RequestSwitch.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "engine/app/Application.h"
#include "engine/device/NativeAlert.h"
#include "game/boot/BootList.h"
#include "game/boot/InitializationObjects.h"
#include "game/boot/LevelWiring.h"
#include "game/boot/PuzzleGameImplementation.h"
#include "game/boot/PuzzleTargetingParameters.h"
#include "game/boot/Splash.h"
#include "game/flows/LevelFlows.h"
#include "inventory/BoosterUnlocked.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "inventory/IRewardTarget.h"
#include "inventory/UserCareManager.h"
#include "inventory/XperiaGift.h"
#include "levelplay/flow/CorePlayFlow.h"
#include "levelplay/flow/LevelFlowEvents.h"
#include "levelplay/flow/LoseLifeConsequence.h"
#include "levelplay/flow/PreGameBoosters.h"
#include "levelplay/flow/UncompletedLevelAttempts.h"
#include "levelplay/session/SeagullManager.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/leveldash/LevelDash.h"
#include "liveops/mapevents/HardLevels.h"
#include "liveops/offers/BonusDropManager.h"
#include "liveops/offers/HotStreakManager.h"
#include "liveops/offers/VipManager.h"
#include "liveops/seasonpass/SeasonPassAttachmentClaimer.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "lobby/ReviewManager.h"
#include "lobby/lives/UnlimitedLives.h"
#include "map/FlowFactory.h"
#include "map/LikeUsManager.h"
#include "map/MainLevelVictory.h"
#include "map/MapAssetBundles.h"
#include "map/MapFlow.h"
#include "map/NotificationManager.h"
#include "map/flows/LostRunConsequence.h"
#include "platform/ActivityManager.h"
#include "platform/GameSessions.h"
#include "platform/L.h"
#include "platform/MapPopupManager.h"
#include "platform/PlatformSystemBuilders.h"
#include "presentation/EffectPool.h"
#include "presentation/ViewAnalytics.h"
#include "privacy/PlayerConsents.h"
#include "runtime/FiberCtrl.h"
#include "runtime/RunOnThread.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/DeferredPurchasesPopup.h"
#include "shop/ShopViewHelper.h"
#include "ui/Dialogs.h"
#include "ui/UICamera.h"

namespace {

constexpr Color skyColor{0.42f, 0.8f, 1, 1}, deepBlue{0.05f, 0.2f, 0.46f, 1};

// Tells the player once that nothing he reaches will be there next time.
Routine WarnWhenNothingIsSaved() {
    while (VantrelPlayerPrefs::CanSave() || !UIViewManager::Instance().GetTopLayerView()) co_yield NextFrame{};
    co_yield DialogViewProvider().TellUnasked(
        L::Get("Not saved"),
        L::Get("Your progress can't be saved on this device. Please check that its disk isn't full or locked."),
        L::Get("OK"));
}

// What the player is asked before he sees anything of the game.
struct ConsentsFlow final : Flow {
    ConsentsFlow(std::shared_ptr<IPlayerConsentsPresenter> consents, Callback begin)
        : consents(std::move(consents)), begin(std::move(begin)) {}
    Routine Logic() override {
        co_yield consents->Show();
        begin();
    }
    std::shared_ptr<IPlayerConsentsPresenter> consents;
    Callback begin;
};

// Another player's game may take the place of this one, which still runs until he has read that. Meanwhile his full
// lives must not end the countdown of the player before.
void TellPlayer(std::shared_ptr<ITimeTracker> timers, IUserSettings& settings) {
    const auto tell = [timers, &settings] { timers->SetPlayer(CloudUser::MarkOf(settings.Owner())); };
    tell();
    settings.settingsSaved.SubscribeForever(tell);
}

// Players who are signed in have more lives.
void TellLives(std::shared_ptr<ILivesManager> lives, IAccount& account) {
    const auto tell = [lives, &account] { lives->SetLoggedIn(account.IsUserLoggedIn()); };
    tell();
    account.loggedIn.SubscribeForever(tell);
    account.userChanged.SubscribeForever([tell](const std::optional<CloudUser>&) { tell(); });
}

}  // namespace

// ---- From the splash to the first flow

void Boot::Start() {
    errors = application.GetScene().unhandledError.Subscribe(
        [this](std::exception_ptr error, const std::string& where) { ErrorRaised(std::move(error), where); });
    if (!AppCenterCrashesSystemBuilder::ConstructCrashReporter(application)) return EndSecondCopy();
    // An earlier game in the same program may have left the input or the requests switched off.
    UICamera::ResetState();
    RequestSwitch::Reset();
    VantrelPlayerPrefs::Open(application.DataFolder() / "preferences");
    ActivityManager::Follow(application);
    UIViewManager::CreateInstance([](const std::string& text) { return L::Get(text); });
    UIViewManager::Instance().backQuadColor = deepBlue;
    UIViewManager::Instance().SetFrontFillColor(skyColor);
    FiberCtrl::Pool().Run(ShowSplash(skyColor, [self = shared_from_this()] { FiberCtrl::Pool().Run(self->Setup()); }),
                          true);
}

void Boot::LoadTexts(const std::filesystem::path& dataFolder) {
    SystemInfoHelper::SetFacts(DeviceFacts::Read(dataFolder));
    LocalizationSystemBuilder({std::make_shared<StringFormattingOptions>()}).Build();
}

void Boot::EndSecondCopy() {
    Log::Warning("the game runs already with the data in '{}'", application.DataFolder().string());
    LoadTexts(application.DataFolder());
    NativeAlert::Show({.title = "Dabbleroo",
                       .message = L::Get("The game is open already, in another window."),
                       .buttons = {L::Get("OK")},
                       .answered = [this](std::optional<std::size_t>) { application.Quit(); }});
}

std::vector<BuilderInfo> Boot::GetTypesToBoot() const { return ::GetTypesToBoot(); }

Routine Boot::Setup() {
    // Nothing is asked of the network until everybody is there.
    co_yield OnExit{RequestSwitch::Release};
    RequestSwitch::Block();
    bootstrapper.AddSystemBuilders(GetTypesToBoot());
    AddInitializationObjects(bootstrapper, application, constantsFile);
    if (const auto generated = GetGeneratedBoot())
        generated->Boot(bootstrapper.GetBuildResults());
    else
        bootstrapper.Boot();
    RegisterManagers();
    co_yield NextFrame{};

    repository.SetupManagers();
    RequestSwitch::Release();
    // Prevents the release at the end: a second one would let requests through while levels are played.
    co_yield OnExit{};
    hasBooted = true;
    GetBuildResults().Get<ApplicationLifeCycleEvents>()->BootWasCompleted();
    BootCompleted();
}

void Boot::BootCompleted() {
    EffectPool::Instance().Preload();
    const auto begin = [this] {
        if (const auto flow = CreateFirstFlow())
            GetBuildResults().Get<IFlowStack>()->Push(flow);
        else
            Flow::Enqueue(ManagerRepository::Get<IFlowFactory>()->CreateBootFlow());
        FiberCtrl::Pool().Run(WarnWhenNothingIsSaved());
    };
    const auto consents = GetBuildResults().Get<IPlayerConsentsPresenter>();
    if (consents->IsAnythingPending())
        Flow::Enqueue(std::make_shared<ConsentsFlow>(consents, begin));
    else
        begin();
}

// Writes the error to the log as long as there is no crash reporter that would report it.
void Boot::ErrorRaised(std::exception_ptr error, const std::string& where) {
    const bool isFirst = !std::exchange(hasFailed, true);
    if (GetBuildResults().Find(keyOf<ICrashReporter>)) {
        if (isFirst) UICamera::DisableInput();  // the player can't go on in a broken game
        return;
    }
    const ScriptException exception = ScriptException::Of(error, where);
    Log::Error("the game can't start: {}\n{}", exception.message, exception.stackTrace);
    if (isFirst) startError = exception.message;
    application.Quit();
}

Boot::~Boot() {
    application.End();
    JoinThreads();
    LevelDatabaseCollection::Instance().SetBundles(nullptr);
    PuzzleGame::Initialize(nullptr);
    if (!hasBooted) return;
    Flow::TerminateAndClearQueue();
    // Flows hold the stacks that hold them, so these are emptied here.
    GetBuildResults().Get<IFlowStack>()->TerminateAll();
    GetBuildResults().Get<IFullScreenManager>()->ForgetOwners();
}

// ---- What modules do for each other, and for code that looks for them in the repository

void Boot::RegisterManagers() {
    const BuildResults& results = GetBuildResults();
    PuzzleGame::Initialize(MakePuzzleGame(results));
    repository.Register(results);
    repository.Register<IHotStreak>(results.Get<HotStreakManager>());
    repository.Register<IVip>(results.Get<VipManager>());
    repository.Register<IAmountOutsideInventory>(results.Get<SeasonPassProgression>());
    results.Get<UserSupport::IAttachmentClaimerRegistry>()->RegisterClaimer(
        std::make_shared<SeasonPassAttachmentClaimer>(
            results.Get<ISupportedGameItemsRegistry>(), results.Get<SeasonPassActivation>(),
            results.Get<SeasonPassProgression>(), results.Get<ISeasonPassMapButtonTokensPlacement>()));
    repository.Register<IApplicationLifeCycleEvents>(results.Get<ApplicationLifeCycleEvents>());
    repository.Register(std::make_shared<AccountViewControllerFactory>(
        results.Get<IAccount>(), results.Get<IAuthenticationControllerFactory>()));
    repository.Register(std::make_shared<ViewReporterRepository>(UIViewManager::Instance(), results.Get<IAnalytics>()));
    results.Get<AnalyticsContext>()->Follow(*results.Get<IFlowStack>());
    results.Get<TargetingParametersHandler>()->RegisterTargetingParametersProvider(
        PuzzleTargetingParameters{results.Get<IMainProgression>(), results.Get<IPersistableAttributionCache>(),
                                  results.Get<InAppPurchase::IUser>(), results.Get<IInterstitialPresenter>()});
    repository.Register(std::make_shared<RewardPanels>(RewardPanels{{"UI/Blocks/BoosterBar"}}));
    TellPlayer(results.Get<ITimeTracker>(), *results.Get<IUserSettings>());
    TellLives(results.Get<ILivesManager>(), *results.Get<IAccount>());
    RegisterFriends();
    RegisterMap();
    RegisterLevels();
    RegisterStart();
    repository.Register(std::make_shared<NotificationManager>(
        NotificationManager::Services{.scheduler = results.Get<LocalNotifications::IScheduler>(),
                                      .push = results.Get<IPushNotification>(),
                                      .settings = results.Get<IUserSettings>(),
                                      .vip = results.Get<VipManager>(),
                                      .dailyQuest = results.Get<IDailyQuest>()}));
    // All modules have registered their own handlers by now. This adds the remaining ones.
    results.Get<IFeatureManager>()->RegisterFeatureHandlers({});
}

// Where there is no social network, nobody finds these, and so nobody shows a button that would lead to it.
void Boot::RegisterFriends() {
    const BuildResults& results = GetBuildResults();
    if (results.Get<ISocialNetwork>()->IsAvailable()) {
        const auto timer =
            repository.Register(std::make_shared<SendLivesAtStartManager>(results.Get<IConfigurationManager>()));
        const auto tell = [timer](const std::optional<CloudUser>& user) { timer->SetPlayer(user ? user->Mark() : ""); };
        tell(results.Get<IAccount>()->GetCloudUser());
        results.Get<IAccount>()->userChanged.SubscribeForever(tell);
    } else {
        repository.Withdraw<IFacebookCache, IFriendsUpdater, IPortraitLoader, IAppRequestRepository,
                            IAppRequestConsumer, IAppRequestSender, ICooldownRepository>();
    }
}

// What lies on the map, and comes up there by itself. The configuration says when, and what comes first.
void Boot::RegisterMap() {
    const BuildResults& results = GetBuildResults();
    repository.Register(std::make_shared<LikeUsManager>(
        results.Get<IConfigurationManager>(), results.Get<IUserSettings>(), results.Get<IInventoryManager>()));
    repository.Register<IMapAssetBundles>(std::make_shared<MapAutomaticAssetBundleManager>(
        results.Get<IExistenceQuerier>(), results.Get<IDownloadRequestFactory>()));
    const auto popups = results.Get<IMapPopupManager>();
    popups->RegisterPopupObject(MakeReviewPopup(
        std::make_shared<ReviewManager>(results.Get<IConfigurationManager>(), results.Get<IAnalytics>(),
                                        results.Get<RequestFactory>(), results.Get<UserSupport::IUser>())));
    popups->RegisterPopupObject(MakePlayerConsentPopup(results.Get<IPlayerConsentsPresenter>()));
    popups->RegisterPopupObject(MakeXperiaGiftPopup(results.Get<IInventoryManager>()));
    popups->RegisterPopupObject(
        MakeDeferredPurchasesPopup(results.Get<InAppPurchase::IPersistedCompletedDeferredPurchases>()));
    popups->RegisterPopupObject(std::make_shared<BoosterUnlockedPopup>(
        results.Get<IBoostersForSaga>(), results.Get<IConfigurationManager>(), results.Get<IInventoryManager>()));
    popups->RegisterPopupObject(
        std::make_shared<UnlimitedLivesPopup>(results.Get<ILivesManager>(), results.Get<IMainProgression>(),
                                              results.Get<IConfigurationManager>(), results.Get<MapNews>()));
}

// How levels are played, and what is offered in them, for everybody who leads into them.
void Boot::RegisterLevels() {
    const BuildResults& results = GetBuildResults();
    repository.Register(std::make_shared<SeagullManager>(results.Get<IConfigurationManager>()));
    const auto userCare = repository.Register(
        std::make_shared<UserCareManager>(results.Get<IInventoryManager>(), *results.Get<ICrashReporter>()));
    const auto offers = repository.Register(std::make_shared<LevelOfferServices>(
        LevelOfferServices{.shop = results.Get<IShopManager>(),
                           .inventory = results.Get<IInventoryManager>(),
                           .configuration = results.Get<IConfigurationManager>(),
                           .consequences = results.Get<QuitConsequencesController>(),
                           .videos = results.Get<IRewardedVideoPresenter>(),
                           .userCare = userCare,
                           .player = results.Get<PresentPlayer>()}));
    results.Get<IShopManager>()->ShopItemBought.SubscribeForever(
        [lives = results.Get<ILivesManager>(), gates = results.Get<GateManager>()](const ShopItem& item) {
            if (item.Type == ShopItemIdentifier::ExtraLives.Text()) lives->FillAllLives({});
            if (item.Type == ShopItemIdentifier::UnlockGate.Text()) gates->UnlockGate();
        });
    const auto games =
        std::make_shared<PlayLevelImplementationFactory>(GetLevelServices(), std::make_shared<LevelFlows>());
    games->RegisterSelectedPregameBoosterCallback(
        [chosen = results.Get<IPreGameBoosters>()] { return chosen->GetPreGameSelectedBoosters(); });
    const auto playFlows = results.Get<IPlayFlowEvents>();
    repository.Register(std::make_shared<LevelEventsLogger>(
        results.Get<IAnalytics>(), *playFlows, results.Get<IMainProgression>(), results.Get<IExternalAnalytics>()));
    repository.Register(std::make_shared<UncompletedLevelAttempts>(
        *playFlows, *results.Get<ApplicationLifeCycleEvents>(), results.Get<ICrashReporter>()));
    const auto lostLife = std::make_shared<LoseLifeConsequencePlugin>(
        results.Get<ILivesManager>(), results.Get<IInventoryManager>(), games->SessionGetter());
    offers->consequences->RegisterGravest(
        std::make_shared<LostRunConsequencePlugin>(results.Get<IFlowStack>(), lostLife));
    offers->consequences->RegisterPlugin(lostLife);
    repository.Register<IPlayFlowFactory>(std::make_shared<PlayFlowFactory>(
        results.Get<IFullScreenManager>(), games, results.Get<ILivesManager>(), results.Get<IPlayFlowEvents>()));
}

// The ways into the game, and the map as its home.
void Boot::RegisterStart() {
    const BuildResults& results = GetBuildResults();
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

LevelServices Boot::GetLevelServices() const { return MakeLevelServices(GetBuildResults()); }

MainLevelServices Boot::GetMainLevelServices() const {
    return {.playFlowFactory = ManagerRepository::Get<IPlayFlowFactory>(),
            .progression = GetBuildResults().Get<IMainProgression>(),
            .victory = std::make_shared<MainLevelVictory>(),
            .leaderboards = GetBuildResults().Get<ILeaderboards>()};
}

MainMapServices Boot::GetMainMapServices() const {
    const BuildResults& results = GetBuildResults();
    return {.facade = results.Get<MapFacade>(),
            .levels = GetMainLevelServices(),
            .gates = results.Get<GateManager>(),
            .popups = results.Get<IMapPopupManager>(),
            .sessions = results.Get<IGameSessionManager>(),
            .placements = results.Get<IPlacementRunner>(),
            .settings = results.Get<IUserSettings>(),
            .account = results.Get<IAccount>(),
            .gameEvents = results.Get<IGameEventManager>(),
            .deliverCloudData = [data = results.Get<ICloudSynchronizableDataDistributor>()] { data->Deliver(); },
            .synchronization = results.Get<ISynchronizationEvents>()};
}
