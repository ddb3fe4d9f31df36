// The road of a level with a game that ends as the test says.
#include <deque>

#include "engine/scene/Scene.h"
#include "inventory/PretendLives.h"
#include "levelplay/flow/CorePlayFlow.h"
#include "levelplay/flow/LevelFlowEvents.h"
#include "levelplay/flow/UncompletedLevelAttempts.h"
#include "levelplay/session/LevelTest.h"
#include "levels/LevelDatabaseCollection.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Plan {
    std::deque<LevelEndState> ends;
    int continues = 0, shots = 1;
    bool hasLives = true, buysLives = false;
    std::string told;
};

class PlannedGame final : public IPlayLevelImplementation {
public:
    explicit PlannedGame(Plan& plan) : plan(plan) {}
    LevelInformation GetLevelInformation() const override { return {}; }
    void Initialize(LevelProxy) override {}
    std::shared_ptr<LevelStartInfo> CreateLevelStartInfo() override { return std::make_shared<LevelStartInfo>(); }
    std::vector<BoosterInfo> GetBoosterInfo() const override { return {}; }
    Routine ShowOutOfLivesView(EnumeratorResult<bool> didCancel) override {
        plan.told += "offer ";
        plan.hasLives = plan.buysLives;
        didCancel.value = !plan.buysLives;
        return {};
    }
    void CreateViews(std::shared_ptr<const LevelStartInfo>) override { plan.told += "screen "; }
    void DestroyViews() override {}
    LevelAttemptInfo StartAttempt() override { return {7}; }
    Routine PlayUntilImmediateEndState(EnumeratorResult<LevelEndResult> result) override {
        if (plan.shots > 0) MovesUsed.Raise(plan.shots);
        result.value = {plan.ends.front(), false};
        plan.ends.pop_front();
        co_yield NextFrame{};
    }
    PlayedLevelResult ConcludeAttemptAndGetStats() override { return GetStats(); }
    PlayedLevelResult GetStats() const override {
        PlayedLevelResult result;
        result.MovesUsed = plan.shots;
        return result;
    }
    Routine RunContinueFlow(EnumeratorResult<bool> didContinue) override {
        didContinue.value = plan.continues-- > 0;
        return {};
    }
    std::shared_ptr<LevelSession> Session() const override { return nullptr; }

private:
    Plan& plan;
};

struct PlannedGames final : IPlayLevelImplementationFactory {
    explicit PlannedGames(Plan& plan) : plan(plan) {}
    std::shared_ptr<IPlayLevelImplementation> CreatePlayLevelImplementor() override {
        return std::make_shared<PlannedGame>(plan);
    }
    Plan& plan;
};

struct PlannedLives final : PretendLives {
    explicit PlannedLives(Plan& plan) : plan(plan) {}
    bool IsOutOfLives() const override { return !plan.hasLives; }
    void UseLifeIfNotUnlimited(const std::string&) override { plan.told += "life "; }
    Plan& plan;
};

struct Context final : IPlayFlowContext {
    explicit Context(Plan& plan) : plan(plan) {}
    bool ConsumesNormalLives() const override { return true; }
    bool AllowRetries() const override { return !plan.ends.empty(); }
    bool SkipLevelStartView() const override { return true; }
    Routine ShowVictoryScreenAndChooseAction(std::shared_ptr<ILevelAttempt>,
                                             EnumeratorResult<PostLevelPlayedAction> action) override {
        plan.told += "result ";
        action.value = plan.ends.empty() ? PostLevelPlayedAction::NextLevel : PostLevelPlayedAction::Retry;
        return {};
    }
    std::string GetLevelDescriptionForEndUser() const override { return {}; }
    Plan& plan;
};

struct NoTransition final : IFullScreenTransition {
    Routine TransitionOut() override { return {}; }
    Routine TransitionIn() override { return {}; }
    void FullyOut() override {}
};

struct CorePlayFlowTest : LevelTest {
    CorePlayFlowTest() {
        const auto levels = std::make_shared<MainLevelDatabase>();
        levels->levelStubs.emplace_back(MakeLevel("r . . . . . . . . . . .\n"));
        levels->Loaded();
        LevelDatabaseCollection::Instance().Add(levels);
    }

    // Plays a level as planned. Returns the events that were raised, and the action at the end.
    std::string Play(Plan& plan, const std::shared_ptr<IPlayFlowEvents>& events = std::make_shared<IPlayFlowEvents>()) {
        PlayFlowFactory factory(std::make_shared<FullScreenManager>(std::make_shared<NoTransition>()),
                                std::make_shared<PlannedGames>(plan), std::make_shared<PlannedLives>(plan), events);
        const auto flow = factory.CreateCorePlayFlow(LevelProxy("Main", {0}), std::make_shared<Context>(plan));
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(flow->Run());
        for (int i = 0; i < 100 && fiber.Step(); ++i) continue;
        EXPECT_TRUE(fiber.IsTerminated());
        const auto attempt = flow->FinalLevelAttempt();
        return plan.told + fmt::format("{} {}", static_cast<int>(flow->FinalPostLevelAction()),
                                       attempt ? attempt->NumberOfContinuesUsed() : -1);
    }
};

}  // namespace

