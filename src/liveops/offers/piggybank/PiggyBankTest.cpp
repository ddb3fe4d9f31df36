#include "engine/audio/AudioDevice.h"
#include "inventory/RewardView.h"
#include "levels/PretendProgression.h"
#include "liveops/offers/PiggyBankManager.h"
#include "liveops/offers/piggybank/PiggyBankProvider.h"
#include "liveops/offers/piggybank/PiggyBankViews.h"
#include "shop/ShopFixture.h"

using State = PiggyBankManager::PiggyBankState;
using InAppPurchase::PurchaseStatus;

namespace {

constexpr const char* document = R"({
    "PiggyBankConfig": {"Enabled": true, "LevelRequired": 10, "CoinsPerLevel": 5, "CoinsPerBooster": 2,
        "CoinsRequiredForPaidOpening": 100, "InitialCapacity": 150, "CapacityIncrease": 100, "MaximumCapacity": 200,
        "InitialInterval": 8, "Interval": 6,
        "OfferItems": [{"Type": "BoosterRainbow", "Amount": 2}, {"Type": "BoosterRainbow", "Amount": -1}]},
    "IAPConfig": {"InAppProducts": [{"Identifier": "open", "Price": 2}, {"Identifier": "offer", "Price": 3}]},
    "ShopConfig": {"ShopItems": [{"Identifier": "PiggyBankOpen", "IAPIdentifier": "open"},
        {"Identifier": "PiggyBankOffer", "IAPIdentifier": "offer"}]}})";

struct PiggyBankTest : ShopFixture {
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>(document);
    std::shared_ptr<PretendProgression> progression = std::make_shared<PretendProgression>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    IPlayFlowEvents playFlows;
    std::shared_ptr<PiggyBankProvider> provider;
    std::shared_ptr<PiggyBankManager> bank;

    // Starts the game with the contents of this file.
    void Begin(const Files::Path& saved = {}) {
        Start(saved, configuration);
        std::vector<InAppPurchase::ProductStoreInfo> sold;
        for (const auto& product : store->products->GetConfigDefinedProducts())
            sold.push_back({.ProductIdentifier = product->VantrelInfo.FullIdentifier()});
        store->products->UpdateFromStoreInfo(sold);
        provider = std::make_shared<PiggyBankProvider>(
            std::make_shared<ShopSystem>(
                ShopSystem{.shopManager = shop, .products = store->products, .purchaseFlowFactory = store}),
            playFlows);
        bank = std::make_shared<PiggyBankManager>(PiggyBankServices{.progression = progression,
                                                                    .provider = provider,
                                                                    .configuration = configuration,
                                                                    .settings = settings,
                                                                    .inventory = inventory,
                                                                    .analytics = analytics});
    }
    void WinLevel() {
        provider->LevelPlayed.Raise();
        ++progression->level;
    }
};

}  // namespace

TEST_F(PiggyBankTest, OpensForFreeEveryFewLevels) {
    Begin();
    EXPECT_EQ(bank->GetCurrentState(), State::Tutorial);
    provider->LevelPlayed.Raise();
    EXPECT_EQ(bank->CollectedCoins(), 0) << "before the player knows of it";
    bank->TutorialShown();
    std::string openings;
    while (progression->level < 33) {
        if (bank->GetCurrentState() == State::FreeOpening) {
            openings += fmt::format("{}:{} ", progression->level, bank->CollectedCoins());
            bank->ClaimContent(false);
        }
        WinLevel();
    }
    EXPECT_EQ(openings, "20:40 26:30 32:30 ");
    EXPECT_EQ(inventory->Coins(), 100);
}

TEST_F(PiggyBankTest, TellsWhatTheOtherDeviceHasPutIn) {
    Begin();
    bank->TutorialShown();
    int shown = 0;
    const Subscription updated = bank->ContentUpdated.Subscribe([&] { shown = bank->CollectedCoins(); });
    inventory->Add(InventoryItem::PiggyBankCoin, 40, {});
    settings->settingsSynced.Raise();
    EXPECT_EQ(shown, 40);
}

