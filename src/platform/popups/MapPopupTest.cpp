#include <gtest/gtest.h>

#include "base/Log.h"
#include "base/SystemClock.h"
#include "engine/app/Time.h"
#include "engine/scene/Scene.h"
#include "platform/MapPopup.h"
#include "platform/MapPopupsSystemBuilder.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"

namespace {

struct Sessions final : IGameSessionManager {
    bool HasPendingSessionForRecipient(const void*) const override { return false; }
    void ConsumeSessionForRecipient(const void*) override {}
};

struct MapPopupTest : testing::Test {
    Routine Show(std::string what) {
        shown += what + " ";
        co_yield NextFrame{};
    }

    std::string Run(bool willShowStartView, int unlocked, int seenBefore = 0) {
        shown.clear();
        result.value = {.numPopupsShowed = seenBefore};
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(manager->Run([this] { return Show("move"); }, willShowStartView, unlocked, result));
        while (fiber.Step()) Time::NextFrame(0.1f);
        return shown;
    }
    void Register(std::string_view name, MapPopup::Ask ask) {
        manager->RegisterPopupObject(std::make_shared<MapPopup>(name, std::move(ask)));
    }
    void Register(const std::string& name, int count) {
        Register(name, [=, this](int, MapPopupFlow& flow) {
            for (int i = 0; i < count; ++i) flow.AddPopup(Show(name + std::to_string(i)));
        });
    }

    Scene scene;
    std::string shown;
    EnumeratorResult<PopupResult> result;
    std::shared_ptr<Sessions> sessions = std::make_shared<Sessions>();
    std::shared_ptr<ConfigurationRepository> configuration =
        std::make_shared<ConfigurationRepository>(R"({"PopupConfig":{"maxPopupSequence":5,"popupConfigDatas":[
            {"popupClassName":"gift","enabled":true,"priority":5,"location":0,"type":0},
            {"popupClassName":"offer","enabled":true,"priority":9,"location":0,"type":0},
            {"popupClassName":"update","enabled":true,"isUrgent":true,"location":0,"type":0},
            {"popupClassName":"end","enabled":true,"location":1,"type":0},
            {"popupClassName":"start","enabled":true,"location":2,"type":1},
            {"popupClassName":"wall","enabled":true,"location":1,"type":2},
            {"popupClassName":"horns","enabled":true,"isUrgent":true,"canWait":true,"priority":4,"location":2,"type":0},
            {"popupClassName":"prize","enabled":true,"isUrgent":true,"canWait":true,"priority":3,"location":1,"type":0},
            {"popupClassName":"off","enabled":false,"location":1,"type":0}]}})");
    std::shared_ptr<IMapPopupManager> manager =
        MapPopupsSystemBuilder({sessions, configuration}).Build().mapPopupManager;
};

}  // namespace

TEST_F(MapPopupTest, ShowsEachInItsTurn) {
    const Log::Capture complaints;
    for (const auto& [name, count] :
         {std::pair{"gift", 1}, {"start", 1}, {"end", 1}, {"offer", 2}, {"update", 1}, {"off", 1}, {"nobody knows", 1}})
        Register(name, count);
    sessions->newSessionStarted.Raise();
    EXPECT_EQ(Run(false, -1), "update0 offer0 offer1 end0 start0 ");
    EXPECT_TRUE(result.value.startViewBlocked);
    EXPECT_EQ(result.value.numPopupsShowed, 5);
    EXPECT_EQ(Run(false, 12), "end0 move start0 ") << "the session isn't new any more";
    sessions->newSessionStarted.Raise();
    EXPECT_EQ(Run(true, 12), "update0 move ");
}

TEST_F(MapPopupTest, ABlockingOneEndsTheRestButNotTheMove) {
    Register("wall", 1);
    Register("start", 1);
    EXPECT_EQ(Run(false, 3), "wall0 move ");
    EXPECT_FALSE(result.value.ShouldShowLevelStartView());
}

// If there are too many urgent popups, those that can wait are shown at the next return to the map. What they tell of
// isn't lost.
TEST_F(MapPopupTest, LetsUrgentOnesWaitThatLoseNothing) {
    Register("update", 3);
    for (const char* name : {"prize", "horns"}) Register(name, 2);
    EXPECT_EQ(Run(true, 3), "prize0 prize1 move horns0 horns1 ");
    sessions->newSessionStarted.Raise();
    EXPECT_EQ(Run(true, 3), "update0 update1 update2 move horns0 horns1 ");
    EXPECT_EQ(Run(true, 3), "prize0 prize1 move horns0 horns1 ");
}

