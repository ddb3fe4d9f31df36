// Letters to the people behind the game, with the peer's help desk at the other end.
#include <gmock/gmock.h>

#include "cloud/client/RequestFactory.h"
#include "cloud/client/UserSupportRecords.h"
#include "engine/render/PictureWriter.h"
#include "game/SeasonTest.h"
#include "inventory/ILivesManager.h"
#include "levels/IMainProgression.h"
#include "liveops/offers/PiggyBankManager.h"
#include "liveops/seasonpass/SeasonPassProgression.h"
#include "platform/MapPopupManager.h"
#include "runtime/FiberHelper.h"
#include "support/Conversations.h"
#include "support/UserSupport.h"
#include "support/core/ConversationRequests.h"
#include "support/core/SupportServices.h"
#include "support/game/Pictures.h"
#include "support/views/ConversationView.h"
#include "ui/UIViewManager.h"

using namespace UserSupport;
using testing::ElementsAre;

namespace {

const std::string endpoints = "/game/v1/user-support-conversations/";

struct HelpDeskTest : OnlineTest {
    void Tell(const std::string& letters) { Files::Write(folder / "peer/support.json", letters); }
    static void WaitUntilReady(QuietGame& game) {
        EXPECT_TRUE(game.Await([&] { return game.Get<IAccount>()->HasValidCloudDevice(); }));
    }

    struct Desk {
        explicit Desk(QuietGame& game) : game(game), services(*game.Get<SupportServices>()) { WaitUntilReady(game); }

        RequestResult Load() {
            const EnumeratorResult<RequestResult> result;
            game.Run(services.requests->LoadMessages(result));
            return result;
        }
        RequestResult Claim() {
            const EnumeratorResult<RequestResult> result;
            game.Run(services.requests->Claim(services.conversations->GetMessagesWithGifts(), result));
            return result;
        }
        RequestResult Write(const std::string& text) {
            const EnumeratorResult<RequestResult> result;
            game.Run(services.requests->SubmitMessage(text, {}, result));
            return result;
        }
        ConversationView& Open() {
            game.Get<IUserSupportViewControllerFactory>()->CreateConversationViewController()->ShowView();
            game.Frames(1);
            return *UIViewManager::Instance().FindView<ConversationView>();
        }
        // The names of the windows that come up there.
        std::string VisitMap() {
            std::string names;
            const auto fiber =
                Fiber::Run(game.Get<IMapPopupManager>()->Run({}, false, -1, EnumeratorResult<PopupResult>()));
            EXPECT_TRUE(game.Await([&] {
                if (UIView* view = UIViewManager::Instance().GetTopLayerView(); view && !view->IsClosing()) {
                    names += view->Owner().Name() + " ";
                    view->Close(0);
                }
                return fiber->IsTerminated();
            }));
            return names;
        }
        // As a letter of the staff brings it back.
        Message SavedGame() const {
            const Json document(JsonTable{{"privateSettings", game.Get<IUserSettings>()->GetPrivateSettings()},
                                          {"publicSettings", game.Get<IUserSettings>()->GetPublicSettings()}});
            return Message(UserSupportMessageDTO{
                .id = "a", .backup = UserSupportBackupDTO{.state = "pending", .data = document.Write()}});
        }
        bool SeesNoAds() const { return game.Get<InAppPurchase::IUser>()->IsPayingUser(); }
        std::vector<std::string> Texts() const {
            std::vector<std::string> texts;
            for (const Message& message : services.conversations->GetMessages())
                texts.push_back(message.sender + ": " + message.body);
            return texts;
        }

        QuietGame& game;
        SupportServices& services;
    };
    void SendWithoutAnswer(Desk& desk, const std::string& letter, bool isHeard) {
        desk.services.user->SetName("Ida");
        peer->ForgetRequests();
        peer->Provoke({.path = endpoints + "submit", .isServed = isHeard, .ending = Trouble::Ending::Held});
        desk.Open().SubmitMessage.Raise(letter);
        EXPECT_TRUE(desk.game.Await([&] { return std::ranges::count(peer->Paths(), endpoints + "submit"); }));
    }
};

constexpr auto aGift = R"([{"body": "Ahoy!", "attachments": [{"name": "Coin", "amount": 100}]}])";

}  // namespace

