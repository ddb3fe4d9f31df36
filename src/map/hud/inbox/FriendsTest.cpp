#include <algorithm>

#include "accounts/Portraits.h"
#include "accounts/PretendFriends.h"
#include "analytics/GameAnalytics.h"
#include "base/Log.h"
#include "base/StableHash.h"
#include "base/Text.h"
#include "boot/FlowStack.h"
#include "cloud/sync/UserSettingsManager.h"
#include "inventory/CurrencyOverlay.h"
#include "inventory/InventoryManager.h"
#include "inventory/PretendLives.h"
#include "levels/LevelDatabase.h"
#include "levels/MainProgressionManager.h"
#include "lobby/HighscorePanel.h"
#include "lobby/LobbyTest.h"
#include "map/GateManager.h"
#include "map/MapAvatar.h"
#include "map/gates/GateViews.h"
#include "map/hud/MainMapButtonsView.h"
#include "map/hud/inbox/InboxView.h"
#include "platform/Configuration.h"
#include "shop/ButtonPurchase.h"
#include "shop/PretendShop.h"
#include "ui/AnimatedButton.h"
#include "ui/Dialogs.h"

namespace {

struct Retriever final : IAvatarDataRetriever {
    MapAvatar::BackgroundSide DetermineSideFromLocalPosition(vec3) const override {
        return MapAvatar::BackgroundSide::None;
    }
};

struct FriendsTest : LobbyTest {
    FriendsTest() {
        friends.Register(repository);
        repository.Register<IInventoryManager>(inventory);
        repository.Register<ILivesManager>(lives);
        repository.Register(gates);
    }

    // The cells of a strip with so many scores, as "1 2 +". The + stands for the offer to ask friends.
    std::string StripOf(int rows, int own) {
        auto& scores = friends.scores->scores.emplace();
        for (int i = 0; i < rows; ++i)
            scores.push_back({.score = 100 - i, .userId = i == own ? "me" : "", .deviceId = std::to_string(i)});
        SceneObject& object = Resources::Clone("Map/HighscorePanel");
        object.Need<HighscorePanel>().Initialize(LevelProxy("Main", {rows}));
        Frames(3);
        list = object.GetInTree<UIListPanel>();
        std::string strip;
        for (const auto& cell : list->ScrollRoot().Children()) {
            const SceneObject* name = cell->Get<HighscoreCell>() ? cell->Find("Name") : nullptr;
            strip += name ? name->Get<UILabel>()->Text().substr(0, 1) + " " : "+ ";
        }
        return strip;
    }

    // Opens the inbox with one letter, and answers it.
    void Answer(const std::string& type, const std::string& from = "mia") {
        friends.letters->requests = {{.Id = "1", .FromId = from, .Data = {.Type = type, .FromName = "Mia"}}};
        inbox = views.ShowView<InboxView>().View();
        Frames(2);
        inbox->Owner().GetInTree<InboxItem>()->Owner().Send("Clicked");
        Frames(2);
    }
    bool IsLetterThere() const { return !friends.letters->requests.empty(); }

    PretendFriends friends;
    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    std::shared_ptr<InventoryManager> inventory = std::make_shared<InventoryManager>(settings);
    std::shared_ptr<PretendLives> lives = std::make_shared<PretendLives>();
    std::shared_ptr<MainProgressionManager> progression =
        std::make_shared<MainProgressionManager>(settings, nullptr, std::make_shared<DefaultLevelAmountProvider>());
    std::shared_ptr<GateManager> gates =
        std::make_shared<GateManager>(progression, std::make_shared<ConfigurationRepository>(), settings, inventory);
    Handle<UIListPanel> list;
    Handle<InboxView> inbox;
};

}  // namespace

TEST_F(FriendsTest, TheStripShowsThePlayerAndAsksForFriendsBetween) {
    EXPECT_EQ(StripOf(2, -1), "1 2 + ");
    EXPECT_EQ(StripOf(5, -1), "1 2 3 4 + 5 ");
    EXPECT_EQ(StripOf(9, 5), "1 2 3 4 + 5 6 7 8 + 9 ");
    const SceneObject& own = *list->ScrollRoot().Children()[6];
    EXPECT_TRUE(own.Get<HighscoreCell>()->Owner().Find("Me")->IsActive());
    EXPECT_FLOAT_EQ(list->ActualScrollOffset().x, -own.LocalPosition().x);
}