TEST_F(PiggyBankTest, CatchesUpWithWhoIsFarAhead) {
    Begin();
    bank->TutorialShown();
    progression->level = 33;
    std::string levels;
    for (; bank->GetCurrentState() == State::FreeOpening; bank->ClaimContent(false))
        levels += fmt::format("{} ", bank->GetNextFreeOpenLevelHumanNumber());
    EXPECT_EQ(levels, "20 26 32 ");
    EXPECT_EQ(bank->GetNextFreeOpenLevelHumanNumber(), 38);
}

TEST_F(PiggyBankTest, GivesWhatIsPaidForOnce) {
    const AudioDevice device(AudioDevice::Output::Silent);
    for (const PurchaseStatus outcome :
         {PurchaseStatus::Succeeded, PurchaseStatus::Cancelled, PurchaseStatus::Failed, PurchaseStatus::Deferred}) {
        SCOPED_TRACE(static_cast<int>(outcome));
        Begin();
        bank->TutorialShown();
        bank->AddCoins(120);
        EXPECT_EQ(bank->GetCurrentState(), State::PaidOpening);
        store->answer = outcome;
        std::optional<PurchaseStatus> told;
        bank->Purchase(ShopItemIdentifier::PiggyBankOpen, [&](PurchaseStatus status) {
            told = status;
            EXPECT_EQ(inventory->Coins(), status == PurchaseStatus::Succeeded ? 120 : 0) << "in the same step";
        });
        Frames(20);
        EXPECT_EQ(told, outcome);
        EXPECT_TRUE(outcome != PurchaseStatus::Succeeded || scene.Find("PurchaseSuccessful"));
        if (outcome == PurchaseStatus::Cancelled || outcome == PurchaseStatus::Failed) {
            EXPECT_EQ(bank->CollectedCoins(), 120);
            continue;
        }
        // A late payment is given by the shop.
        if (outcome == PurchaseStatus::Deferred)
            shop->HandleShopItemBought(*shop->GetShopItem(ShopItemIdentifier::PiggyBankOpen));
        EXPECT_EQ(inventory->Coins(), 120);
        EXPECT_EQ(bank->CollectedCoins(), 0);
        EXPECT_EQ(bank->Capacity(), 200);
        EXPECT_EQ(bank->AvailableCapacityIncrease(), 0);
        EXPECT_EQ(analytics->events.back().name, "piggyBankContentPurchased");
        EXPECT_EQ(analytics->events.back().parameters["Capacity"].ToText(), "150");
    }
}

// The store answers late. Meanwhile the player closes the screen and opens it again.
TEST_F(PiggyBankTest, ShowsWhatIsPaidLateToWhoeverLooks) {
    Begin();
    bank->TutorialShown();
    bank->AddCoins(120);
    store->answer = PurchaseStatus::Deferred;
    const auto payLate = [this](ShopItemIdentifier item) {
        shop->HandleShopItemBought(*shop->GetShopItem(item));
        Frames(1);
    };
    auto& views = UIViewManager::Instance();
    auto fiber = Fiber::Run(bank->RunPiggyBankViewController());
    Frames(1);
    views.FindView<PiggyBankView>()->OpenButtonClicked.Raise();
    Frames(20);
    ASSERT_TRUE(views.FindView<PiggyBankView>());
    views.FindView<PiggyBankView>()->Close(0);
    Frames(40);
    EXPECT_TRUE(fiber->IsTerminated());
    fiber = Fiber::Run(bank->RunPiggyBankViewController());
    Frames(1);
    payLate(ShopItemIdentifier::PiggyBankOpen);
    EXPECT_EQ(inventory->Coins(), 120);
    Frames(150);
    EXPECT_TRUE(fiber->IsTerminated()) << "an empty bank is still for sale";
    EXPECT_FALSE(views.FindView<PiggyBankView>());

    settings->GetSettings<PiggyBankPersistableState>().Capacity = 100;
    fiber = Fiber::Run(bank->RunPiggyBankOfferViewController());
    Frames(1);
    views.FindView<PiggyBankOfferView>()->BuyOfferClicked.Raise();
    Frames(20);
    payLate(ShopItemIdentifier::PiggyBankOffer);
    EXPECT_TRUE(views.FindView<GenericRewardGridView>());
    EXPECT_EQ(inventory->GetAmount("BoosterRainbow"), 2);
    EXPECT_EQ(bank->Capacity(), 200);
    fiber->Terminate();
}