TEST_F(HelpDeskTest, AnswersALetterWithAGiftThatIsThereOnce) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    const int before = game.Coins();
    desk.services.user->SetName("Ida");
    EXPECT_TRUE(desk.Write("May I have a gift?").wasSuccessful);
    EXPECT_THAT(desk.Texts(), ElementsAre("user: May I have a gift?"));
    peer->SetClockOffset(6);
    desk.Load();
    ASSERT_EQ(desk.Texts().size(), 2);
    EXPECT_THAT(desk.Claim().gifts,
                ElementsAre(ItemAmount{InventoryItem::Coin, 100}, ItemAmount{InventoryItem::BoosterShield, 3}));
    EXPECT_EQ(game.Coins(), before + 100);
    EXPECT_THAT(desk.Claim().gifts, testing::IsEmpty());
    EXPECT_EQ(game.Coins(), before + 100);
}

// The answer to the question whether there are any comes later than the first map.
TEST_F(HelpDeskTest, TellsOnTheMapOfLettersThatCameMeanwhile) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    EXPECT_EQ(desk.VisitMap(), "");
    Tell(R"([{"body": "Ahoy!"}])");
    ActivityManager::Resume();
    EXPECT_TRUE(
        game.Await([&] { return desk.services.unreadMessages->GetNumberOfUnreadMessagesAvailableOnServer() > 0; }));
    EXPECT_EQ(desk.VisitMap(), "AvailableMessagesPopupView ");
    EXPECT_EQ(desk.VisitMap(), "");
}

// The gift is given as soon as it is known to be his, but something more urgent has the first visit.
TEST_F(HelpDeskTest, ShowsALateGiftAtTheNextVisitWhenThisOneIsFull) {
    struct MoreUrgent final : IMapPopup {
        bool isWanted = true;
        std::string_view Name() const override { return "MoreUrgent"; }
        std::string_view OtherName() const override { return "BoosterUnlockedPopup"; }
        void TryShowPopup(int, MapPopupFlow& flow) override {
            if (std::exchange(isWanted, false)) flow.AddPopup(FiberHelper::Wait(0.1f));
        }
    };
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    const int before = game.Coins();
    Tell(aGift);
    desk.Load();
    peer->ForgetRequests();
    peer->Provoke({.path = endpoints + "claim-attachments", .ending = Trouble::Ending::Held});
    const auto claiming =
        Fiber::Run(desk.services.requests->Claim(desk.services.conversations->GetMessagesWithGifts(), {}));
    EXPECT_TRUE(game.Await([&] { return std::ranges::count(peer->Paths(), endpoints + "claim-attachments"); }));
    claiming->Terminate();
    peer->Release();
    ActivityManager::Resume();
    EXPECT_TRUE(game.Await([&] { return desk.services.conversations->GetMessagesWithGifts().empty(); }));

    game.Get<IMapPopupManager>()->RegisterPopupObject(std::make_shared<MoreUrgent>());
    EXPECT_EQ(desk.VisitMap(), "");
    EXPECT_EQ(game.Coins(), before + 100);
    EXPECT_THAT(desk.VisitMap(), testing::StartsWith("UserSupportRewardView "));
    EXPECT_THAT(desk.VisitMap(), testing::Not(testing::HasSubstr("UserSupportRewardView")));
}

// The backend gives it away when it is asked, and says so once.
TEST_F(HelpDeskTest, BringsAGiftWhoseAnswerWasLost) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    const int before = game.Coins();
    Tell(aGift);
    desk.Load();
    peer->Provoke({.path = endpoints + "claim-attachments", .ending = Trouble::Ending::Cut});
    const RequestResult claimed = desk.Claim();
    EXPECT_FALSE(claimed.wasSuccessful);
    EXPECT_EQ(game.Coins(), before + 100) << "the letters that were loaded next tell of it";
    EXPECT_THAT(claimed.gifts, ElementsAre(ItemAmount{InventoryItem::Coin, 100}));
    desk.Load();
    EXPECT_EQ(game.Coins(), before + 100);
}

