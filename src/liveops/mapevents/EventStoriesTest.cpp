// A player has live events on three devices. Mostly these have no connection, some clocks are wrong, and now and then
// the game is killed. Once all have met, each prize that he has earned anywhere has come once.
//
//   SEEDS=100 ./test -R mapevents      tries a hundred stories in place of a few
#include <set>

#include "liveops/EventFixture.h"
#include "liveops/TwoDevices.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "liveops/mapevents/LevelRush.h"
#include "runtime/Random.h"

namespace {

constexpr const char* storyConfiguration = R"({
    "LevelRushConfig": {"Enabled": true, "MaxPlayTimeDuration": 600, "UseTriggerLevels": true,
        "TriggerLevels": [5, 10, 12, 20, 50, 80, 110, 140, 170, 200], "Rewards": [
        {"LevelIndex": 1, "Items": [{"Type": "Coin", "Amount": 1}]},
        {"LevelIndex": 3, "Items": [{"Type": "Coin", "Amount": 10}]},
        {"LevelIndex": 5, "Items": [{"Type": "Coin", "Amount": 100}]}]},
    "FindTheDifferenceConfig": {"Enabled": true, "MaxPlayTimeDuration": 600, "LocalGameConfig": {
        "Rewards": [{"Type": "Coin", "Amount": 1000}], "Puzzles": [{"PuzzleID": "Harbour", "TimeLimitSeconds": 9}]}}})";

bool Chance(int percent) { return GlobalRandom::Range(0, 100) < percent; }

struct EventStories : EventFixture, testing::WithParamInterface<int> {
    struct Device {
        UserSettingsDTO file, basis;
    };

    EventStories() : EventFixture(storyConfiguration, 400) {
        StartGame();
        rush = std::make_shared<LevelRush>(
            LevelRush::Services{features, progression, inventory, configuration, settings, account});
        look = std::make_shared<FindTheDifferenceManager>(
            FindTheDifferenceManager::Services{features, progression, inventory, configuration, nullptr});
        Register({rush, look});
        backend = TwoDevices::Copy(*settings);
        devices.assign(3, {backend, backend});
        GlobalRandom::Seed(static_cast<std::uint64_t>(GetParam()));
    }

    void Pass(int seconds) {
        clock->Move(seconds);
        serverTime += seconds;
    }
    void Open(const Device& device) {
        settings->SetSettings(device.file.privateSettings, device.file.publicSettings);
        settings->SetCloudSettings(device.basis);
        features->ApplicationWillEnterForeground();
        NoteEarned();
    }
    void Close(Device& device) const { device = {TwoDevices::Copy(*settings), *settings->CloudSettings()}; }

    // The device hears of the others, and of the schedule: one event of each type for 900 of every 1500 seconds.
    void Connect() {
        features->ServerTimeUpdated(serverTime);
        features->FadedToBlack();
        if (settings->CloudSettings()->version != backend.version) EXPECT_EQ(settings->MergeLocalWithData(backend), "");
        if (settings->AnyLocalChanges()) {
            const int version = backend.version + 1;
            backend = TwoDevices::Copy(*settings);
            backend.version = version;
            settings->SetCloudSettings(backend);
        }
        const int start = serverTime / 1500 * 1500;
        SynchronizationData schedule;
        for (const auto& instance : features->GetAllActivatedFeaturesUnfiltered())
            schedule.reportedRunningFeatureInstances.push_back(instance->Id());
        for (const auto& [type, version] : {std::pair{"level-rush", 0}, {"find-the-difference", 2}}) {
            FeatureData event = MakeEvent(fmt::format("{}-{}", type, start), type, version, R"({"Rewards":
                [{"Type": "Coin", "Amount": 10000}], "Puzzles": [{"PuzzleID": "Harbour", "TimeLimitSeconds": 9}]})");
            event.StartUnixTime = start, event.EndUnixTime = start + 900;
            if (serverTime < event.EndUnixTime) schedule.cloudAvailableFeatures.push_back(std::move(event));
        }
        features->OnReceiveFeaturesFromServer(schedule);
    }
    void Win(int levels) {
        progression->Developer_CompleteLevels(progression->GetFarthestUnlockedLevelIndex() + levels, 3, false);
        progression->Save();
    }
    void ClaimAll() {
        while (rush->Claim()) {
        }
        look->ClaimRewards();
    }
    void VisitMap() {
        rush->FollowTime();
        if (Chance(50)) ClaimAll();
        if (rush->ShouldDeactivateFeature() && !rush->HasUnclaimedRewards()) rush->End();
        if (look->ShouldEnd()) look->End();
        if (Chance(30)) return;  // he has closed the game before anything new began
        const bool isOwn = rush->HasActivationTriggerForLevel(progression->GetFarthestUnlockedLevelIndex());
        if (isOwn || rush->ShouldActivate()) rush->Activate(isOwn);
        look->Start();
    }
    void NoteEarned() {
        const FeatureInstance running = rush->GetActivatedFeature();
        for (int present = 0; running && rush->IsEarned(present); ++present)
            earned.insert(fmt::format("{}/{}", rush->EventId(running), present));
        if (look->HasPrize()) earned.insert(look->RunningId());
    }

    std::shared_ptr<LevelRush> rush;
    std::shared_ptr<FindTheDifferenceManager> look;
    UserSettingsDTO backend;
    std::vector<Device> devices;
    std::set<std::string> earned;  // the ids of presents
};

}  // namespace

TEST_P(EventStories, BringEachPrizeOnce) {
    for (int visit = 0; visit < 200; ++visit) {
        Device& device = devices[static_cast<std::size_t>(GlobalRandom::Range(0, 3))];
        Pass(GlobalRandom::Range(1, 200));
        Open(device);
        if (Chance(30)) {
            Connect();
            VisitMap();
            Close(device);
            continue;
        }
        std::vector<Device> saved{device};
        const Subscription saving = settings->settingsSaved.Subscribe([&] { Close(saved.emplace_back()); });
        const int ahead = Chance(10) ? GlobalRandom::Range(0, 3000) : 0;
        clock->Move(ahead);
        features->FadedToBlack();
        VisitMap();
        if (Chance(50)) Win(GlobalRandom::Range(1, 4));
        if (Chance(30)) look->Complete(look->RunningId());
        VisitMap();
        // Who kills the game finds what one of its saves has stored.
        device = Chance(30) ? saved[static_cast<std::size_t>(GlobalRandom::Range(0, static_cast<int>(saved.size())))]
                            : saved.back();
        clock->Move(-ahead);
    }
    for (int round = 0; round < 2; ++round) {
        for (Device& device : devices) {
            Open(device);
            Connect();
            NoteEarned();
            ClaimAll();
            Connect();
            Close(device);
        }
    }
    for (const Device& device : devices) {
        Open(device);
        int given = 0;
        for (const auto& present : inventory->GetState().presents) given += present.items.at("Coin");
        EXPECT_EQ(inventory->Coins(), given);
        for (const std::string& present : earned) EXPECT_TRUE(inventory->HadPresent(present)) << present;
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, EventStories,
                         testing::Range(
                             1, 1 + [] {
                                 const char* seeds = std::getenv("SEEDS");
                                 return seeds ? std::atoi(seeds) : 3;
                             }()));