// Its picture would promise coins that nobody gets.
TEST_F(PiggyBankTest, SellsNoOfferWithoutItems) {
    std::string text = document;
    configuration->Set(Json::Parse(text.replace(text.find("OfferItems"), 10, "FormerItems")));
    Begin();
    EXPECT_TRUE(Fiber::Run(bank->RunPiggyBankOfferViewController())->IsTerminated());
}

// The screen still offers to open the bank for free when another device's settings arrive, in which it was opened.
TEST_F(PiggyBankTest, SellsNothingToWhoWasPromisedAFreeOpening) {
    Begin();
    bank->TutorialShown();
    bank->AddCoins(120);
    progression->level = 20;
    const auto fiber = Fiber::Run(bank->RunPiggyBankViewController());
    Frames(1);
    auto* view = UIViewManager::Instance().FindView<PiggyBankView>();
    settings->GetSettings<PiggyBankPersistableState>().MergeFromOther({.StartingLevel = 12, .FreeOpenLevel = 20},
                                                                      nullptr);
    inventory->SetAmount(InventoryItem::PiggyBankCoin, 0, {});
    view->OpenButtonClicked.Raise();
    Frames(20);
    EXPECT_TRUE(store->bought.empty());
    EXPECT_EQ(view->ShownState(), State::Locked);
    fiber->Terminate();
}

// The game is killed after every frame. The stored coins are always either in the bank or with the player.
TEST_F(PiggyBankTest, LosesAndDoublesNothingWhenTheGameIsKilled) {
    for (const bool isPaid : {false, true}) {
        Files::Delete(file.parent_path());
        std::filesystem::create_directories(file.parent_path());
        progression->level = 12;
        Begin(file);
        bank->TutorialShown();
        bank->AddCoins(120);
        progression->level = isPaid ? 12 : 20;
        int given = 0;
        std::vector<Files::Path> copies;
        for (int frame = 0; frame < 20; ++frame) {
            if (frame == 3 && isPaid) bank->Purchase(ShopItemIdentifier::PiggyBankOpen, [](PurchaseStatus) {});
            if (frame == 3 && !isPaid) bank->ClaimContent(false);
            Frames(1);
            VantrelPlayerPrefs::Save();
            copies.push_back(file.parent_path() / fmt::format("copy{}", frame));
            std::filesystem::copy_file(file, copies.back(), std::filesystem::copy_options::overwrite_existing);
        }
        for (const Files::Path& copy : copies) {
            Begin(copy);
            EXPECT_EQ(bank->CollectedCoins() + inventory->Coins(), 120) << copy;
            given += inventory->Coins() == 120;
        }
        EXPECT_GT(given, 0);
        EXPECT_LT(given, 20);
    }
}

// The store reports the payment after the bank was opened for free. Until then it refuses to sell another opening.
TEST_F(PiggyBankTest, GivesWhatWasInItWhenItWasPaidFor) {
    Begin();
    bank->TutorialShown();
    bank->AddCoins(120);
    for (const PurchaseStatus answer : {PurchaseStatus::Deferred, PurchaseStatus::Failed}) {
        store->answer = answer;
        bank->Purchase(ShopItemIdentifier::PiggyBankOpen, [](PurchaseStatus) {});
        Frames(20);
        bank->AddCoins(20);
    }
    progression->level = 20;
    bank->ClaimContent(false);
    EXPECT_EQ(inventory->Coins(), 150);
    // Of the next payment nothing is known, as after a new installation. It was for a bank with 100 coins or more.
    for (const int coins : {270, 370}) {
        shop->HandleShopItemBought(*shop->GetShopItem(ShopItemIdentifier::PiggyBankOpen));
        EXPECT_EQ(inventory->Coins(), coins);
    }
}