TEST_F(HelpDeskTest, GivesAGiftOnceWhenTheGameIsKilledWhileItAsks) {
    for (const bool wasHeard : {false, true}) {
        const std::string device = wasHeard ? "phone" : "tablet";
        int before = 0;
        {
            QuietGame game = Start(device, "Ida Holm");
            Desk desk(game);
            before = game.Coins();
            Tell(aGift);
            desk.Load();
            peer->ForgetRequests();
            peer->Provoke(
                {.path = endpoints + "claim-attachments", .isServed = wasHeard, .ending = Trouble::Ending::Held});
            const auto claiming =
                Fiber::Run(desk.services.requests->Claim(desk.services.conversations->GetMessagesWithGifts(), {}));
            EXPECT_TRUE(game.Await([&] { return std::ranges::count(peer->Paths(), endpoints + "claim-attachments"); }));
            game.Kill();
            claiming->Terminate();
            peer->Release();
        }
        QuietGame game = Start(device, "Ida Holm");
        Desk desk(game);
        desk.Load();
        EXPECT_EQ(game.Coins(), before + (wasHeard ? 100 : 0));
        desk.Claim();
        EXPECT_EQ(game.Coins(), before + 100);
    }
}

TEST_F(HelpDeskTest, GivesAGiftToOneOfTwoDevices) {
    {
        QuietGame phone = Start("phone", "Ida Holm");
        Desk desk(phone);
        phone.SignIn();
        Tell(aGift);
        desk.Load();
        ASSERT_EQ(desk.services.conversations->GetMessagesWithGifts().size(), 1);
        phone.Synchronize();
    }
    int before = 0;
    {
        QuietGame tablet = Start("tablet", "Ida Holm");
        Desk desk(tablet);
        tablet.SignIn();
        tablet.Synchronize();
        before = tablet.Coins();
        desk.Load();
        EXPECT_EQ(desk.Claim().gifts.size(), 1);
        tablet.Synchronize();
    }
    QuietGame phone = Start("phone", "Ida Holm");
    Desk desk(phone);
    phone.Synchronize();
    EXPECT_EQ(phone.Coins(), before + 100);
    // This device still shows the letter as it was before.
    Message old(UserSupportMessageDTO{.attachments = {{"Coin", 100, false}}});
    desk.Load();
    old.id = desk.services.conversations->GetMessages().at(0).id;
    const EnumeratorResult<RequestResult> result;
    phone.Run(desk.services.requests->Claim({old}, result));
    EXPECT_THAT(result.value.gifts, testing::IsEmpty());
    EXPECT_EQ(phone.Coins(), before + 100);
}

// The player's request never reached the server. So the gift isn't his when another device takes it.
TEST_F(HelpDeskTest, GivesNoGiftForAQuestionThatWasNeverHeard) {
    {
        QuietGame phone = Start("phone", "Ida Holm");
        Desk desk(phone);
        phone.SignIn();
        Tell(aGift);
        desk.Load();
        for (const auto& [path, times] : {std::pair("get-all", 2), {"claim-attachments", 1}})
            peer->Provoke(
                {.path = endpoints + path, .times = times, .isServed = false, .ending = Trouble::Ending::Cut});
        EXPECT_FALSE(desk.Claim().wasSuccessful);
        // This request uses up whatever trouble is left.
        phone.Run(phone.Get<RequestFactory>()
                      ->Make(CreateUserSupportConversationsClaimAttachmentsRequest, {}, RequestPriority::Default)
                      ->Execute());
    }
    {
        QuietGame tablet = Start("tablet", "Ida Holm");
        Desk desk(tablet);
        tablet.SignIn();
        for (int i = 0; i < 2; ++i) desk.Load();
        EXPECT_EQ(desk.Claim().gifts.size(), 1);
    }
    QuietGame phone = Start("phone", "Ida Holm");
    Desk desk(phone);
    EXPECT_THAT(desk.Load().gifts, testing::IsEmpty());
}

TEST_F(HelpDeskTest, KnowsALetterWhoseAnswerWasLost) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    desk.Write("Hello");
    peer->Provoke({.path = endpoints + "submit", .ending = Trouble::Ending::Cut});
    EXPECT_TRUE(desk.Write("Hello").wasSubmitted);
    EXPECT_THAT(desk.Texts(), ElementsAre("user: Hello", "user: Hello"));
    for (const bool wereLettersThere : {true, false}) {
        if (!wereLettersThere) game.Get<IAccount>()->userChanged.Raise(std::nullopt);
        peer->Provoke({.path = endpoints + "submit", .isServed = false, .ending = Trouble::Ending::Cut});
        EXPECT_FALSE(desk.Write("Hello").wasSubmitted) << wereLettersThere;
    }
}

