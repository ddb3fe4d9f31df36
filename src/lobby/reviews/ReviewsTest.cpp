#include "cloud/client/ScriptedWeb.h"
#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "lobby/LobbyTest.h"
#include "lobby/ReviewManager.h"
#include "lobby/reviews/ReviewViews.h"
#include "platform/SystemInfo.h"
#include "runtime/SettableClock.h"
#include "runtime/UrlHelper.h"
#include "ui/Dialogs.h"

namespace {

struct Backend final : ICloudRequestRunner {
    std::vector<std::string> heard;
    bool isReachable = true;
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        const Json& message = request->parameters["message"];
        heard.push_back(message["senderName"].ToText() + ": " + message["body"].ToText());
        if (isReachable) request->Answer(R"({"returnCode": 0})");
        co_return;
    }
};

struct Kim final : UserSupport::IUser {
    std::string Name() const override { return "Kim Lee"; }
    void SetName(std::string) override {}
    const std::string& StoredMessage() const override { return none; }
    void SetStoredMessage(std::string) override {}
    void BeginSending(const std::string&) override {}
    void EndSending(const std::string& letter, bool hasArrived) override {
        if (!hasArrived) kept = letter;
    }
    std::string TakeBackLetters() override { return kept; }
    bool PrefersTranslation() const override { return true; }
    void SetPrefersTranslation(bool) override {}
    const std::string none;
    std::string kept;
};

struct ReviewsTest : LobbyTest {
    ReviewsTest() {
        repository.Register<IConfigurationManager>(configuration);
        StartVersion(1);
    }
    ~ReviewsTest() override {
        URLHelper::SetOpener(std::move(before));
        SystemInfoHelper::SetFacts({});
    }
    void StartVersion(int version) {
        DeviceFacts facts;
        facts.versionCode = version;
        facts.packageName = "cats";
        SystemInfoHelper::SetFacts(facts);
        manager.emplace(configuration, analytics, std::make_shared<RequestFactory>(backend), kim, clock);
    }
    // Counts a run. If it asks the player, this is true and the question is open.
    bool MarkRun() {
        clock->Move(40);
        fiber->Start(manager->MarkRun({}));
        Frames(1);
        return views.FindView<AskForReviewView>() != nullptr;
    }
    bool AsksSoon() {
        for (int run = 0; run < 20; ++run) {
            if (MarkRun()) return true;
        }
        return false;
    }
    template <class View>
    void Tap(std::string_view button) {
        views.FindView<View>()->Owner().Send(button);
        Frames(40);
    }

    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>(
        R"({"ReviewConfig": {"AskForReviewEveryNthRun": 3, "AskForReviewMinInterval": 200}})");
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<Backend> backend = std::make_shared<Backend>();
    std::shared_ptr<Kim> kim = std::make_shared<Kim>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::optional<ReviewManager> manager;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    std::vector<std::string> opened;
    URLHelper::Opener before = URLHelper::SetOpener([this](const std::string& url) { opened.push_back(url); });
};

}  // namespace

TEST_F(ReviewsTest, AsksNowAndThenUntilThePlayerHasHadEnough) {
    std::string asked;
    for (int run = 1; run <= 9; ++run) {
        if (!MarkRun()) continue;
        asked += std::to_string(run) + " ";
        Tap<AskForReviewView>("DismissClicked");
    }
    EXPECT_EQ(asked, "3 9 ");

    for (int run = 1; run < 6; ++run) EXPECT_FALSE(MarkRun());
    ASSERT_TRUE(MarkRun());
    Tap<AskForReviewView>("CheckboxClicked");
    Tap<AskForReviewView>("DismissClicked");
    clock->now = clock->now + TimeSpan::FromDays(30);
    for (int run = 1; run < 9; ++run) EXPECT_FALSE(MarkRun());
    StartVersion(2);
    EXPECT_FALSE(MarkRun());
    EXPECT_FALSE(MarkRun());
    EXPECT_TRUE(MarkRun());
    Tap<AskForReviewView>("DismissClicked");
    clock->now = clock->now - TimeSpan::FromDays(30);  // the clock was ahead before
    EXPECT_FALSE(MarkRun());
    EXPECT_FALSE(MarkRun());
    EXPECT_TRUE(MarkRun());
}

TEST_F(ReviewsTest, EachReturnToTheMapIsARun) {
    const auto popup = MakeReviewPopup(std::shared_ptr<ReviewManager>(&*manager, [](ReviewManager*) {}));
    const auto asks = [&] {
        clock->now = clock->now + TimeSpan::FromDays(1);
        MapPopupFlow flow;
        popup->TryShowPopup(-1, flow);
        for (const Callback& action : flow.silentActions) action();
        return !flow.popups.empty();
    };
    EXPECT_FALSE(asks());
    EXPECT_FALSE(asks());
    EXPECT_TRUE(asks());
    EXPECT_TRUE(asks());  // other popups came first, so this one asks for its turn again
    EXPECT_TRUE(MarkRun());
    EXPECT_FALSE(asks());
}

TEST_F(ReviewsTest, FiveStarsLeadToTheStoreAndToAFewCoinsOnce) {
    const auto inventory =
        std::make_shared<InventoryManager>(std::make_shared<UserSettingsManager>(0, nullptr, nullptr));
    repository.Register<IInventoryManager>(inventory);
    for (int version = 1; version <= 2; ++version) {
        StartVersion(version);
        clock->now = clock->now + TimeSpan::FromDays(1);
        ASSERT_TRUE(AsksSoon());
        Tap<AskForReviewView>("Button5Clicked");
        EXPECT_EQ(opened.back(), "market://details?id=cats");
        if (version == 2) break;
        for (int tap = 0; tap < 2; ++tap) {
            views.FindView<ReviewRewardView>()->Owner().Send("RateNowButtonClicked");
            EXPECT_EQ(inventory->Coins(), 5);
        }
        Frames(200);
    }
    EXPECT_EQ(views.FindView<ReviewRewardView>(), nullptr);
    EXPECT_EQ(opened.size(), 2u);
}

TEST_F(ReviewsTest, WhoMissesSomethingMayWriteIt) {
    for (const bool isReachable : {true, false}) {
        StartVersion(isReachable ? 1 : 2);
        backend->isReachable = isReachable;
        ASSERT_TRUE(AsksSoon());
        Tap<AskForReviewView>("Button14Clicked");
        Tap<MessageBoxView>("Button0Clicked");
        auto* letter = views.FindView<FeedbackKeyboardView>();
        ASSERT_TRUE(letter);
        letter->Get<KeyboardHandler>()->Show("More cats!");
        Tap<FeedbackKeyboardView>("SendPressed");
        EXPECT_EQ(backend->heard.back(), "Kim Lee: More cats!");
        EXPECT_EQ(kim->kept, isReachable ? "" : "More cats!");
        EXPECT_NE(views.FindView<MessageBoxView>(), nullptr);  // thanks
        Tap<MessageBoxView>("Button0Clicked");
        clock->now = clock->now + TimeSpan::FromDays(1);
    }
}