TEST_F(FriendsTest, WhoAsksFriendsStillGetsTheNewScores) {
    friends.scores->isAsking = true;
    EXPECT_EQ(StripOf(1, -1), "1 + ");
    list->Owner().Parent()->Send("ButtonAskOther");
    friends.scores->scores->push_back({.score = 7});
    friends.scores->isAsking = false;
    Frames(2);
    EXPECT_EQ(list->ScrollRoot().Children().size(), 3u);
}

TEST_F(FriendsTest, TheStripTellsWhenItHasScoresAndGoesWhenThereAreNone) {
    SceneObject& object = Resources::Clone("Map/HighscorePanel");
    auto& panel = object.Need<HighscorePanel>();
    int updates = 0;
    const Subscription updated = panel.UIUpdated.Subscribe([&] { ++updates; });
    friends.scores->scores.emplace();
    panel.Initialize(LevelProxy("Main", {3}));
    Frames(2);
    EXPECT_EQ(updates, 1);
    EXPECT_TRUE(object.IsActive());
    friends.scores->scores.reset();
    panel.Initialize(LevelProxy("Main", {3}));
    Frames(2);
    EXPECT_EQ(updates, 1);
    EXPECT_FALSE(object.IsActive());
}

TEST_F(FriendsTest, TheStripStaysForWhoIsSignedOutWhileItLoads) {
    friends.scores->isAsking = true;
    SceneObject& object = Resources::Clone("Map/HighscorePanel");
    object.Need<HighscorePanel>().Initialize(LevelProxy("Main", {3}));
    Frames(2);
    friends.account->user.reset();
    friends.account->userChanged.Raise(std::nullopt);
    friends.scores->isAsking = false;
    Frames(2);
    EXPECT_TRUE(object.IsActive()) << "nothing offers him to sign in again";
}

// The player's new points are in the list before its strip is shown. He sees only once how he overtakes a friend.
TEST_F(FriendsTest, WhoOvertakesAFriendSeesItOnce) {
    const auto isAhead = [&](int points, float seconds) {
        friends.scores->scores = {{.score = 200, .deviceId = "mia"}, {.score = points, .userId = "me"}};
        std::ranges::sort(*friends.scores->scores, std::greater(), &CloudScore::score);
        SceneObject& object = Resources::Clone("Map/HighscorePanel");
        object.Need<HighscorePanel>().Initialize(LevelProxy("Main", {12}));
        Seconds(seconds);
        const auto& rows = object.GetInTree<UIListPanel>()->ScrollRoot().Children();
        const bool isFirst = rows[0]->Find("Me")->IsActive(),
                   isInOrder = rows[0]->LocalPosition().x < rows[1]->LocalPosition().x;
        EXPECT_EQ(rows[isInOrder ? 0 : 1]->Find("Name")->Need<UILabel>().Text().substr(0, 2), "1.");
        return isInOrder == isFirst;
    };
    EXPECT_FALSE(isAhead(100, 0.2f));
    EXPECT_FALSE(isAhead(300, 0.2f));
    EXPECT_TRUE(isAhead(400, 0.2f));
    EXPECT_FALSE(isAhead(150, 0.2f));
    EXPECT_TRUE(isAhead(250, 2));
}

TEST_F(FriendsTest, AGiftIsTakenInTheStepThatGivesIt) {
    inventory->SetAmount(InventoryItem::Life, 5, {});
    Answer("life");
    EXPECT_TRUE(IsLetterThere());  // the player has all his lives, so the letter stays for later
    inventory->SetAmount(InventoryItem::Life, 4, {});
    lives->secondsOfUnlimited = 60;
    Answer("life");
    EXPECT_TRUE(IsLetterThere());
    lives->secondsOfUnlimited = 0;
    Answer("life");
    EXPECT_FALSE(IsLetterThere());  // the letter is answered while the player still reads the message
    EXPECT_NE(views.FindView<MessageBoxView>(), nullptr);
    EXPECT_EQ(inventory->GetAmount(InventoryItem::Life), 5);
}

