#include <gmock/gmock.h>

#include "ads/PlacementSystemBuilder.h"
#include "base/Log.h"
#include "cloud/client/ScriptedWeb.h"
#include "inventory/BoostersForSagaSystemBuilder.h"
#include "inventory/GameItemsSystemBuilder.h"
#include "inventory/RewardView.h"
#include "levels/MainProgressionManager.h"
#include "levels/PretendProgression.h"
#include "liveops/features/FeatureManagerState.h"
#include "liveops/features/ScheduleFixture.h"
#include "liveops/offers/SpecialOffers.h"
#include "liveops/offers/SpecialOffersSystemBuilder.h"
#include "liveops/offers/special/SpecialOfferFlow.h"
#include "liveops/offers/special/SpecialOfferView.h"
#include "map/SideMapButtonsSystemBuilder.h"
#include "runtime/FiberCtrl.h"
#include "shop/ShopFixture.h"

namespace {

constexpr const char* configurationText = R"({
    "SpecialOffersConfig": {"GlobalCooldown": 3600, "MinimumLevel": 5},
    "IAPConfig": {"InAppProducts": [{"Identifier": "pack1", "FormattedPrice": "$1.99"},
                                    {"Identifier": "pack2", "FormattedPrice": "$9.99"}]}})";

struct Popups final : IMapPopupManager {
    void RegisterPopupObject(std::shared_ptr<IMapPopup>) override {}
    Routine Run(std::function<Routine()>, bool, int, EnumeratorResult<PopupResult>) override { return {}; }
    bool IsPopupFlowRunning() const override { return false; }
};

FeatureData Offer(const std::string& id, SpecialOfferTypeEnum type, const std::string& settings = "") {
    return {.Id = id,
            .Type = "special-offer",
            .StartUnixTime = 900,
            .EndUnixTime = 90000000,
            .MetaData = Json::Parse(fmt::format(
                R"({{"Overview": {{"SpecialOfferType": {}, "SpecialOfferTemplate": 1, "AnalyticsId": "{}"}},
                     "NewPrice": {{"IapPriceNow": "pack1", "CoinPriceNow": "40"}}, "Timer": {{"ShowLabel": true}},
                     "Rewards": {{"AutomaticRewardLayout": true,
                                  "OfferEntryRewardConfig": [{{"Type": "Coin", "Amount": 50}}]}} {}}})",
                static_cast<int>(type), id, settings)),
            .MetaVersion = 6};
}

// A player in front of the map, who has 100 coins and a file of his own.
struct SpecialOffersTest : ShopFixture, ScheduleFixture {
    using Type = SpecialOfferTypeEnum;

    SpecialOffersTest() {
        Start();
        inventory->SetAmount(InventoryItem::Coin, 100, {});
    }

    void Start() {
        system = {};
        notifier.reset(), sideButtons.reset(), store.reset();  // they know the offers
        features.reset();
        const auto configuration = std::make_shared<ConfigurationRepository>(configurationText);
        ShopFixture::Start(file, configuration);
        Fiber::Run(store->UpdateStoreProducts(EnumeratorResult<InAppPurchase::Result>()));
        Frames(12);
        progression =
            std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>());
        const auto gameItems = GameItemsSystemBuilder({analytics}).Build().supportedGameItemsRegistry;
        StartFeatures(settings);
        sideButtons = SideMapButtonsSystemBuilder().Build().Registry;
        system = *SpecialOffersSystemBuilder(
                      {features, store->products, OpenShop(gameItems, analytics).shop, gameItems, configuration,
                       analytics, levels, std::make_shared<Popups>(), sideButtons,
                       PlacementSystemBuilder({configuration, analytics}).Build().placementRunnableRegistry, inventory,
                       std::make_shared<MapNews>(configuration),
                       BoostersForSagaSystemBuilder({inventory, settings, progression}).Build().boostersForSaga})
                      .Build()
                      .specialOffers;
        features->RegisterFeatureHandlers({});
        features->ServerTimeUpdated(serverTime += 4000);  // beyond the pause between two offers
        Plan(planned);
    }

    void Come() {
        fiber->Start(
            system.popupController->Run(&UIViewManager::Instance(), FlowStartedReason::AutomaticNewOfferPopup));
    }
    static SpecialOfferView* View() { return UIViewManager::Instance().FindView<SpecialOfferView>(); }
    // Shows the next offer on the map, closes it, and returns its name.
    std::string Next() {
        Come();
        SpecialOfferView* view = View();
        if (!view) return "";
        const std::string name = view->Owner().Name();
        view->OnDismissButtonClicked.Raise();
        Frames(40);
        EXPECT_TRUE(fiber->IsTerminated());
        return name.substr(name.find('_') + 1);
    }
    void PayLate(const std::string& session) const {
        const InAppPurchase::PurchaseEventData payment{InAppPurchase::InAppProductVantrelInfo::FullIdentifier("pack1"),
                                                       session,
                                                       {.Id = "payment"},
                                                       InAppPurchase::PurchaseStatus::Succeeded};
        notifier->Deliver(payment);
    }
    SpecialOffer Only() const { return system.availableOffers->GetAllOffers().at(0); }
    std::string Events(const std::string& name) const {
        std::string found;
        for (const auto& event : analytics->events)
            if (event.name == name) found += event.parameters["NoOfferAvailableReason"].ToText() + ";";
        return found;
    }

    std::shared_ptr<PretendProgression> levels = std::make_shared<PretendProgression>();
    std::shared_ptr<MainProgressionManager> progression;
    SpecialOffers system;
    std::shared_ptr<ISideMapButtonControllerProviderRegistry> sideButtons;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

}  // namespace

