#include <gtest/gtest.h>

#include "cloud/sync/UserSettingsManager.h"
#include "inventory/ILivesManager.h"
#include "inventory/InventoryManager.h"
#include "inventory/LivesSystemBuilder.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

// Reports what a test says, when it says so.
struct Timers final : ITimeTracker {
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<IVantrelDateTime> time = clock;

    struct Timer final : ITimer {
        TimerData data;
        std::shared_ptr<SettableClock> clock;
        const TimerData& GetData() const override { return data; }
        int GetTimePassedInSeconds() const override {
            return static_cast<int>(clock->now.ToUnixSeconds()) - data.startTimeStamp;
        }
    };
    std::map<std::string, std::shared_ptr<Timer>, std::less<>> timers;

    bool HasTimer(std::string_view identifier) const override { return timers.contains(identifier); }
    std::shared_ptr<ITimer> GetTimer(std::string_view identifier) const override {
        const auto found = timers.find(identifier);
        return found == timers.end() ? nullptr : found->second;
    }
    void SetPlayer(const std::string&) override {}
    void AddTimer(std::string identifier, int duration) override {
        auto& timer = timers[identifier] = std::make_shared<Timer>();
        timer->data = {identifier, static_cast<int>(clock->now.ToUnixSeconds()), duration};
        timer->clock = clock;
    }
    void RemoveTimer(const std::shared_ptr<ITimer>& timer) override {
        std::erase_if(timers, [&](const auto& entry) { return entry.second == timer; });
    }

    void Pass(int seconds) {
        clock->Move(seconds);
        for (const auto& [identifier, timer] : std::map(timers)) {
            if (!timer->HasExpired()) continue;
            timerExpired.Raise(*timer);
            RemoveTimer(timer);
        }
    }
};

struct LivesTest : testing::Test {
    Event<> resumed;
    std::shared_ptr<IApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<Timers> timers = std::make_shared<Timers>();
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>(
        R"({"LivesConfig": {"LifeRegenerationTime": 1800, "NotLoggedInMaxlives": 5, "LoggedInMaxlives": 6}})");
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<ILivesManager> lives;
    std::vector<std::string> events;

    LivesTest() {
        inventory = std::make_shared<InventoryManager>(std::make_shared<UserSettingsManager>(0, nullptr, nullptr));
    }
    void Start(int amount) {
        inventory->SetAmount(InventoryItem::Life, amount, {});
        lives = LivesSystemBuilder({lifeCycle, inventory, timers, configuration}).Build().livesManager;
        lifeCycle->BootWasCompleted();
        lives->unlimitedLivesChanged.SubscribeForever([this] { events.push_back("unlimited"); });
        lives->filledUpByLoggingIn.SubscribeForever(
            [this](int to) { events.push_back("login " + std::to_string(to)); });
        lives->maxLivesChanged.SubscribeForever([this](const MaxLivesChangedInfo& info) {
            events.push_back("maximum " + std::to_string(info.NewCount) + (info.RestoredDefault ? " restored" : ""));
        });
    }
    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }
};

using Texts = std::vector<std::string>;

}  // namespace

TEST_F(LivesTest, ComeBackWhileTheGameIsClosedAsIfItWereOpen) {
    Start(1);
    timers->Pass(6000);
    EXPECT_EQ(inventory->Lives(), 4);
    EXPECT_EQ(lives->GetRegenerationTimeLeft(), 1200);
    timers->Pass(1200);
    EXPECT_EQ(inventory->Lives(), 5);
    EXPECT_EQ(lives->GetRegenerationTimeLeft(), 0);
    EXPECT_TRUE(timers->timers.empty());

    inventory->Consume(InventoryItem::Life, 1, "level");
    timers->Pass(600);
    inventory->Consume(InventoryItem::Life, 4, "levels");
    EXPECT_EQ(lives->GetRegenerationTimeLeft(), 1200) << "a running countdown goes on";
    EXPECT_TRUE(lives->IsOutOfLives());
    timers->Pass(100'000'000);
    EXPECT_EQ(inventory->Lives(), 5);
    inventory->Add(InventoryItem::Life, 3, "gift");
    inventory->Consume(InventoryItem::Life, 2, "levels");
    EXPECT_EQ(inventory->Lives(), 6);
    EXPECT_TRUE(timers->timers.empty()) << "more than the maximum needs no countdown";
}

