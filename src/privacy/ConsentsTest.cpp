#include "boot/ApplicationLifeCycleEvents.h"
#include "engine/input/Input.h"
#include "platform/PretendDevice.h"
#include "presentation/ViewsFixture.h"
#include "privacy/AgeInfoManager.h"
#include "privacy/AgeInfoManagerSystemBuilder.h"
#include "privacy/PlayerConsentSystemBuilder.h"
#include "privacy/unused/AgeDialogEvent.h"
#include "runtime/Fiber.h"
#include "runtime/UrlHelper.h"
#include "ui/UIButton.h"
#include "ui/UILabel.h"

namespace {

struct Question final : IPlayerConsent {
    Question(std::string& asked, std::string name, int priority)
        : asked(asked), name(std::move(name)), priority(priority) {}
    int GetPriority() const override { return priority; }
    bool ShouldShow() const override { return isPending && isPending(); }
    Routine Show() override {
        asked += name + " ";
        co_yield NextFrame{};
    }
    std::string& asked;
    std::string name;
    int priority;
    std::function<bool()> isPending;
};

struct ConsentsTest : ViewsFixture {
    ConsentsTest() {
        facts.countryCode = "DE";
        exit->quit = [this] { hasQuit = true; };
        Build();
    }

    void Build() {
        consents = PlayerConsentSystemBuilder().Build();
        AgeInfoManagerSystemBuilder(
            {analytics, configuration,
             std::make_shared<ConstantsProvider>(ConstantsProvider::Constants{{"LEGAL_SITE", "https://cats.example"}}),
             std::make_shared<PretendDevice>(facts), exit, consents.playerConsentRegistry})
            .Build();
    }
    void Configure(const std::string& countries, const std::string& more = "") {
        configuration->Set(
            Json::Parse(R"({"AgeInfoConfig": {"isActive": true, "countryFilter": {"CountryConsentRequirements": [)" +
                        countries + "]}" + more + "}}"));
    }
    void Begin() {
        conversation->Start(consents.playerConsentsPresenter->Show());
        Frames(60);
    }
    SceneObject& Top() { return views.GetTopLayerView()->Owner(); }
    std::string TopName() {
        const UIView* top = views.GetTopLayerView();
        return top ? std::string(top->Type().name) : "";
    }
    void Tap(const char* button) {
        Top().Find(button)->GetInTree<UIButton>()->FireEvent();
        Frames(60);
    }
    std::string Age() { return Top().Find("Age")->GetInTree<UILabel>()->Text(); }

    ManagerRepository repository;
    DeviceFacts facts;
    bool hasQuit = false;
    std::shared_ptr<ApplicationExit> exit = std::make_shared<ApplicationExit>();
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>();
    PlayerConsentSystem consents;
    std::shared_ptr<Fiber> conversation = std::make_shared<Fiber>();
};

constexpr const char* sixteen = R"({"CountryCode": "DE", "RequireAge": true, "AgeThreshold": 16})";
constexpr const char* anyAge = R"({"CountryCode": "DE", "RequireAge": false, "AgeThreshold": 16})";

}  // namespace

TEST_F(ConsentsTest, AreAskedByPriorityAndOnlyWhilePending) {
    std::string asked;
    const auto add = [&](const char* name, int priority) {
        const auto question = std::make_shared<Question>(asked, name, priority);
        consents.playerConsentRegistry->AddConsent(question);
        return question;
    };
    const auto last = add("last", 0), first = add("first", 5), settled = add("settled", 3);
    const auto popup = MakePlayerConsentPopup(consents.playerConsentsPresenter);
    MapPopupFlow nothing, something;
    popup->TryShowPopup(-1, nothing);
    EXPECT_TRUE(nothing.popups.empty()) << "it takes the place of another popup";
    Begin();
    EXPECT_EQ(asked, "");

    first->isPending = last->isPending = [] { return true; };
    settled->isPending = [&] { return asked.empty(); };  // no longer pending after the first answer
    popup->TryShowPopup(-1, something);
    ASSERT_EQ(something.popups.size(), 1u);
    conversation->Start(something.popups[0]);
    Frames(5);
    EXPECT_EQ(asked, "first last ");
}

TEST_F(ConsentsTest, AskWhereTheConfigurationSaysSo) {
    struct Case {
        std::string countries, view;
    };
    for (const auto& [countries, view] :
         {Case{"", ""}, Case{R"({"CountryCode": "de"})", ""},
          Case{R"({"CountryCode": "FR"}, )" + std::string(anyAge), "UserConsentView"},
          Case{std::string(anyAge) + "," + sixteen, "UserConsentView"}, Case{sixteen, "AgeInfoView"}}) {
        SCOPED_TRACE(countries);
        Configure(countries);
        Begin();
        EXPECT_EQ(TopName(), view);
        EXPECT_EQ(conversation->IsTerminated(), view.empty());
        conversation->Terminate();
        views.CloseAll();
        Frames(2);
    }
    configuration->Set(Json::Parse("{}"));
    Begin();
    EXPECT_EQ(TopName(), "");
}