TEST_F(SpecialOffersTest, NewOnesComeFirstAndOldOnesAfterAPause) {
    Plan({Offer("free", Type::Free), Offer("paid", Type::IAP)});
    levels->level = 4;
    EXPECT_EQ(Next(), "");
    EXPECT_EQ(Events("specialOfferSelectorNoOfferAvailable"), "");
    levels->level = 5;
    EXPECT_EQ(Next(), "paid");
    clock->Move(10);
    EXPECT_EQ(Next(), "free");
    EXPECT_EQ(Next(), "");
    EXPECT_EQ(Next(), "");
    EXPECT_EQ(Events("specialOfferSelectorNoOfferAvailable"), "coolDown,no activatableOffer,activatedOffer;");
    clock->Move(3600);
    EXPECT_EQ(Next(), "");
    clock->Move(5);
    EXPECT_EQ(Next(), "paid");
    planned.push_back(Offer("unseen", Type::Free));
    Plan(planned);
    EXPECT_TRUE(system.popupController->BeginUnseen());
    EXPECT_EQ(Next(), "unseen") << "it may be over after the pause";
    EXPECT_EQ(Next(), "");
}

TEST_F(SpecialOffersTest, BoostersWaitUntilTheyAreOfUse) {
    for (const InventoryItem booster : {InventoryItem::BoosterShield, InventoryItem::BoosterFinalPower}) {
        const std::string& name = booster.Text();
        Plan({Offer(
            name, Type::Coins,
            fmt::format(R"(, "Rewards": {{"OfferEntryRewardConfig": [{{"Type": "{}", "Amount": 3}}]}})", name))});
        const int first = inventory->GetMetaData<BoosterMetaData>(booster)->unlockAtLevelIndex;
        progression->Developer_CompleteLevels(first - 2, 1, false);
        EXPECT_EQ(Next(), "");
        progression->Developer_CompleteLevels(first - 1, 1, false);
        EXPECT_EQ(Next(), name);
    }
}

TEST_F(SpecialOffersTest, OnlyThePriceOfItsTypeCounts) {
    Plan({Offer("free", Type::Free)});
    EXPECT_EQ(Only().GetIAPIdentifierNow(), "");
    EXPECT_EQ(Only().GetCoinPriceNow(), 0);
    Plan({Offer("coins", Type::Coins)});
    EXPECT_EQ(Only().GetIAPIdentifierNow(), "");
    EXPECT_EQ(Only().GetCoinPriceNow(), 40);
    Plan({Offer("money", Type::IAP)});
    EXPECT_EQ(Only().GetPriceNow(), "€ 1.99");
    EXPECT_EQ(Only().GetCoinPriceNow(), 0);
    EXPECT_EQ(Only().GetCommaSeparatedRewardList(), "50xCoin");
}

