#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cloud/sync/AbTests.h"
#include "cloud/sync/SettingsProvider.h"
#include "cloud/sync/UserSettings.h"
#include "runtime/LocalStorage.h"

// A test of something that the backend serves. The game only reports that the player is in it.
struct AbServerTest {
    std::string abTestId, groupId, publishId;
    std::optional<std::string> assetBundle, scheduledFeature, config;  // what it varies
    std::string endPointUrl;                                           // the endpoint whose answers name the test

    static void Describe(auto& type) {
        type.Json("testId", &AbServerTest::abTestId)
            .Json("groupId", &AbServerTest::groupId)
            .Json("publishId", &AbServerTest::publishId);
        type.Json("assetBundle", &AbServerTest::assetBundle)
            .Json("scheduledFeature", &AbServerTest::scheduledFeature)
            .Json("config", &AbServerTest::config);
        type.Json("endPoint", &AbServerTest::endPointUrl);
    }
};

// The tests that a player is in, for others who look at his settings.
struct ActiveTestsPersistableState {
    struct PersistedActiveAbTest {
        std::string instanceId, groupId;
        static void Describe(auto& type) {
            type.Json("InstanceId", &PersistedActiveAbTest::instanceId)
                .Json("GroupId", &PersistedActiveAbTest::groupId);
        }
    };
    std::vector<PersistedActiveAbTest> activeTests;

    // Each device keeps its own.
    void MergeFromOther(const ActiveTestsPersistableState&, const ActiveTestsPersistableState*) {}
    static void Describe(auto& type) {
        type.With(PrivateSettings<ActiveTestsPersistableState>("atps"))
            .Json("ActiveTests", &ActiveTestsPersistableState::activeTests);
    }
};

struct AbTestState {
    std::vector<AbTest> receivedTests;   // offered to their listeners
    std::vector<AbTest> activatedTests;  // in the order of their activation
    std::vector<AbServerTest> receivedServerTests;

    static void Describe(auto& type) {
        type.Json("ReceivedTests", &AbTestState::receivedTests)
            .Json("ActivatedTests", &AbTestState::activatedTests)
            .Json("ReceivedServerTests", &AbTestState::receivedServerTests);
    }
};

// All tests that this device knows of.
class AbTestStore {
public:
    explicit AbTestStore(UserSettingsGetter<ActiveTestsPersistableState> settings) : settings(std::move(settings)) {}

    const AbTestState& Get() const { return state; }
    // Changes them, and saves.
    void Change(auto change) {
        change(state);
        storage.Save(state);
        auto& published = settings.Get().activeTests;
        published.clear();
        for (const AbTest& test : state.activatedTests) published.push_back({test.id, test.group.id});
        for (const AbServerTest& test : state.receivedServerTests) published.push_back({test.abTestId, test.groupId});
    }

private:
    LocalStorageJSONObject<AbTestState> storage{"abTest", "PersistedStateKey"};
    AbTestState state = storage.Load();
    UserSettingsGetter<ActiveTestsPersistableState> settings;
};