TEST_F(HelpDeskTest, LosesNoLetterWhenTheGameIsKilledWhileItSends) {
    for (const bool wasHeard : {false, true}) {
        const std::string device = wasHeard ? "phone" : "tablet";
        {
            QuietGame game = Start(device, "Ida Holm");
            Desk desk(game);
            SendWithoutAnswer(desk, "My umbrella is gone", wasHeard);
            UIViewManager::Instance().FindView<ConversationView>()->SetWrittenText("And my hat");
            game.Kill();
            peer->Release();
        }
        QuietGame game = Start(device, "Ida Holm");
        Desk desk(game);
        ConversationView& view = desk.Open();
        EXPECT_EQ(view.WrittenText(), "My umbrella is gone And my hat");
        EXPECT_TRUE(game.Await([&] { return !desk.services.conversations->GetMessages().empty() || !wasHeard; }));
        game.Frames(60);
        EXPECT_EQ(view.WrittenText(), wasHeard ? "And my hat" : "My umbrella is gone And my hat")
            << "it is among his letters already";
    }
}

TEST_F(HelpDeskTest, KeepsALetterForItsWriterWhenHeLeavesWhileItIsSent) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    game.SignIn();
    SendWithoutAnswer(desk, "For your eyes only", false);
    UIViewManager::Instance().CloseAll();
    game.SignOut();
    peer->Release();
    game.Frames(100);
    EXPECT_EQ(desk.Open().WrittenText(), "");
    UIViewManager::Instance().CloseAll();
    game.SignIn();
    EXPECT_EQ(desk.Open().WrittenText(), "For your eyes only");
}

TEST_F(HelpDeskTest, ShowsNobodyAnAnswerToThePlayerBeforeHim) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    desk.Write("For your eyes only");
    peer->ForgetRequests();
    peer->Provoke({.path = endpoints + "get-all", .ending = Trouble::Ending::Held});
    const auto loading = Fiber::Run(desk.services.requests->LoadMessages({}));
    EXPECT_TRUE(game.Await([&] { return std::ranges::count(peer->Paths(), endpoints + "get-all"); }));
    game.Get<IAccount>()->userChanged.Raise(std::nullopt);
    peer->Release();
    EXPECT_TRUE(game.Await([&] { return loading->IsTerminated(); }));
    EXPECT_THAT(desk.Texts(), testing::IsEmpty());
}

TEST_F(HelpDeskTest, ShowsNothingToThePlayerWhoComesNext) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    game.SignIn();
    desk.Write("For your eyes only");
    desk.services.user->SetStoredMessage("Also this");
    Tell(aGift);
    const EnumeratorResult<RequestResult> read;
    game.Run(desk.services.requests->SetRead(read));
    game.SignOut();
    EXPECT_THAT(desk.Texts(), testing::IsEmpty());
    EXPECT_EQ(desk.services.unreadMessages->GetNumberOfUnreadMessagesAvailableOnServer(), 0);
    EXPECT_EQ(desk.services.user->StoredMessage(), "");
    EXPECT_EQ(desk.services.user->Name(), "");
    desk.Load();
    EXPECT_THAT(desk.Texts(), testing::IsEmpty());
}

TEST_F(HelpDeskTest, GivesUpOnLettersThatCannotBeMarkedAsRead) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    Tell(R"([{"body": "Ahoy!"}])");
    peer->Provoke(Trouble::Refusal(endpoints + "set-conversation-read", -1, "as told", -1));
    peer->ForgetRequests();
    desk.Open();
    EXPECT_TRUE(
        game.Await([&] { return desk.services.unreadMessages->GetNumberOfUnreadMessagesAvailableOnServer() > 0; }));
    game.Frames(100);
    EXPECT_LT(std::ranges::count(peer->Paths(), endpoints + "get-all"), 4);
}

// What somebody could write who has got hold of the staff's desk, or made a mistake there.
TEST_F(HelpDeskTest, TakesNothingAwayAndKeepsWhatItDoesNotKnow) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    const int before = game.Coins();
    Tell(R"([{"attachments": [{"name": "Coin", "amount": -5000}, {"name": "Life", "amount": 1},
                              {"name": "AdsOff", "amount": 1}, {"name": "hat-of-2030", "amount": 1}]}])");
    EXPECT_FALSE(game.Get<InAppPurchase::IUser>()->IsPayingUser());
    desk.Load();
    EXPECT_TRUE(game.Get<InAppPurchase::IUser>()->IsPayingUser());
    EXPECT_THAT(desk.Claim().gifts, testing::IsEmpty());
    EXPECT_EQ(game.Coins(), before);
    peer->Edit([](Json& kept) {
        std::string claimed;
        for (const auto& [owner, conversation] : *kept["support"].AsTable()) {
            for (const Json& gift : *(*conversation["messages"].AsList())[0]["attachments"].AsList())
                if (gift["claimed"] == Json(true)) claimed += gift["name"].ToText();
        }
        EXPECT_EQ(claimed, "AdsOff");
    });
}