TEST_F(ConsentsTest, CountOnlyWhatThePlayerHimselfAccepts) {
    Configure(anyAge);
    Begin();
    views.CloseAll();  // another screen comes
    Frames(60);
    EXPECT_EQ(TopName(), "UserConsentView");
    Input::Press(Key::Escape);
    Frames(1);
    Input::Release(Key::Escape);
    Frames(60);
    EXPECT_FALSE(hasQuit);
    EXPECT_EQ(TopName(), "UserConsentView");
    EXPECT_TRUE(analytics->events.empty());
    Tap("Frame");  // its cross
    EXPECT_TRUE(hasQuit);
    EXPECT_TRUE(consents.playerConsentsPresenter->IsAnythingPending());

    Tap("Accept");
    EXPECT_TRUE(conversation->IsTerminated());
    ASSERT_EQ(analytics->events.size(), 1u);
    EXPECT_EQ(analytics->events[0].name, "userConsent");
    EXPECT_EQ(analytics->events[0].parameters["ViewName"].ToText(), "UserConsentView");
    Configure(sixteen);
    Build();  // the next start
    Begin();
    EXPECT_EQ(TopName(), "");
    EXPECT_EQ(analytics->events.size(), 1u);
}

TEST_F(ConsentsTest, LetNobodyInWhoIsTooYoung) {
    Configure(sixteen);
    Begin();
    SceneObject& more = *Top().Find("More");
    const auto press = [&](SceneObject& button, int times) {
        while (times-- > 0) button.Send("OnPress", true), button.Send("OnPress", false);
    };
    press(more, 15);
    Tap("Accept");
    EXPECT_EQ(TopName(), "MessageBoxView");
    EXPECT_EQ(Top().Find("Message")->GetInTree<UILabel>()->Text(), "You must be at least 16 to play Dabbleroo.");
    Tap("Button0");
    EXPECT_EQ(TopName(), "AgeInfoView");
    EXPECT_EQ(Age(), "15");
    press(more, 1);
    Tap("Accept");
    EXPECT_EQ(TopName(), "");
    EXPECT_FALSE(consents.playerConsentsPresenter->IsAnythingPending());
}

TEST_F(ConsentsTest, CountAgesFasterTheLongerAButtonIsHeld) {
    Event<> resumed;
    const auto lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    repository.Register<IApplicationLifeCycleEvents>(lifeCycle);
    lifeCycle->BootWasCompleted();
    Configure(sixteen);
    Begin();
    SceneObject &more = *Top().Find("More"), &less = *Top().Find("Less");
    const auto hold = [&](SceneObject& button, float seconds) {
        button.Send("OnPress", true);
        Frames(static_cast<int>(seconds * 32));
        return Age();
    };
    EXPECT_EQ(hold(less, 1), "0");
    less.Send("OnPress", false);
    EXPECT_EQ(hold(more, 0.4f), "1");
    more.Send("OnPress", false);
    Frames(60);
    EXPECT_EQ(Age(), "1") << "it goes on by itself";
    EXPECT_EQ(hold(more, 10), "100+");
    resumed.Raise();  // the player left the game with his finger on the button
    less.Send("OnPress", true);
    less.Send("OnPress", false);
    Frames(60);
    EXPECT_EQ(Age(), "99");
}

TEST_F(ConsentsTest, LeadToWhatThereIsToRead) {
    std::string opened;
    const auto opener = URLHelper::SetOpener([&](const std::string& url) { opened += url + " "; });
    Configure(anyAge, R"(, "privacyPolicyURL": "https://other.example/p")");
    Begin();
    Tap("Terms");
    Tap("Privacy");
    EXPECT_EQ(opened, "https://cats.example/legal/tos.html https://other.example/p ");
    Configure(anyAge, R"(, "termsOfServiceURL": "file:///etc/passwd")");
    views.CloseAll();
    Frames(60);
    EXPECT_FALSE(Top().Find("Terms")->IsActiveSelf());
    URLHelper::SetOpener(opener);
}

TEST_F(ConsentsTest, CanTellAnalyticsTheAge) {
    analytics->LogEvent(AgeDialogEvent{{}, 1990});
    EXPECT_EQ(analytics->events.back().parameters["BirthYear"].AsInteger(), 1990);
}
