// The tournament with tickets, against the peer: nobody pays or wins twice, whatever becomes of the game and its
// answers.
#include "game/OnlineTest.h"
#include "liveops/tournaments/ranked/EntryViews.h"
#include "liveops/tournaments/ranked/TicketShopView.h"
#include "liveops/tournaments/ranked/TournamentMapFlow.h"
#include "map/EventEntrance.h"
#include "map/SagaMapView.h"
#include "platform/LocalNotifications.h"
#include "shop/ButtonPurchase.h"
#include "ui/Dialogs.h"

namespace {

// Joins whenever it is asked, and notes what it should show.
struct Screens final : Tournament::IFlowProvider {
    explicit Screens(std::shared_ptr<Tournament> tournament) : tournament(std::move(tournament)) {}
    std::shared_ptr<Tournament> tournament;
    std::string shown;
    std::function<Routine()> meanwhile = [] { return Routine(); };

    Routine ShowTournamentEnded() override {
        shown += "ended ";
        co_yield meanwhile();
    }
    Routine JoinNewTournament() override {
        shown += "join ";
        co_yield tournament->TryJoin(TournamentRank::Bronze, [] { return Routine(); }, {});
    }
    Routine ShowReward(TournamentRank rank, int prizeTier) override {
        shown += fmt::format("{} {} ", NameOf(rank), prizeTier);
        co_return;
    }
};

struct RankedTournamentTest : OnlineTest {
    RankedTournamentTest() { Write(600); }
    void Write(int endsIn) const {
        Files::Write(folder / "peer/tournament.json", fmt::format(R"({{"endsIn": {}}})", endsIn));
    }

    static int Tickets(QuietGame& game) {
        return game.Get<IInventoryManager>()->GetAmount(InventoryItem::TicketBronze);
    }
    static void GiveTickets(auto& game) {
        game.template Get<IInventoryManager>()->SetAmount(InventoryItem::TicketBronze, 3, {});
        VantrelPlayerPrefs::Save();
    }
    // Does what the map does whenever it comes, and says yes to all questions. Returns what was shown.
    static std::string Visit(QuietGame& game, std::function<Routine()> whileItEnds = {}) {
        const auto screens = std::make_shared<Screens>(game.Get<Tournament>());
        if (whileItEnds) screens->meanwhile = std::move(whileItEnds);
        const auto fiber = Fiber::Run(game.Get<Tournament>()->StartFlow(screens, {}));
        EXPECT_TRUE(game.Await([&] {
            if (auto* box = UIViewManager::Instance().FindView<MessageBoxView>(); box && !box->IsClosing()) {
                screens->shown += "message ";
                box->Close(0);
            }
            return fiber->IsTerminated();
        }));
        return screens->shown;
    }
    // Ends the tournament's period, and lets the game hear of it.
    void End(QuietGame& game) {
        peer->SetClockOffset(peerClock += 700);
        game.Run(game.Get<Tournament>()->Cloud().Update());
    }
    int peerClock = 0;
};

}  // namespace

TEST_F(RankedTournamentTest, IsAnnouncedWhereItCanBeJoined) {
    for (const char* person : {"", "Ida Holm"}) {
        QuietGame game = Start(fmt::format("phone of {}", person), person);
        const auto tournament = game.Get<Tournament>();
        game.Get<IMainProgression>()->Developer_CompleteLevels(40, 3, false);
        TournamentPopup popup(tournament, {});
        const auto hasNews = [&] {
            MapPopupFlow flow;
            popup.TryShowPopup(-1, flow);
            return !flow.popups.empty();
        };
        EXPECT_FALSE(hasNews()) << "nobody knows yet whether the backend answers";
        const bool isOnline = *person != 0;
        if (isOnline) game.Await([&] { return tournament->Cloud().IsValid(); });
        game.Frames(60);
        EXPECT_EQ(hasNews(), isOnline);
        tournament->Announce(3);
        EXPECT_FALSE(hasNews());
    }
}

TEST_F(RankedTournamentTest, TakesATicketForASeatHoweverTheGameEnds) {
    for (int frames = 0; frames < 40; frames += 3) {
        const std::string device = fmt::format("phone{}", frames);
        {
            QuietGame game = Start(device, "Ida Holm");
            GiveTickets(game);
            game.Run(game.Get<Tournament>()->Cloud().UpdateStatus({}));
            const auto fiber =
                Fiber::Run(game.Get<Tournament>()->TryJoin(TournamentRank::Bronze, [] { return Routine(); }, {}));
            for (int i = 0; i < frames && !fiber->IsTerminated(); ++i) game.Frames(1);
            game.Kill();
        }
        QuietGame game = Start(device, "Ida Holm");
        const auto& cloud = game.Get<Tournament>()->Cloud();
        if (!cloud.IsJoined()) game.Run(game.Get<Tournament>()->Cloud().UpdateStatus({}));
        EXPECT_EQ(Tickets(game), cloud.IsJoined() ? 2 : 3) << frames;
    }
}