TEST_F(SpecialOffersTest, WrongSettingsAreNotShown) {
    const std::pair<const char*, const char*> cases[]{
        {R"(, "NewPrice": {"CoinPriceNow": ""})", ""},
        {R"(, "NewPrice": {"CoinPriceNow": "1,000"})", "CoinPriceIsNotANumber"},
        {R"(, "NewPrice": {"CoinPriceNow": "-5"})", "CoinPriceIsNotANumber"},
        {R"(, "Overview": {}, "NewPrice": {"IapPriceNow": "gone"}, "OldPrice": {"IapPriceBefore": "gone"})",
         "NewPriceIsNull_OldPriceIsNull"},
        {R"(, "Overview": {"SpecialOfferType": 7, "SpecialOfferTemplate": 9})", "TypeIsUnknown_TemplateIsUnknown"},
        {R"(, "Overview": {"SpecialOfferType": "Subscription"})", "TypeIsUnknown"},
        {R"(, "Overview": {"SpecialOfferType": "Coins", "SpecialOfferTemplate": "1"})", ""},
        {R"(, "Rewards": {})", "RewardIsEmpty"},
        {R"(, "Rewards": {"OfferEntryRewardConfig": [{"Type": "season-pass-points", "Amount": 1}]})",
         "NotSupportedRewardItemType"},
        {R"(, "Rewards": {"OfferEntryRewardConfig": [{"Type": "Coin", "Amount": -100}]})",
         "RewardAmountIsNotPositive"}};
    for (const auto& [settings, problem] : cases) {
        Plan({Offer("offer", Type::Coins, settings)});
        EXPECT_EQ(Only().GetValidationInfo(), problem) << settings;
    }
}

TEST_F(SpecialOffersTest, CrossesOutTheWholeOldPrice) {
    for (const char* price : {"60", "120000"}) {
        Plan({Offer("offer", Type::Coins, fmt::format(R"(, "OldPrice": {{"CoinPriceBefore": "{}"}})", price))});
        SpecialOfferView& view = SpecialOfferView::Create(Only());
        UIViewManager::Instance().ShowViewInstance(view);
        Frames(40);
        const auto width = [&](const char* path) { return GetElementSize(*view.Owner().Find(path)).x; };
        EXPECT_NEAR(width("Old/Coins/Price/Strike"), width("Old/Coins/Price") + 12, 1) << price;
        view.Close(0);
        Frames(40);
    }
}

TEST_F(SpecialOffersTest, OutlinesPricesButNotTheirCoins) {
    Plan({Offer("offer", Type::Coins)});
    const auto& price = SpecialOfferView::Create(Only()).Owner().Find("Buy/Face/Coins/Price")->Need<UILabel>();
    EXPECT_EQ(price.Text(), "[C] 40");
    EXPECT_FALSE(price.mApplyEffectsToEmbeddedSprites);
}

TEST_F(SpecialOffersTest, ABrokenPictureDoesNotHideThatOfTheTemplate) {
    const FeatureData offer = Offer("offer", Type::Coins);
    Json overview = offer.MetaData["Overview"];
    overview.Set("TextureURL", "https://x/a.png");
    Plan({offer});
    EXPECT_TRUE(SpecialOfferView::Create(Only()).Owner().Find("Stage")->IsActiveSelf());
}

TEST_F(SpecialOffersTest, WhoeverWouldHaveToPayCanCloseIt) {
    for (const Type type : {Type::Free, Type::Coins, Type::IAP}) {
        Plan({Offer(fmt::format("offer{}", static_cast<int>(type)), type)});
        Come();
        ASSERT_TRUE(View());
        EXPECT_EQ(View()->Owner().Find("Close")->IsActiveSelf(), type != Type::Free);
        View()->OnDismissButtonClicked.Raise();
        Frames(40);
    }
}

