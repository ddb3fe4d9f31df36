// Links and messages on their way from outside into the whole game.
#include "ads/Placements.h"
#include "engine/net/HttpClient.h"
#include "game/OnlineTest.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabase.h"
#include "map/NotificationManager.h"
#include "notifications/DeepLinks.h"
#include "platform/MapNews.h"
#include "platform/PushNotification.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

namespace {

struct TeaLinks final : IDeepLinkHandler {
    static inline std::string heard;
    std::string GetDomain() const override { return "tea"; }
    void Handle(const DeepLink& link) override { heard += link.GetPath().at(0) + " "; }
};
struct TeaBoot final : Boot {
    using Boot::Boot;
    void RegisterManagers() override {
        Boot::RegisterManagers();
        GetBuildResults().Get<IDeepLinkHandlersRegistry>()->Add(std::make_shared<TeaLinks>());
    }
};

struct ReachingThePlayer : OnlineTest {
    void Send(const std::string& body) {
        Files::Write(folder / "peer/push.json", R"([{"title": "Mia", "body": ")" + body + R"("}])");
    }
};

SceneObject* Question() {
    UIView* top = UIViewManager::Instance().GetTopLayerView();
    return top && top->Type().name == "AskForNotificationView" ? &top->Owner() : nullptr;
}

}  // namespace

TEST_F(ReachingThePlayer, LinksAreHandledOnceAtTheStartAndOnEachReturn) {
    TeaLinks::heard.clear();
    LeaveDeepLink(folder / "phone", "vantreldabbleroo://tea/green");
    OnlineGame<TeaBoot> game(folder / "phone", {});
    EXPECT_EQ(TeaLinks::heard, "green ");
    LeaveDeepLink(folder / "phone", "vantreldabbleroo://tea/black");
    ActivityManager::Resume();
    ActivityManager::Resume();
    EXPECT_EQ(TeaLinks::heard, "green black ");
}

TEST_F(ReachingThePlayer, MessagesComeToWhoHasSaidYes) {
    std::string heard;
    const auto hear = [&](const PushNotificationData& message) { heard += message.body + " "; };
    Send("early");
    {
        QuietGame game(folder / "phone", peer->Constants());
        const auto progression = game.Get<IMainProgression>();
        const auto push = game.Get<IPushNotification>();
        const Subscription listening = push->PushNotificationReceived.Subscribe(hear);
        const auto settings = ManagerRepository::Get<NotificationManager>();
        settings->SetLocalNotificationsBlocked(true);
        std::string asked;
        for (const int level : {9, 10, 10, 59, 60, 150, 160}) {
            progression->Developer_CompleteLevels(progression->GetDatabase()->NonGateIndexToDotIndex(level - 2), 1,
                                                  false);
            game.Get<MapNews>()->SetLastInvitation(0);  // a day ago
            const auto placement =
                Fiber::Run(game.Get<IPlacementRunner>()->Run(PlacementIdentifier::PostAnimateAvatar));
            game.Frames(60);
            if (!Question()) continue;
            asked += std::to_string(level) + " ";
            Question()->Find(level == 160 ? "Accept" : "Dismiss")->GetInTree<UIButton>()->FireEvent();
            EXPECT_TRUE(game.Await([&] { return placement->IsTerminated(); }));
        }
        EXPECT_EQ(asked, "10 60 160 ");
        EXPECT_FALSE(settings->LocalNotificationsBlocked()) << "a yes turns on what was off in the settings";
        EXPECT_TRUE(game.Await([&] { return !push->GetPlayerId().empty(); }));
        game.Frames(10);
        Send("tea");
        ActivityManager::Resume();
        EXPECT_TRUE(game.Await([&] { return !heard.empty(); }));

        Send("soup");
        Time::NextFrame(30);  // a minimised game: time goes on while the scene stands still
        for (int i = 0; i < 100 && heard != "tea soup "; ++i) {
            Application::Current().ticked.Raise();
            HttpClient::AwaitAnswers();
        }
        push->DisableSubscription();
    }
    Send("cake");
    QuietGame game(folder / "phone", peer->Constants());  // which was closed meanwhile
    const auto push = game.Get<IPushNotification>();
    const Subscription listening = push->PushNotificationReceived.Subscribe(hear);
    game.Frames(60);
    EXPECT_EQ(heard, "tea soup ");
    push->EnableSubscription();
    ActivityManager::Resume();
    EXPECT_TRUE(game.Await([&] { return heard == "tea soup cake "; })) << heard;
}

TEST_F(ReachingThePlayer, AYesCountsFromTheDayOnWhichThereIsAService) {
    {
        QuietGame game(folder / "phone", {});
        VantrelPlayerPrefs::SetBool("AskForNotificationManager|AcceptedNotification", true);
    }
    QuietGame game(folder / "phone", peer->Constants());
    EXPECT_TRUE(game.Await([&] { return !game.Get<IPushNotification>()->GetPlayerId().empty(); }));
}