TEST_F(CorePlayFlowTest, LeadsThroughAttemptsAndContinuesToAnAction) {
    using enum LevelEndState;
    struct {
        Plan plan;
        const char* told;  // ends with the action and the continues of the last attempt
    } cases[]{{{.ends = {Completed}}, "screen result 2 0"},
              {{.ends = {Failed, Completed}, .continues = 1}, "screen result 2 1"},
              {{.ends = {Failed, Completed}}, "screen life screen result 2 0"},
              {{.ends = {Failed}}, "screen life 0 0"},
              {{.ends = {Abandoned}}, "screen life 0 0"},
              {{.ends = {Abandoned}, .shots = 0}, "screen 0 0"},  // nothing was played
              {{.ends = {Completed, Completed}}, "screen result screen result 2 0"},
              {{.ends = {Completed}, .hasLives = false}, "offer 0 -1"},
              {{.ends = {Completed}, .hasLives = false, .buysLives = true}, "offer screen result 2 0"}};
    for (auto& [plan, told] : cases) EXPECT_EQ(Play(plan), told);
}

// Its creator hears of it last.
TEST_F(CorePlayFlowTest, AVictoryIsStoredWhateverOthersMakeOfIt) {
    const auto events = std::make_shared<IPlayFlowEvents>();
    bool isStored = false;
    events->PlayFlowCreated.SubscribeForever([&](const std::shared_ptr<ICorePlayFlow>& flow) {
        flow->LevelWon.SubscribeForever([](const auto&) { Fail("a live event is broken"); });
        flow->LevelWon.SubscribeForever([&](const auto&) { isStored = true; });
    });
    const Log::Capture log;
    Plan plan{.ends = {LevelEndState::Completed}};
    EXPECT_EQ(Play(plan, events), "screen result 2 0");
    EXPECT_TRUE(isStored);
}

TEST_F(CorePlayFlowTest, AttemptsAreReportedAndOpenOnesAreFoundAtTheNextStart) {
    Scene scene;
    VantrelPlayerPrefs::Open(testing::TempDir() + "preferences");
    VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
    struct Crashes final : ICrashReporter {
        bool DidCrashInLastSession() const override { return didCrash; }
        bool didCrash = false;
    };
    struct Observer final : IUncompletedLevelAttemptsObserver {
        void HandleUncompletedLevelAttempt(const UncompletedLevelAttemptData& attempt) override {
            told.push_back(attempt.LevelAttemptCount);
        }
        std::vector<int> told;
    };
    const auto observer = std::make_shared<Observer>();
    const auto start = [&](bool didCrash, const std::function<void(const std::shared_ptr<IPlayFlowEvents>&)>& play) {
        const auto events = std::make_shared<IPlayFlowEvents>();
        Event<> resumed;
        ApplicationLifeCycleEvents lifeCycle(resumed);
        const auto crashes = std::make_shared<Crashes>();
        crashes->didCrash = didCrash;
        UncompletedLevelAttempts attempts(*events, lifeCycle, crashes);
        attempts.Register(observer);
        attempts.Register(observer);
        lifeCycle.BootWasCompleted();
        play(events);
        return attempts.Data().LevelAttemptCount;
    };
    using enum LevelEndState;
    EXPECT_EQ(start(false,
                    [&](const auto& events) {
                        Plan lostTwice{.ends = {Failed, Failed}};
                        Play(lostTwice, events);
                    }),
              2);
    // In this run the program is killed after the first shot.
    start(false, [&](const auto& events) {
        Plan plan{.ends = {Completed}};
        const auto screens = std::make_shared<FullScreenManager>(std::make_shared<NoTransition>());
        PlayFlowFactory factory(screens, std::make_shared<PlannedGames>(plan), nullptr, events);
        const auto flow = factory.CreateCorePlayFlow(LevelProxy("Main", {0}), std::make_shared<Context>(plan));
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(flow->Run());
        while (plan.ends.size() == 1) fiber.Step();
        fiber.Terminate();
        screens->ForgetOwners();
    });
    start(true, [](const auto&) {});
    EXPECT_TRUE(observer->told.empty()) << "a crash is nobody's choice";
    EXPECT_EQ(start(false, [](const auto&) {}), 3);
    EXPECT_EQ(observer->told, std::vector{3});
    EXPECT_EQ(start(false,
                    [&](const auto& events) {
                        Plan won{.ends = {Completed}};
                        Play(won, events);
                    }),
              0);
    EXPECT_EQ(observer->told, std::vector{3});
}