// The game is killed after each frame in turn, from the tap to the end.
TEST_F(SpecialOffersTest, IsGivenOnceWheneverTheGameEnds) {
    for (const auto [type, price] : {std::pair{Type::Free, 0}, {Type::Coins, 40}, {Type::IAP, 0}}) {
        SCOPED_TRACE(static_cast<int>(type));
        const std::string id = fmt::format("offer{}", static_cast<int>(type));
        inventory->SetAmount(InventoryItem::Coin, 100, {});
        Plan({Offer(id, type)});
        Come();
        Frames(20);
        ASSERT_TRUE(View());
        std::vector<std::string> saved;
        const auto remember = [&] {
            VantrelPlayerPrefs::Save();
            if (std::string now = Files::Read(file).value(); saved.empty() || saved.back() != now)
                saved.push_back(std::move(now));
        };
        remember();
        View()->OnAcceptButtonClicked.Raise();
        for (int i = 0; i < 900 && !fiber->IsTerminated(); ++i) {
            Frames(1);
            remember();
        }
        EXPECT_TRUE(fiber->IsTerminated());
        EXPECT_EQ(inventory->Coins(), 150 - price);
        EXPECT_GT(saved.size(), 1u);

        for (const std::string& state : saved) {
            VantrelPlayerPrefs::Open({});
            Files::Write(file, state);
            Start();
            const bool isPaid = inventory->Coins() != 100;
            Come();  // gives and shows what was paid for
            Frames(300);
            const bool isOffered = !features->IsFeatureDeactivated(id);  // the offer is still at its button
            EXPECT_EQ(inventory->Coins(), isOffered ? 100 : 150 - price);
            EXPECT_FALSE(isPaid && isOffered);
            fiber->Terminate();
            UIViewManager::Instance().CloseAll();
            Frames(40);
        }
    }
}

TEST_F(SpecialOffersTest, IsPaidOnceHoweverOftenItIsTapped) {
    Plan({Offer("offer", Type::IAP)});
    Come();
    for (int frame = 0; frame < 60; ++frame) {
        if (View()) View()->OnAcceptButtonClicked.Raise();
        Frames(1);
    }
    EXPECT_EQ(store->bought.size(), 1u);
    EXPECT_EQ(inventory->Coins(), 150);
}

TEST_F(SpecialOffersTest, CostsNothingUntilItCanBeRead) {
    Plan({Offer("offer", Type::Coins)});
    Come();
    for (const int coins : {100, 110}) {
        Frames(30);
        View()->Owner().Find("Buy")->Send("OnClick");
        Frames(60);
        EXPECT_EQ(inventory->Coins(), coins);
    }
}

TEST_F(SpecialOffersTest, PaidLateItComesOnceMoreToShowItsRewards) {
    Plan({Offer("late", Type::IAP)});
    store->answer = InAppPurchase::PurchaseStatus::Deferred;
    Come();
    View()->OnAcceptButtonClicked.Raise();
    Frames(20);
    ASSERT_TRUE(View()) << "it can be tried again";
    View()->OnDismissButtonClicked.Raise();
    Frames(40);
    VantrelPlayerPrefs::Save();
    const std::string session = store->sessions.front();
    Start();
    PayLate(session);
    levels->level = 1;  // too low for any other offer
    Come();
    Frames(10);
    EXPECT_TRUE(UIViewManager::Instance().FindView<RewardView>());
    EXPECT_EQ(inventory->Coins(), 150);
    EXPECT_TRUE(features->IsFeatureDeactivated("late"));
}

TEST_F(SpecialOffersTest, PaidLateBeforeItIsClosedItShowsItsRewardsAtOnce) {
    Plan({Offer("late", Type::IAP)});
    store->answer = InAppPurchase::PurchaseStatus::Deferred;
    Come();
    View()->OnAcceptButtonClicked.Raise();
    Frames(60);
    ASSERT_TRUE(View());
    EXPECT_EQ(inventory->Coins(), 100);
    PayLate(store->sessions.front());
    Frames(60);
    EXPECT_TRUE(UIViewManager::Instance().FindView<RewardView>());
    EXPECT_EQ(inventory->Coins(), 150);
    EXPECT_TRUE(features->IsFeatureDeactivated("late"));
}

TEST_F(SpecialOffersTest, PaidLateItIsNotForSaleAgainFromItsButton) {
    Plan({Offer("late", Type::IAP)});
    store->answer = InAppPurchase::PurchaseStatus::Deferred;
    Come();
    View()->OnAcceptButtonClicked.Raise();
    Frames(20);
    View()->OnDismissButtonClicked.Raise();
    Frames(40);
    const auto buttons = sideButtons->Providers().at(0)->CreateButtonControllers();
    PayLate(store->sessions.front());
    buttons.at(0)->GetSideMapButtonInstance().Clicked.Raise();
    if (View()) View()->OnAcceptButtonClicked.Raise();
    Frames(60);
    EXPECT_EQ(store->bought.size(), 1u);
    EXPECT_TRUE(UIViewManager::Instance().FindView<RewardView>());
    EXPECT_EQ(inventory->Coins(), 150);
}

