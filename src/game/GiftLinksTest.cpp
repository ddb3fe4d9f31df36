// Presents behind links, against the peer: each is given once, whoever else opens the link and whatever becomes of the
// answers.
#include "base/Log.h"
#include "game/OnlineTest.h"
#include "inventory/EventRewardView.h"
#include "liveops/mapevents/EngagementRewards.h"
#include "liveops/mapevents/links/FacebookEngagementRewardsClaimView.h"
#include "ui/Dialogs.h"

namespace {

struct GiftLinksTest : OnlineTest {
    GiftLinksTest() {
        Files::Write(
            folder / "peer/gifts.json",
            R"({"summer": {"network": "mail", "prizes": [{"name": "Inventory", "gameEnum": "Coin", "amount": 100},
                                                                  {"name": "Inventory", "gameEnum": "Life", "amount": -3}]},
                "winter": {"prizes": [{"name": "Inventory", "gameEnum": "Coin", "amount": 50}]},
                "spring": {"prizes": [{"name": "Inventory", "gameEnum": "Coin", "amount": 10}]},
                "autumn": {"prizes": [{"name": "Inventory", "gameEnum": "Coin", "amount": 5}]}})");
    }
    static void Open(QuietGame& game, const std::string& link) {
        game.Get<EngagementRewards>()->Handle(*DeepLink::Parse("vantreldabbleroo://engagement-reward" + link));
    }
    // Takes all gifts that wait, closes every view, and tells what was shown, messages in their own words.
    static std::string Take(QuietGame& game) {
        std::string shown;
        const auto close = [&]<class View>(std::type_identity<View>, const char* name) {
            View* view = UIViewManager::Instance().FindView<View>();
            if (!view || view->IsClosing()) return;
            shown += *name ? name : *view->template Parameter<std::string>(1);
            view->Close(1);
        };
        const auto fiber = Fiber::Run(game.Get<EngagementRewards>()->Offer());
        EXPECT_TRUE(game.Await([&] {
            close(std::type_identity<FacebookEngagementRewardsClaimView>(), "present ");
            close(std::type_identity<MessageBoxView>(), "");
            close(std::type_identity<EventRewardView>(), "chest ");
            return fiber->IsTerminated();
        }));
        return shown;
    }
};

}  // namespace

TEST_F(GiftLinksTest, AreForTheFirstDeviceThatAsks) {
    int before = 0;
    {
        QuietGame phone = Start("phone", "Ida Holm");
        before = phone.Coins();
        for (const char* link : {"/mail/summer", "/summer", "", "/unknown"}) Open(phone, link);
        EXPECT_EQ(phone.Get<EngagementRewards>()->GetRewardIdentifiers().size(), 2u);
        EXPECT_EQ(Take(phone), "present chest ");
        EXPECT_EQ(phone.Coins(), before + 100);
        EXPECT_EQ(Take(phone), "present Something went wrong");
        EXPECT_EQ(Take(phone), "") << "nobody knows it, so it is forgotten";
        Open(phone, "/summer");
        EXPECT_EQ(Take(phone), "present You have it already");
        EXPECT_EQ(phone.Coins(), before + 100);
    }
    QuietGame tablet = Start("tablet", "Ole Petersen");
    Open(tablet, "/summer");
    EXPECT_EQ(Take(tablet), "present Somebody was faster: this present is gone.");
    EXPECT_EQ(tablet.Coins(), before);
}

TEST_F(GiftLinksTest, StayBehindThemWhileNothingCanBeSaved) {
    const Log::Capture complaints;
    int before = 0;
    const auto obstacle = folder / "phone/.preferences.new";
    {
        QuietGame phone = Start("phone", "Ida Holm");
        before = phone.Coins();
        Open(phone, "/summer");
        VantrelPlayerPrefs::Save();
        Files::Write(obstacle / "below", "");
        Take(phone);
        EXPECT_EQ(phone.Coins(), before);
    }
    Files::Delete(obstacle);
    QuietGame phone = Start("phone", "Ida Holm");
    EXPECT_EQ(Take(phone), "present chest ");
    EXPECT_EQ(phone.Coins(), before + 100);
}

// A server in trouble may have given the present, too.
TEST_F(GiftLinksTest, ComeAtTheNextStartWhenTheAnswerWasLost) {
    int before = 0;
    {
        QuietGame phone = Start("phone", "Ida Holm");
        before = phone.Coins();
        const std::string claim = "/game/v1/engagement-reward/claim";
        peer->Provoke({.path = claim, .ending = Trouble::Ending::Cut});
        peer->Provoke({.path = claim, .changes = JsonTable{{"returnCode", static_cast<int>(ReturnCode::TimedOut)}}});
        peer->Provoke({.path = claim, .body = "<html>Be patient!</html>"});
        for (const char* link : {"/summer", "/winter", "/spring"}) {
            Open(phone, link);
            EXPECT_EQ(Take(phone), "present Something went wrong\n\nYour present comes again at the next start.");
        }
        EXPECT_EQ(Take(phone), "") << "he isn't asked again and again";
        peer->Provoke({.path = claim, .changes = JsonTable{{"claimed", Json()}}});
        Open(phone, "/autumn");
        EXPECT_EQ(Take(phone), "present chest ") << "the backend tells it when it is asked again";
        phone.Kill();
    }
    QuietGame phone = Start("phone", "Ida Holm");
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Take(phone), "present chest ");
    EXPECT_EQ(phone.Coins(), before + 165);
}

// The backend may refuse a present for now that nobody has.
TEST_F(GiftLinksTest, StayWhileNobodyHasThem) {
    int before = 0;
    {
        QuietGame phone = Start("phone", "Ida Holm");
        before = phone.Coins();
        Open(phone, "/summer");
        peer->Provoke({.path = "/game/v1/engagement-reward/claim",
                       .isServed = false,
                       .changes = JsonTable{{"returnCode", 0}, {"claimed", false}}});
        EXPECT_EQ(Take(phone), "present Something went wrong\n\nYour present comes again at the next start.");
    }
    QuietGame phone = Start("phone", "Ida Holm");
    EXPECT_EQ(Take(phone), "present chest ");
    EXPECT_EQ(phone.Coins(), before + 100);
}