TEST_F(HelpDeskTest, KeepsPointsUntilThereIsASeason) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    game.Get<IMainProgression>()->Developer_CompleteLevels(20, 2, false);
    game.SignIn();
    Tell(R"([{"attachments": [{"name": "season-pass-points", "amount": 50}]},
             {"attachments": [{"name": "season-pass-points", "amount": 30}]}])");
    desk.Load();
    EXPECT_THAT(desk.Claim().gifts, testing::IsEmpty());

    PlanSeason(*this, "spring");
    BeginSeason(game);
    const auto progression = game.Get<SeasonPassProgression>();
    EXPECT_EQ(progression->GetPoints(), 0);
    EXPECT_THAT(desk.Load().gifts, ElementsAre(ItemAmount{InventoryItem::SeasonPassPoints, 80}));
    EXPECT_EQ(progression->GetPoints(), 80);
    EXPECT_THAT(desk.Load().gifts, testing::IsEmpty());
}

TEST_F(HelpDeskTest, BringsALostGameBackOnANewDevice) {
    int level = 0;
    {
        QuietGame old = Start("old", "Ida Holm");
        WaitUntilReady(old);
        old.Get<IMainProgression>()->Developer_CompleteLevels(11, 3, false);
        old.Get<IInventoryManager>()->SetAmount(InventoryItem::Coin, 777, {});
        level = old.Get<IMainProgression>()->GetFarthestCompletedLevelHumanNumber();
        const Json document(JsonTable{{"privateSettings", old.Get<IUserSettings>()->GetPrivateSettings()},
                                      {"publicSettings", old.Get<IUserSettings>()->GetPublicSettings()}});
        peer->Edit([&](Json& kept) { TableIn(kept, "backups").Set("old", Json::Parse(document.Write())); });
    }
    {
        QuietGame game = Start("new", "Rosa Marino");
        Desk desk(game);
        desk.Write("I lost my game");
        peer->SetClockOffset(6);
        desk.Load();
        const auto letter = desk.services.conversations->GetPendingBackup();
        ASSERT_TRUE(letter);
        const auto summary = desk.services.backups->GetNewBackupSummary(*letter);
        ASSERT_TRUE(summary);
        EXPECT_EQ(summary->Coins, 777);
        EXPECT_EQ(summary->MaxReachedLevel, level + 1);
        EXPECT_EQ(desk.services.backups->GetCurrentUserSettingsDetails().MaxReachedLevel, 1);
        desk.services.backups->Restore(*letter);
        game.Kill();
    }
    // The backend refuses the confirmation at first. It gets it later, and only once.
    peer->Provoke(Trouble::Refusal(endpoints + "apply-backup", -1));
    for (const bool isPending : {true, false, false}) {
        peer->ForgetRequests();
        QuietGame game = Start("new", "Rosa Marino");
        EXPECT_EQ(game.Coins(), 777);
        EXPECT_EQ(game.Get<IMainProgression>()->GetFarthestCompletedLevelHumanNumber(), level);
        Desk desk(game);
        game.Frames(50);
        desk.Load();
        EXPECT_EQ(desk.services.conversations->GetPendingBackup().has_value(), isPending);
    }
    EXPECT_EQ(std::ranges::count(peer->Paths(), endpoints + "apply-backup"), 0);
}

// The older game also replaces a newer one that has reached the backend, whatever modules store while the game closes.
TEST_F(HelpDeskTest, RestoresAnOlderGameForAllDevices) {
    int level = 0;
    {
        QuietGame game = Start("phone", "Ida Holm");
        Desk desk(game);
        game.SignIn();
        const auto play = [&](int levels, int coins) {
            game.Get<IMainProgression>()->Developer_CompleteLevels(levels, 3, false);
            game.Get<IInventoryManager>()->SetAmount(InventoryItem::Coin, coins, {});
            game.Synchronize();
        };
        play(3, 300);
        level = game.Get<IMainProgression>()->GetFarthestCompletedLevelHumanNumber();
        const Message older = desk.SavedGame();
        play(9, 500);
        desk.services.backups->Restore(older);
    }
    for (const char* const device : {"phone", "tablet"}) {
        QuietGame game = Start(device, "Ida Holm");
        WaitUntilReady(game);
        game.SignIn();
        game.Synchronize();
        EXPECT_EQ(game.Coins(), 300) << device;
        EXPECT_EQ(game.Get<IMainProgression>()->GetFarthestCompletedLevelHumanNumber(), level) << device;
    }
}