TEST_F(SpecialOffersTest, HasAButtonAlsoWhenItsScheduleComesAfterTheMap) {
    const auto buttons = sideButtons->Providers().at(0)->CreateButtonControllers();
    const auto shown = [&] {
        return std::ranges::count_if(buttons, [](const auto& button) { return button->VisibilityChecker({}); });
    };
    Plan({Offer("late", Type::Coins)});
    EXPECT_EQ(shown(), 0) << "it hasn't begun";
    EXPECT_TRUE(system.popupController->BeginUnseen());
    EXPECT_EQ(shown(), 1);
    buttons.back()->GetSideMapButtonInstance().Clicked.Raise();
    EXPECT_TRUE(View());
}

TEST_F(SpecialOffersTest, GoesWhenItEndsOnAnotherDevice) {
    Plan({Offer("offer", Type::IAP)});
    Come();
    Frames(20);
    system.activation->DeactivateOffer("offer", DeactivationReason::RewardGiven);
    Frames(40);
    EXPECT_FALSE(View());
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_EQ(inventory->Coins(), 100);
}

TEST_F(SpecialOffersTest, GoesOnWhenItsViewWasClosedBySomebodyElse) {
    Plan({Offer("offer", Type::Free)});
    Come();
    UIViewManager::Instance().CloseAll();
    Frames(5);
    EXPECT_TRUE(fiber->IsTerminated());
}

TEST_F(SpecialOffersTest, DevelopersCanEndAllThatRun) {
    Plan({Offer("a", Type::Free), Offer("b", Type::IAP), Offer("later", Type::Free)});
    EXPECT_EQ(Next() + Next(), "ba");
    repository->Register(std::make_shared<SpecialOffers>(system));
    const Log::Capture log;
    SpecialOffers::DeactivateAllOffers().run({});
    EXPECT_EQ(log.Text(), "Deactivate b\nDeactivate a\nDeactivate later\n");
    EXPECT_TRUE(features->IsFeatureDeactivated("a"));
    EXPECT_TRUE(features->IsFeatureDeactivated("b"));
    EXPECT_EQ(Next(), "later");
}

TEST_F(SpecialOffersTest, TwoDevicesKeepWhatWasBoughtOnEither) {
    const auto handler = features->GetFeatureHandler<SpecialOffersHandler>();
    const SpecialOfferCustomData here = [] {
        SpecialOfferCustomData data;
        data.GlobalCooldownTimestamp = 70, data.PendingPurchases = {"a", "b"};
        return data;
    }();
    SpecialOfferCustomData there, merged;
    there.GlobalCooldownTimestamp = 90, there.PendingPurchases = {"b", "c"};
    static_cast<IFeatureTypeHandler&>(*handler).MergeTypeData(merged, here, there);
    EXPECT_EQ(merged.GlobalCooldownTimestamp, 90);
    EXPECT_THAT(merged.PendingPurchases, testing::ElementsAre("a", "b", "c"));
}

TEST_F(SpecialOffersTest, RemindersTellAllHours) {
    Plan({Offer("offer", Type::Free, R"(, "Overview": {"NotificationDisplayName": "Starter Pack"})"),
          Offer("unnamed", Type::Free)});
    for (const SpecialOffer& offer : system.availableOffers->GetAllOffers()) offer.Activate();
    const auto handler = features->GetFeatureHandler<SpecialOffersHandler>();
    const auto instance = features->GetActivatedFeature(*handler, "offer");
    EXPECT_EQ(handler->GetNotificationText(TimeSpan::FromSeconds(30 * 3600), instance),
              "The Starter Pack will expire in 30 hours!");
    EXPECT_EQ(handler->GetNotificationText(TimeSpan::FromSeconds(2400), instance),
              "The Starter Pack will expire in 40 minutes!");
    EXPECT_EQ(
        handler->GetNotificationText(TimeSpan::FromSeconds(7200), features->GetActivatedFeature(*handler, "unnamed")),
        "The Special Offer will expire in 2 hours!");
}