// The player comes to the map only on his way to the next level.
TEST_F(MapPopupTest, WhoOnlyWinsHearsOfWhatIsHis) {
    Register("start", [this](int, MapPopupFlow& flow) { flow.AddOwned(Show("paid")); });
    Register("end", [this](int, MapPopupFlow& flow) { flow.AddSilentAction([this] { shown += "ends "; }); });
    EXPECT_EQ(Run(true, 3), "ends move paid ");
    Register("wall", [this](int, MapPopupFlow& flow) { flow.AddIntroduction(Show("new")); });
    EXPECT_EQ(Run(true, 3), "ends new move paid ");

    configuration->Set(Json::Parse(Files::Read("assets/Resources/Configuration/configuration.json").value()));
    for (const char* name : {"LevelDashEndPopup", "FindTheDifferenceRewardPopup", "UserSupportNewMessagesPopup"}) {
        manager = MapPopupsSystemBuilder({sessions, configuration}).Build().mapPopupManager;
        Register(name, 1);
        EXPECT_TRUE(Run(true, 3).contains(name)) << shown;
    }
}

// The map and a return to the game may both ask for the popups at the same time.
TEST_F(MapPopupTest, RunsOneAfterTheOtherAlsoWhenOneIsCut) {
    Register("end", 1);
    Fiber first(FiberBucket::Manual), second(FiberBucket::Manual);
    first.Start(manager->Run({}, false, -1, result));
    second.Start(manager->Run({}, false, -1, {}));
    first.Step();
    second.Step();
    EXPECT_EQ(shown, "end0 ");
    first.Terminate();
    second.Step();
    EXPECT_EQ(shown, "end0 end0 ");
    second.Terminate();
    EXPECT_FALSE(manager->IsPopupFlowRunning());
}

// The events begin whether their invitations are shown or not.
TEST_F(MapPopupTest, OpensOneInvitationADay) {
    const auto invite = [this](const std::string& name) {
        Register(name, [=, this](int, MapPopupFlow& flow) { flow.AddInvitation(Show(name), [] { return true; }); });
    };
    configuration->Set(
        Json::Parse(R"({"PopupConfig":{"maxPopupSequence":1,"hoursBetweenInvitations":20,"popupConfigDatas":[
        {"popupClassName":"gift","enabled":true,"isUrgent":true,"canWait":true,"priority":9,"location":2,"type":0},
        {"popupClassName":"hunt","enabled":true,"waitsAt":"Hunt","priority":8,"location":2,"type":2},
        {"popupClassName":"race","enabled":true,"waitsAt":"Race","priority":7,"location":2,"type":2},
        {"popupClassName":"climb","enabled":true,"waitsAt":"Climb","priority":6,"location":2,"type":2},
        {"popupClassName":"old","enabled":true,"priority":5,"location":2,"type":2}]}})"));
    const auto start = [this] {
        auto system = MapPopupsSystemBuilder({sessions, configuration}).Build();
        manager = system.mapPopupManager;
        return system.mapNews;
    };
    auto news = start();
    for (const char* name : {"hunt", "race", "old"}) invite(name);
    news->Add("Hunt");  // the player never looked at the one before
    EXPECT_EQ(Run(false, -1), "hunt ");
    EXPECT_FALSE(news->Has("Hunt"));
    EXPECT_TRUE(news->Has("Race"));
    EXPECT_TRUE(news->PointOut("Race"));

    news = start();
    EXPECT_TRUE(news->Has("Race")) << "also after the game was closed";
    EXPECT_FALSE(news->PointOut("Race"));
    news->WereSeen("Race");
    EXPECT_FALSE(news->Has("Race"));
    invite("race");
    invite("old");
    EXPECT_EQ(Run(false, -1), "old ") << "the others come as they always did";
    EXPECT_TRUE(news->Has("Race"));

    SystemClock::LetPass(std::chrono::hours(21));
    start();
    invite("climb");
    invite("hunt");
    EXPECT_EQ(Run(true, 3), "move ") << "he is on his way to a level";
    news = start();
    invite("climb");
    Register("gift", 1);
    news->WereSeen("Climb");
    EXPECT_EQ(Run(false, -1), "gift0 ") << "a present goes first";
    EXPECT_TRUE(news->Has("Climb"));

    EXPECT_TRUE(news->TryInvite("Season"));
    news->ShowsPresents();
    SystemClock::LetPass(std::chrono::hours(17));
    EXPECT_FALSE(news->TryInvite("Season")) << "once a day";
    start();
    invite("hunt");
    EXPECT_EQ(Run(false, -1), "hunt ") << "events don't wait for a window with presents";
    start();
    invite("race");
    EXPECT_EQ(Run(false, -1), "");
}