// The letter that brings his game back may hold a present, too, which is opened first.
TEST_F(HelpDeskTest, TakesNoPresentAndNothingPaidForWithTheGameThatIsReplaced) {
    int before = 0;
    {
        QuietGame game = Start("phone", "Ida Holm");
        Desk desk(game);
        const Message older = desk.SavedGame();
        game.Buy("coinpack1");
        game.Buy("piggybankoffer");
        before = game.Coins();
        Tell(R"([{"attachments": [{"name": "Coin", "amount": 100}, {"name": "UnlimitedLives", "amount": 3600}]}])");
        desk.Load();
        desk.Claim();
        desk.services.backups->Restore(older);
    }
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    EXPECT_TRUE(desk.SeesNoAds());
    EXPECT_EQ(game.Coins(), before + 100);
    EXPECT_EQ(game.Get<PiggyBankManager>()->Capacity(), 600) << "he has paid for a larger one";
    EXPECT_LE(game.Get<ILivesManager>()->GetTimeLeftForInfiniteLives(), 3600) << "they go on, and don't come twice";
}

TEST_F(HelpDeskTest, LeavesASeasonPassWithWhoTakesAnOlderGameBack) {
    PlanSeason(*this, "spring");
    for (const bool isSent : {false, true}) {
        const std::string device = isSent ? "sent" : "bought";
        {
            QuietGame game = Start(device, "Ida Holm");
            Desk desk(game);
            game.Get<IMainProgression>()->Developer_CompleteLevels(20, 2, false);
            BeginSeason(game);
            Message older = desk.SavedGame();
            if (isSent) {
                Tell(R"([{"attachments": [{"name": "season-pass", "amount": 1}]}])");
                desk.Load();
                desk.Claim();
            } else {
                const PurchaseInfoDto paid{.Transaction = TransactionData{.Id = "paid"}};
                game.Get<ISupportedGameItemsRegistry>()->GiveItems({{"season-pass", "pass", 1}}, paid);
                const Json document = Json::Parse(older.backup->data);  // from before there were seasons
                document["privateSettings"].AsTable()->Erase("fmps");
                older.backup->data = document.Write();
            }
            EXPECT_TRUE(game.Get<SeasonPassProgression>()->HasPurchasedSeasonPass());
            desk.services.backups->Restore(older);
        }
        QuietGame game = Start(device, "Ida Holm");
        BeginSeason(game);
        game.Frames(20);
        EXPECT_TRUE(game.Get<SeasonPassProgression>()->HasPurchasedSeasonPass()) << device;
    }
}

// Rosa has signed in on Ida's device, but her own game needs a newer version.
TEST_F(HelpDeskTest, LeavesTheGameOfThePlayerBeforeAlone) {
    {
        QuietGame game = Start("phone", "Ida Holm");
        Desk desk(game);
        game.SignIn();
        game.Synchronize();
        game.SignOut();
    }
    QuietGame game = Start("phone", "Rosa Marino");
    Desk desk(game);
    EXPECT_TRUE(desk.services.backups->CanRestore());
    peer->Provoke({.path = "/game/v1/user-settings/get",
                   .isServed = false,
                   .changes = JsonTable{{"returnCode", ReturnCode::Incompatible}, {"minCompatibleVersion", "99.0.0"}}});
    game.SignIn();
    Tell(R"([{"attachments": [{"name": "AdsOff", "amount": 1}]}])");
    desk.Load();
    EXPECT_FALSE(desk.SeesNoAds());
    EXPECT_FALSE(desk.services.backups->CanRestore());
    desk.Write("Where is my game?");
    peer->Edit([&](const Json& kept) {
        const Json& told = kept["support"][game.Get<IAccount>()->GetCloudUser()->cloudId]["player"];
        EXPECT_EQ(told["DisplayName"], Json("Rosa Marino"));
        EXPECT_TRUE(told["userSettings"].IsNull()) << "it is Ida's";
    });
    Tell(aGift);
    desk.Load();
    EXPECT_TRUE(desk.Claim().areSomeKept);
    EXPECT_EQ(std::ranges::count(peer->Paths(), endpoints + "claim-attachments"), 0) << "she has a phone of her own";
}