TEST_F(RankedTournamentTest, RemindsNobodyWhoHasJoined) {
    QuietGame game = Start("phone", "Ida Holm");
    GiveTickets(game);
    const auto tournament = game.Get<Tournament>();
    game.Run(tournament->Cloud().UpdateStatus({}));
    tournament->RemindWhenJoinable();
    game.Run(tournament->Cloud().UpdateStatus({}));
    const auto scheduler = game.Get<LocalNotifications::IScheduler>();
    EXPECT_TRUE(scheduler->Contains("tournamentJoinable") && tournament->WillBeReminded());
    peer->SetClockOffset(peerClock += 700);
    game.Run(tournament->Cloud().UpdateStatus({}));
    EXPECT_FALSE(tournament->WillBeReminded()) << "of the next one, nobody has asked for it";
    tournament->RemindWhenJoinable();
    EXPECT_EQ(Visit(game), "join ");
    EXPECT_FALSE(scheduler->Contains("tournamentJoinable") || tournament->WillBeReminded());
}

TEST_F(RankedTournamentTest, PromisesNoReminderWhereNoneCanCome) {
    QuietGame game = Start("phone", "Ida Holm");
    game.Run(game.Get<Tournament>()->Cloud().UpdateStatus({}));
    const auto view = UIViewManager::Instance().ShowView<TournamentSelectView>();
    EXPECT_FALSE(view.View()->Owner().Find("Closed/Notify")->IsActiveSelf()) << "trials call nobody back";
}

TEST_F(RankedTournamentTest, SellsNoTicketsForARankThatIsLocked) {
    QuietGame game = Start("phone", "Ida Holm");
    const auto tap = [](std::size_t medal) {
        const auto shop = UIViewManager::Instance().ShowView<TicketShopView>();
        shop->Owner().Find("Ranks")->GetAllInTree<UIButton>().at(medal)->FireEvent();
        return UIViewManager::Instance().GetTopLayerView()->Owner().Name();
    };
    game.Get<IMainProgression>()->Developer_CompleteLevels(30, 3, false);
    EXPECT_EQ(tap(1), "TicketShopView");
    EXPECT_EQ(tap(2), "TournamentLockedView");
}

TEST_F(RankedTournamentTest, OpensWhileAnotherQuestionHasNoAnswer) {
    QuietGame game = Start("phone", "Ida Holm");
    game.Synchronize();
    peer->Provoke({.path = "/game/v1/features/get", .ending = Trouble::Ending::Held});
    game.Get<IFeatureManager>()->UpdateFeatureLists({});
    game.Frames(10);
    const double begin = Time::RealTime();
    game.Run(game.Get<Tournament>()->Cloud().UpdateStatus({}));
    EXPECT_LT(Time::RealTime() - begin, 20);
    peer->Release();
}

TEST_F(RankedTournamentTest, GivesAPrizeOnce) {
    QuietGame game = Start("phone", "Ida Holm");
    GiveTickets(game);
    EXPECT_EQ(Visit(game), "join ");
    auto tournament = game.Get<Tournament>();
    ASSERT_TRUE(tournament->Cloud().IsActive());
    tournament->Cloud().KeepScore(0, 1'000'000);  // better than all others
    EXPECT_EQ(Visit(game), "");
    EXPECT_EQ(tournament->Cloud().GetMyPosition(), 1);
    EXPECT_EQ(tournament->GetHighestUnlockedLevel(), 1);

    End(game);
    peer->Provoke({.path = "/game/v1/tournament/present", .ending = Trouble::Ending::Cut});
    const int coins = game.Coins(), tickets = Tickets(game);
    const auto& prize = tournament->Config()->GetRankConfig(TournamentRank::Bronze)->Prizes[0];
    EXPECT_EQ(Visit(game), "message ended Bronze 0 join ") << "its answer was lost, and he tried again";
    EXPECT_EQ(game.Coins() - coins, ItemPackageExtensions::GetAmount(prize.Rewards, InventoryItem::Coin));
    EXPECT_EQ(Tickets(game), tickets - 1);
}