TEST_F(FriendsTest, TheMapTellsOfALetterAtOnce) {
    const Log::Capture log;  // features have buttons there that this test knows nothing of
    SceneObject& view = Resources::Clone("Map/MainMapButtonsView");
    views.ShowViewInstance(view.Need<MainMapButtonsView>());
    Frames(2);
    const SceneObject* badge = view.Find("Deck/Inbox")->GetInTree<ButtonWithBadge>()->Owner().Find("Badge");
    EXPECT_FALSE(badge->IsActive());
    friends.letters->requests = {{.Id = "1"}, {.Id = "2"}};
    friends.letters->AppRequestsUpdated.Raise();
    EXPECT_TRUE(badge->IsActive());
    EXPECT_EQ(badge->GetInTree<UILabel>()->Text(), "2");
    friends.account->isLoggedIn = false;
    friends.letters->AppRequestsUpdated.Raise();
    EXPECT_FALSE(view.Find("Deck/Inbox")->IsActive()) << "nobody can write to him";
}

TEST_F(FriendsTest, AGiftIsHisOnceTheNetworkSaysSo) {
    using enum ClaimOutcome;
    inventory->SetAmount(InventoryItem::Life, 2, {});
    for (const auto claim : {Open, IsTaken}) {
        friends.letters->nextClaim = claim;
        Answer("life");
        EXPECT_EQ(inventory->GetAmount(InventoryItem::Life), 2);
        EXPECT_NE(views.FindView<MessageBoxView>(), nullptr) << "nobody tells him why";
        views.CloseAll();
        Frames(60);
    }
    friends.letters->nextClaim = IsHis;
    ASSERT_FALSE(gates->PlayerOnGate());
    Answer("key");
    EXPECT_TRUE(IsLetterThere()) << "it would be lost where no gate is";
}

TEST_F(FriendsTest, TheInboxOpensAtTheTopAndStaysWhereThePlayerIs) {
    const AppRequest letter{.FromId = "mia", .Data = {.Type = "life", .FromName = "Mia"}};
    friends.letters->requests.assign(20, letter);
    auto& panel = *views.ShowView<InboxView>().View()->Owner().GetInTree<UIListPanel>();
    Frames(2);
    const auto heightOfFirst = [&] { return panel.ScrollRoot().Children().front()->Position().y; };
    EXPECT_TRUE(panel.ScrollRoot().Children().front()->IsActive());
    for (const int row : {0, 10}) {
        panel.SetScrollToItem(row);
        const float height = heightOfFirst();
        friends.letters->requests.push_back(letter);
        friends.letters->AppRequestsUpdated.Raise();
        EXPECT_NEAR(heightOfFirst(), height, 0.1f) << "a letter has come below";
        friends.letters->requests.pop_back();
        friends.letters->AppRequestsUpdated.Raise();
        EXPECT_NEAR(heightOfFirst(), height, 0.1f) << "it was taken";
    }
}

TEST_F(FriendsTest, TheInboxKnowsWhetherThereAreNoLetters) {
    using enum IAppRequestRepository::State;
    const auto show = [&](IAppRequestRepository::State state) {
        friends.letters->state = state;
        const auto view = views.ShowView<InboxView>().View();
        Frames(3);
        std::string shown;
        if (view->Owner().Find("Spinner")->IsActive()) shown = "...";
        if (const auto* none = view->Owner().Find("NoMessages"); none->IsActive())
            shown += none->GetInTree<UILabel>()->Text();
        views.CloseAll();
        Frames(60);
        return shown;
    };
    EXPECT_EQ(show(Complete), "No letters today");
    EXPECT_EQ(show(Asking), "...");
    EXPECT_EQ(show(Unreachable), "The post is late today");

    const auto isTurning = [&] { return inbox->Owner().Find("Spinner")->IsActive(); };
    friends.letters->isClaiming = true;
    Answer("life");
    EXPECT_TRUE(isTurning()) << "the player doesn't see that his gift is on its way";
    friends.letters->isClaiming = false;
    Frames(2);
    EXPECT_FALSE(isTurning());
}

// A friend without a picture of her own gets the same face on the map and in the inbox.
TEST_F(FriendsTest, AFriendHasOneFaceEverywhere) {
    const CloudUser rosa{.cloudId = "5f0c", .externalId = "1007", .displayName = "Rosa Marino"};
    const auto faceIn = [](SceneObject& object) { return object.GetInTree<RoundPicture>(true)->MainTexture(); };
    SceneObject& onMap = Resources::Clone("Map/Avatars/FriendAvatar");
    const Retriever sides;
    onMap.Need<MapAvatar>().Initialize(sides, rosa);
    friends.letters->canSend = false;  // the answer can't be sent, so her letter stays
    Answer("askforlives", rosa.externalId);
    ASSERT_NE(faceIn(onMap), nullptr);
    EXPECT_EQ(faceIn(inbox->Owner().GetInTree<InboxItem>()->Owner()), faceIn(onMap));
}