TEST_F(MapPopupTest, AdvertsComeAfterNews) {
    configuration->Set(Json::Parse(R"({"PopupConfig":{"maxPopupSequence":1,"hoursBetweenInvitations":20,
        "popupConfigDatas":[
        {"popupClassName":"lives","enabled":true,"waitsAt":"LifeBar","priority":9,"location":2,"type":2},
        {"popupClassName":"climb","enabled":true,"waitsAt":"Climb","priority":1,"location":2,"type":2}]}})"));
    manager = MapPopupsSystemBuilder({sessions, configuration}).Build().mapPopupManager;
    Register("lives", [this](int, MapPopupFlow& flow) { flow.AddAdvert(Show("lives")); });
    Register("climb", [this](int, MapPopupFlow& flow) { flow.AddInvitation(Show("climb")); });
    EXPECT_EQ(Run(false, -1), "climb ");

    SystemClock::LetPass(std::chrono::hours(21));
    auto system = MapPopupsSystemBuilder({sessions, configuration}).Build();
    manager = system.mapPopupManager;
    Register("lives", [this](int, MapPopupFlow& flow) { flow.AddAdvert(Show("lives")); });
    EXPECT_TRUE(system.mapNews->TryInvite("Season"));
    system.mapNews->ShowsPresents();
    EXPECT_EQ(Run(false, -1), "") << "only new events follow a window with presents";
    SystemClock::LetPass(std::chrono::hours(21));
    EXPECT_EQ(Run(false, -1), "lives ");
}

TEST_F(MapPopupTest, OneThatFailsHoldsUpNobody) {
    const Log::Capture complaints;
    Register("end", [](int, MapPopupFlow&) { throw std::runtime_error("no picture"); });
    Register("start", 1);
    EXPECT_EQ(Run(false, 3), "move start0 ");
}

// Special offers always ask for a turn, but mostly have nothing to show.
TEST_F(MapPopupTest, InThisGameOffersLeaveRoomForOthers) {
    const auto offerNothing = [](int, MapPopupFlow& flow) { flow.AddInvitation(ShowIf([] { return false; }, {})); };
    configuration->Set(Json::Parse(Files::Read("assets/Resources/Configuration/configuration.json").value()));
    for (const char* name : {"BonusDropManager", "LivesManager", "ReviewPopup", "SurveyNormalPopup"}) {
        manager = MapPopupsSystemBuilder({sessions, configuration}).Build().mapPopupManager;
        for (const char* offer : {"SpecialOfferStartSessionPopup", "SpecialOfferNewOfferPopup"})
            Register(offer, offerNothing);
        Register(name, 1);
        sessions->newSessionStarted.Raise();
        EXPECT_TRUE(Run(false, -1).contains(name)) << shown;
    }
}

TEST_F(MapPopupTest, WhatCanWaitDoesSoAfterNewsThatWasSeenBefore) {
    for (const char* name : {"horns", "update", "end"}) Register(name, 1);
    sessions->newSessionStarted.Raise();
    EXPECT_EQ(Run(true, -1, 5), "update0 ");
    EXPECT_EQ(Run(true, -1), "horns0 ");
}

TEST_F(MapPopupTest, InThisGameOneIsShownAtATime) {
    configuration->Set(Json::Parse(Files::Read("assets/Resources/Configuration/configuration.json").value()));
    for (const auto& data : configuration->GetConfig<PopupConfig>()->PopupConfigDatas)
        if (!data.IsUrgent || data.CanWait) Register(data.PopupClassName, 1);
    sessions->newSessionStarted.Raise();
    for (int visit = 0; visit < 2; ++visit) {  // as a session starts, and afterwards
        Run(false, -1);
        EXPECT_EQ(result.value.numPopupsShowed, 1) << shown;
    }
}