TEST_F(HelpDeskTest, SavesThatThereAreNoAdsBeforeTheBackendHearsIt) {
    {
        QuietGame game = Start("phone", "Ida Holm");
        Desk desk(game);
        Tell(R"([{"attachments": [{"name": "AdsOff", "amount": 1}]}])");
        desk.Load();
        EXPECT_TRUE(game.Await([&] { return std::ranges::count(peer->Paths(), endpoints + "claim-attachments"); }));
        std::filesystem::copy(folder / "phone", folder / "killed", std::filesystem::copy_options::recursive);
    }
    QuietGame game = Start("killed", "Ida Holm");
    EXPECT_TRUE(Desk(game).SeesNoAds());
}

TEST_F(HelpDeskTest, DoesNotRestoreAGameThatIsNotWhole) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    for (const char* const data : {"", "null", "{}", R"({"privateSettings": {}, "publicSettings": {}})",
                                   R"({"privateSettings": {"in": {"it": {"Coin": 5}}}, "publicSettings": {}})"}) {
        Message letter(UserSupportMessageDTO{.backup = UserSupportBackupDTO{.state = "pending", .data = data}});
        EXPECT_FALSE(desk.services.backups->GetNewBackupSummary(letter)) << data;
    }
    const auto summarize = [&](const char* coins, const char* level) {
        const std::string data =
            fmt::format(R"({{"privateSettings": {{"in": {{"it": {{"Coin": {}}}}}, "le": {{"map": {}}}}}, )"
                        R"("publicSettings": {{}}}})",
                        coins, level);
        const auto summary = desk.services.backups->GetNewBackupSummary(
            Message(UserSupportMessageDTO{.backup = UserSupportBackupDTO{.state = "pending", .data = data}}));
        return summary ? std::pair(summary->Coins, summary->MaxReachedLevel) : std::pair(-1, -1);
    };
    EXPECT_EQ(summarize("90", "4"), std::pair(90, 6));
    EXPECT_EQ(summarize("-5", "-7"), std::pair(0, 1));
    EXPECT_EQ(summarize("1", "2000000000").first, 1) << "it comes from a larger map";
    EXPECT_EQ(summarize("\"many\"", "[]"), std::pair(0, 1));
}

TEST_F(HelpDeskTest, SendsAPictureAndShowsItAgain) {
    QuietGame game = Start("phone", "Ida Holm");
    Desk desk(game);
    const auto file = folder / "Käse+Katze 1.png";
    Files::Write(file, EncodePng({1200, 600, std::vector<std::uint8_t>(4 * 1200 * 600, 90)}));
    const EnumeratorResult<std::optional<ChosenPicture>> picture;
    game.Run(ReadPicture(file, picture));
    ASSERT_TRUE(picture.value);
    EXPECT_EQ(picture.value->name, "Käse+Katze 1");
    EXPECT_EQ(picture.value->texture->Width(), 1024);

    const EnumeratorResult<UploadResult> uploaded;
    game.Run(desk.services.imageUploader->Upload(*picture.value, uploaded));
    EXPECT_EQ(uploaded.value.error, "");
    const EnumeratorResult<bool> isCached;
    game.Run(desk.services.pictures->Cache(uploaded.value.url, isCached));
    EXPECT_TRUE(isCached);
    const EnumeratorResult<std::shared_ptr<Texture>> received;
    game.Run(ReadTexture(desk.services.pictures->GetCachePath(uploaded.value.url), received));
    ASSERT_TRUE(received.value);
    EXPECT_EQ(received.value->Height(), 512);

    peer->SetClockOffset(0);
    auto broken = *picture.value;
    broken.png = std::make_shared<const std::string>("GIF89a");
    game.Run(desk.services.imageUploader->Upload(broken, uploaded));
    EXPECT_EQ(uploaded.value.error, "This is no picture.");
    EXPECT_EQ(uploaded.value.url, "");

    Files::Write(file, "no picture");
    game.Run(ReadPicture(file, picture));
    EXPECT_FALSE(picture.value);
}