TEST_F(FriendsTest, AFriendWhoseNameIsUnknownHasOneMadeUpNameEverywhere) {
    friends.account->friends = {{.cloudId = "1", .externalId = "mia"}};
    friends.scores->scores = {{.score = 7, .userId = "1"}};
    SceneObject& strip = Resources::Clone("Map/HighscorePanel");
    strip.Need<HighscorePanel>().Initialize(LevelProxy("Main", {0}));
    friends.letters->requests = {{.Id = "1", .FromId = "mia", .Data = {.Type = "askforlives"}}};
    const auto letters = views.ShowView<InboxView>().View();
    Frames(3);
    const std::string name = PortraitsTextureDatabase::GetRandomName(StableHash("mia"));
    EXPECT_EQ(strip.GetInTree<HighscoreCell>()->Owner().Find("Name")->Get<UILabel>()->Text(), "1. " + name);
    EXPECT_EQ(letters->Owner().GetInTree<InboxItem>()->Owner().Find("Text")->Get<UILabel>()->Text(),
              name + " asks for a life");
}

TEST_F(FriendsTest, TheMapLooksForLettersLessOftenWhileNothingComes) {
    const Log::Capture log;
    SceneObject& view = Resources::Clone("Map/MainMapButtonsView");
    views.ShowViewInstance(view.Need<MainMapButtonsView>());
    const auto looksIn = [&](int seconds) {
        const int before = friends.letters->looks;
        for (int i = 0; i < 2 * seconds; ++i) scene.Frame(0.5f);
        return friends.letters->looks - before;
    };
    EXPECT_GE(looksIn(60), 2);
    looksIn(600);
    EXPECT_LE(looksIn(600), 2);
    friends.letters->AppRequestsUpdated.Raise();
    EXPECT_GE(looksIn(60), 2) << "a friend plays, too";
}

TEST_F(FriendsTest, WhoAsksGetsAnAnswerOfHisOwn) {
    friends.letters->canSend = false;
    Answer("askforkey");
    EXPECT_TRUE(IsLetterThere());
    EXPECT_EQ(views.FindView<MessageBoxView>(), nullptr) << "he didn't want it";
    friends.letters->error = "FacebookDialogException: net::ERR_INTERNET_DISCONNECTED";
    Answer("askforkey");
    EXPECT_TRUE(IsLetterThere());
    ASSERT_NE(views.FindView<MessageBoxView>(), nullptr);
    views.FindView<MessageBoxView>()->Close(0);
    Frames(60);
    friends.letters->error = "There is no friend to send this to";
    friends.profile->friends = {{.Id = "ben"}};
    Answer("askforkey", "ben");
    EXPECT_TRUE(IsLetterThere());
    Answer("askforkey");
    EXPECT_FALSE(IsLetterThere()) << "she isn't a friend any more, and nobody could ever answer her";
    views.CloseAll();
    Frames(60);
    friends.letters->canSend = true;
    Answer("askforkey", "ben");
    EXPECT_FALSE(IsLetterThere());
    ASSERT_EQ(friends.letters->sent.size(), 1u);
    EXPECT_EQ(friends.letters->sent[0], std::pair(SendableAppRequest::Key, std::vector<std::string>{"ben"}));
    Answer("hug");  // from a later version of the game
    EXPECT_FALSE(IsLetterThere());
}

TEST_F(FriendsTest, AKeyCountsOnceForEachFriendAndNeverWithoutOne) {
    int gate = 0;
    while (progression->GetDatabase()->GetGateIndex(gate) < 0) ++gate;
    progression->Developer_CompleteLevels(gate - 1, 2, false);
    ASSERT_TRUE(gates->PlayerOnGate());
    for (const char* from : {"", "mia", ""}) {
        Answer("key", from);
        EXPECT_FALSE(IsLetterThere());
    }
    Answer("key", "mia");
    EXPECT_TRUE(IsLetterThere()) << "it fits the next gate";
    EXPECT_EQ(gates->CurrentGateKeys(), 1);

    gates->UnlockGate();
    do ++gate;
    while (progression->GetDatabase()->GetGateIndex(gate) < 0);
    progression->Developer_CompleteLevels(gate - 1, 2, false);
    ASSERT_TRUE(gates->PlayerOnGate());
    Answer("key", "mia");
    EXPECT_FALSE(IsLetterThere());
    EXPECT_EQ(gates->CurrentGateKeys(), 1);
}