TEST_F(LivesTest, AnIntervalOfNothingIsASecond) {
    configuration->Set(Json::Parse(R"({"LivesConfig": {"NotLoggedInMaxlives": 5}})"));
    Start(0);
    timers->Pass(2);
    EXPECT_EQ(inventory->Lives(), 2);
}

TEST_F(LivesTest, ThereIsAlwaysOneToComeBackOrToBeBought) {
    configuration->Set(Json::Parse(R"({"LivesConfig": {"LifeRegenerationTime": 60, "NotLoggedInMaxlives": 0}})"));
    Start(0);
    timers->Pass(60);
    EXPECT_EQ(inventory->Lives(), 1);
    inventory->Consume(InventoryItem::Life, 1, "level");
    lives->FillAllLives("shop");
    EXPECT_EQ(inventory->Lives(), 1);
}

TEST_F(LivesTest, ComeBackByANewerConfigurationAtOnce) {
    const Json eightByTheMinute =
        Json::Parse(R"({"LivesConfig": {"LifeRegenerationTime": 60, "NotLoggedInMaxlives": 8}})");
    configuration->Set(Json::Parse(R"({"LivesConfig": {"LifeRegenerationTime": 1800000, "NotLoggedInMaxlives": 6}})"));
    Start(5);
    EXPECT_EQ(lives->GetRegenerationTimeLeft(), 1800000);
    configuration->Set(eightByTheMinute);
    EXPECT_EQ(lives->GetRegenerationTimeLeft(), 60) << "nobody waits for what was a slip";
    timers->Pass(120);
    EXPECT_EQ(inventory->Lives(), 7);
}

TEST_F(LivesTest, UnlimitedTimeAddsUpAndLeavesNothingBehind) {
    Start(0);
    inventory->Add(InventoryItem::UnlimitedLives, 1000, "offer");
    timers->Pass(400);
    inventory->Add(InventoryItem::UnlimitedLives, 3600, "offer");
    EXPECT_EQ(lives->GetTimeLeftForInfiniteLives(), 4200);
    EXPECT_EQ(inventory->GetAmount(InventoryItem::UnlimitedLives), 0);
    EXPECT_EQ(inventory->Lives(), 5) << "it fills them too";
    lives->UseLifeIfNotUnlimited("level");
    EXPECT_EQ(inventory->Lives(), 5);
    inventory->SetAmount(InventoryItem::Life, 0, {});
    EXPECT_FALSE(lives->IsOutOfLives());
    inventory->Add(InventoryItem::UnlimitedLives, std::numeric_limits<int>::max(), "a configuration");
    EXPECT_EQ(lives->GetTimeLeftForInfiniteLives(), std::numeric_limits<int>::max());
    EXPECT_EQ(TakeEvents(), (Texts{"unlimited", "unlimited", "unlimited"}));

    timers->AddTimer("InfiniteLivesTimeStamp", 10);
    timers->Pass(10);
    EXPECT_EQ(TakeEvents(), Texts{"unlimited"});
    lives->UseLifeIfNotUnlimited("level");
    EXPECT_EQ(inventory->Lives(), 4);
}

TEST_F(LivesTest, TheMaximumFollowsTheAccountAndThePass) {
    Start(2);
    lives->SetLoggedIn(true);
    EXPECT_EQ(inventory->Lives(), 6);
    inventory->SetAmount(InventoryItem::Life, 2, {});
    lives->SetLoggedIn(false);
    EXPECT_EQ(lives->LifeRegenerationMaxCount(), 5);
    lives->SetLoggedIn(true);
    EXPECT_EQ(inventory->Lives(), 2) << "only the first log-in fills them";
    EXPECT_EQ(TakeEvents(), Texts{"login 6"});

    lives->ChangeMaxLives(8);
    EXPECT_EQ(inventory->Lives(), 8);
    lives = nullptr;
    Start(7);
    EXPECT_EQ(lives->LifeRegenerationMaxCount(), 8) << "also after a restart";
    EXPECT_EQ(lives->GetRegenerationTimeLeft(), 1800);
    lives->ChangeMaxLives(0);
    EXPECT_EQ(lives->LifeRegenerationMaxCount(), 5);
    EXPECT_EQ(inventory->Lives(), 7) << "those above it stay";
    EXPECT_EQ(lives->GetRegenerationTimeLeft(), 0);
    EXPECT_EQ(TakeEvents(), (Texts{"maximum 8", "maximum 5 restored"}));

    VantrelPlayerPrefs::SetSecuredString("LastKnownMaxLives", "x");
    EXPECT_EQ(lives->LifeRegenerationMaxCount(), 5);
}