// The phone's request for the prize is lost. The player takes the prize on his tablet before the phone asks again.
TEST_F(RankedTournamentTest, GivesAPrizeOnceOnTwoDevices) {
    int before = 0, prize = 0;
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.SignIn();
        GiveTickets(phone);
        Visit(phone);
        phone.Get<Tournament>()->Cloud().KeepScore(0, 1'000'000);
        Visit(phone);
        phone.Synchronize();
        before = phone.Coins();
    }
    {
        QuietGame tablet = Start("tablet", "Ida Holm");
        tablet.SignIn();
        tablet.Synchronize();
    }
    {
        QuietGame phone = Start("phone", "Ida Holm");
        peer->Provoke({.path = "/game/v1/tournament/present", .isServed = false, .ending = Trouble::Ending::Cut});
        End(phone);
        phone.Run(phone.Get<Tournament>()->Cloud().Update());
    }
    {
        QuietGame tablet = Start("tablet", "Ida Holm");
        Visit(tablet);
        prize = tablet.Coins() - before;
        EXPECT_GT(prize, 0);
        tablet.Synchronize();
    }
    for (const char* device : {"phone", "tablet", "phone"}) {
        QuietGame game = Start(device, "Ida Holm");
        Visit(game);
        game.Synchronize();
        EXPECT_EQ(game.Coins(), before + prize) << device;
    }
}

TEST_F(RankedTournamentTest, IsTheSameOnAllDevicesOfAPlayer) {
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.SignIn();
        GiveTickets(phone);
        EXPECT_EQ(Visit(phone), "join ");
        phone.Get<Tournament>()->Cloud().KeepScore(0, 1'000'000);
        EXPECT_EQ(Visit(phone), "");
        phone.Synchronize();
    }
    {
        QuietGame tablet = Start("tablet", "Ida Holm");
        tablet.SignIn();
        tablet.Synchronize();
        EXPECT_EQ(Tickets(tablet), 2);
        EXPECT_EQ(Visit(tablet), "") << "he sits there already";
        EXPECT_EQ(tablet.Get<Tournament>()->Cloud().GetMyPosition(), 1);
        End(tablet);
        tablet.Run(tablet.Get<Tournament>()->Cloud().Update());
        tablet.Get<Tournament>()->Cloud().KeepScore(1, 1'000'000);
        EXPECT_EQ(Visit(tablet), "ended Bronze 0 join ") << "the result came while he still played";
    }
    QuietGame phone = Start("phone", "Ida Holm");
    const int coins = phone.Coins();
    phone.Run(phone.Get<Tournament>()->Cloud().Update());
    EXPECT_EQ(Visit(phone), "ended message ") << "the prize was given on the tablet, and the next tournament joined";
    EXPECT_EQ(phone.Coins(), coins);
    EXPECT_TRUE(phone.Get<Tournament>()->Cloud().IsActive());

    // He signs out while he reads the next result.
    End(phone);
    phone.Run(phone.Get<Tournament>()->Cloud().Update());
    EXPECT_EQ(Visit(phone, [&] { return phone.Get<IAccount>()->DoLogout({}, {.silentLogout = true}); }), "ended join ");
}

// The game forgets his tournament when he signs out, whether or not he comes to the map before he signs in again.
TEST_F(RankedTournamentTest, TellsOfItsEndWhoHasSignedInAgain) {
    QuietGame game = Start("phone", "Ida Holm");
    game.Get<IMainProgression>()->Developer_CompleteLevels(40, 3, false);
    game.SignIn();
    const auto tournament = game.Get<Tournament>();
    tournament->Announce(3);
    TournamentPopup popup(tournament, {});
    const auto comeToMap = [&](const std::function<bool()>& isSo) {
        MapPopupFlow flow;
        popup.TryShowPopup(-1, flow);
        EXPECT_TRUE(game.Await(isSo));
    };
    const auto isKnown = [&] { return tournament->Cloud().IsValid(); };
    comeToMap(isKnown);
    EXPECT_EQ(Visit(game), "join ");
    comeToMap(isKnown);
    peer->SetClockOffset(700);
    for (const bool isOnMap : {false, true}) {
        game.SignOut();
        if (isOnMap) comeToMap(isKnown);
        game.SignIn();
        comeToMap([&] {
            return std::ranges::any_of(game.Get<EventEntrances>()->all, [](const auto& entrance) {
                return entrance->Row() == "Tournament" && entrance->WantsAttention();
            });
        });
    }
}