// The support may have brought back a lost game, so the player may have had this gate's reward before.
TEST_F(FriendsTest, TheLastKeyOpensTheGateAlsoForWhoHadItsReward) {
    int gate = 0;
    while (progression->GetDatabase()->GetGateIndex(gate) < 0) ++gate;
    progression->Developer_CompleteLevels(gate - 1, 2, false);
    inventory->AddPresent("gate/0", {{InventoryItem::Coin, 1}}, {});
    for (const char* from : {"ann", "ben"}) gates->AddKey(from);
    repository.Register<IShopManager>(std::make_shared<PretendShop>());
    repository.Register(std::make_shared<AnalyticsContext>());
    Answer("key");
    views.GetTopLayerView()->Close(0);  // the player has read that a key came, and now sees it go into the lock
    bool isMapCovered = false;
    const auto left = views.viewWillDisappear.Subscribe(
        [&](const UIView& view) { isMapCovered = view.Get<SagaGateView>() && views.FindView<GateUnlockedView>(); });
    Seconds(5);
    EXPECT_TRUE(isMapCovered) << "the gate is open there already";
    EXPECT_EQ(inventory->Coins(), 1);
}

// He has what lies behind the gate as soon as it opens, but sees it only then.
TEST_F(FriendsTest, TheCoinsBehindAGateAreNotCountedBeforeItOpens) {
    const auto shop = std::make_shared<PretendShop>();
    repository.Register<IShopManager>(shop);
    repository.Register(std::make_shared<AnalyticsContext>());
    for (const bool isBought : {true, false}) {
        SCOPED_TRACE(isBought);
        int gate = progression->GetFarthestUnlockedLevelIndex();
        while (progression->GetDatabase()->GetGateIndex(gate) < 0) ++gate;
        progression->Developer_CompleteLevels(gate - 1, 2, false);
        ASSERT_TRUE(gates->PlayerOnGate());
        const std::string before = std::to_string(inventory->Coins());
        for (const char* from : {"ann", "ben", "mia"}) {
            if (!isBought) gates->AddKey(from);
        }
        const auto view = views.ShowView<SagaGateView>();
        Seconds(0.5f);
        if (isBought) {
            view->Owner().GetInTree<ButtonPurchase>()->Button().FireEvent();
            gates->UnlockGate();
            shop->answer(true);
            Frames(2);
        }
        EXPECT_NE(std::to_string(inventory->Coins()), before);
        const auto* bar = views.FindOverlay<CurrencyOverlay>();
        ASSERT_TRUE(bar);
        EXPECT_EQ(bar->coinButton->Owner().Find("Amount")->Need<UILabel>().Text(), before);
        Seconds(4);
        views.CloseAll();
        Seconds(1);
    }
}

// Another device of the player may open it while he looks at it here.
TEST_F(FriendsTest, NobodyPaysForAGateThatIsOpen) {
    int gate = 0;
    while (progression->GetDatabase()->GetGateIndex(gate) < 0) ++gate;
    progression->Developer_CompleteLevels(gate - 1, 2, false);
    const auto shop = std::make_shared<PretendShop>();
    repository.Register<IShopManager>(shop);
    repository.Register(std::make_shared<AnalyticsContext>());
    const auto view = views.ShowView<SagaGateView>();
    Frames(2);
    gates->UnlockGate();
    view->Owner().GetInTree<ButtonPurchase>()->Button().FireEvent();
    EXPECT_FALSE(shop->answer);
    Seconds(1);
    EXPECT_TRUE(views.FindView<GateUnlockedView>()) << "the button leads on";
}

TEST_F(FriendsTest, WithoutANetworkTheInboxOffersToLogIn) {
    friends.account->isLoggedIn = false;
    friends.letters->requests = {{.Id = "1", .Data = {.Type = "life"}}};
    auto view = views.ShowView<InboxView>();
    EXPECT_FALSE(view->Owner().Find("List")->IsActive());
    EXPECT_TRUE(view->Owner().Find("NotConnected")->IsActive());
    view->Owner().Send("ButtonFacebookLoginClicked");
    Frames(2);
    ASSERT_NE(views.GetTopLayerView(), view.View());  // another view asks the player how he wants to sign in
    friends.account->isLoggedIn = true;
    views.GetTopLayerView()->Close(0);
    Frames(60);
    EXPECT_TRUE(view->Owner().Find("List")->IsActive());
}