TEST_F(RankedTournamentTest, AsksOnItsMapWhatIsNextAndLetsThePlayerGo) {
    MapGame game = Start<MapGame>("phone", "Ida Holm");
    game.SignIn();
    const auto tournament = game.Get<Tournament>();
    tournament->Announce(3);
    const auto join = [&] {
        GiveTickets(game);
        game.Run(tournament->TryJoin(TournamentRank::Bronze, [] { return Routine(); }, {}));
    };
    const auto isShown = [](std::string_view name) {
        const UIView* view = UIViewManager::Instance().GetTopLayerView();
        return view && !view->IsClosing() && view->Owner().Name() == name;
    };
    const auto countWonDots = [] {
        const auto dots = UIViewManager::Instance().FindView<SagaMapView>()->Owner().GetAllInTree<TournamentDot>();
        return std::ranges::count_if(dots, [](const auto* dot) { return dot->Owner().Find("Open/Won")->IsActive(); });
    };
    game.Frames(100);
    join();
    tournament->Cloud().KeepScore(0, 1000);
    const auto maps = game.Get<MapFacade>();
    const auto map = std::make_shared<TournamentMapFlow>(maps, tournament);
    maps->flowStack->Push(map);
    EXPECT_TRUE(game.Await([&] { return isShown("TournamentViewButtons"); }));
    game.Frames(60);
    EXPECT_TRUE(game.Await([&] { return countWonDots() == 1; }));
    game.SignOut();
    ASSERT_TRUE(game.Await([&] { return isShown("TournamentSelectView"); })) << "his tournament has left with him";
    EXPECT_EQ(countWonDots(), 0);
    join();
    UIViewManager::Instance().FindView<TournamentSelectView>()->Close(1);
    EXPECT_TRUE(game.Await([&] { return isShown("TournamentViewButtons") && map->IsMapIdle(); }));
    game.Get<IInventoryManager>()->SetAmount(InventoryItem::TournamentLife, 0, {});
    map->StartFlowForDot(0);
    ASSERT_TRUE(isShown("NoMoreLivesView"));

    peer->Provoke(Trouble::Refusal("/game/v1/tournament/present", -1, "as told", -1));
    peer->SetClockOffset(700);
    EXPECT_TRUE(game.Await([&] { return !tournament->Cloud().IsActive(); }));
    game.Get<IInventoryManager>()->SetAmount(InventoryItem::Coin, 500, {});
    UIViewManager::Instance().GetTopLayerView()->Owner().GetInTree<ButtonPurchase>()->Button().FireEvent();
    game.Frames(10);
    EXPECT_EQ(game.Coins(), 500) << "its lives are of no use any more";
    int questions = 0;
    EXPECT_TRUE(game.Await([&] {
        if (isShown("MessageBoxView")) UIViewManager::Instance().GetTopLayerView()->Close(1), ++questions;
        return maps->flowStack->Top() != map;
    }));
    EXPECT_EQ(questions, 1);
}

TEST_F(RankedTournamentTest, ShowsAtOnceWhatWasReachedOnAnotherDevice) {
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.SignIn();
        GiveTickets(phone);
        Visit(phone);
        phone.Synchronize();
    }
    {
        QuietGame tablet = Start("tablet", "Ida Holm");
        tablet.SignIn();
        Visit(tablet);
        tablet.Get<Tournament>()->Cloud().KeepScore(0, 1000);
        Visit(tablet);
    }
    MapGame phone = Start<MapGame>("phone", "Ida Holm");
    const auto tournament = phone.Get<Tournament>();
    EXPECT_EQ(tournament->GetHighestUnlockedLevel(), 0);
    const auto maps = phone.Get<MapFacade>();
    const auto map = std::make_shared<TournamentMapFlow>(maps, tournament);
    peer->Provoke({.path = "/game/v1/tournament/get", .ending = Trouble::Ending::Held});
    maps->flowStack->Push(map);
    EXPECT_TRUE(phone.Await([&] { return UIViewManager::Instance().FindView<TournamentViewButtons>(); }));
    phone.Frames(100);
    const double begin = Time::Now();
    peer->Release();
    EXPECT_TRUE(phone.Await([&] {
        return tournament->GetHighestUnlockedLevel() == 1 && map->IsMapIdle() &&
               !map->MapContent().Avatars().AnyAvatarsNeedMoving();
    }));
    EXPECT_LT(Time::Now() - begin, 5) << "the next regular update comes later";
}
