#include "liveops/features/manager/FeatureManager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "analytics/BasicEvent.h"
#include "base/Log.h"
#include "cloud/client/ScriptedWeb.h"
#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "liveops/features/NoFeatureAssets.h"
#include "liveops/features/manager/BoatRace.h"
#include "liveops/features/schedule/FeatureCalendar.h"
#include "liveops/features/unused/FeatureManagerDataUpgrader.h"
#include "liveops/features/unused/FeaturePrerequisitesProvider.h"
#include "runtime/FiberCtrl.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

// A race that begins and ends when the test says so, and tells what it hears.
class RaceHandler final : public BoatRaceHandler, public IFeatureNotifications, public IEndPreviousFeature {
public:
    using BoatRaceHandler::BoatRaceHandler;

    bool AllowMultipleFeatureInstances() const override { return isMultiple; }
    void FadeToBlack() override {}
    void FeatureRemovedFromDashboard(const FeatureInstance& instance) override {
        news += "removed " + instance->Id();
        if (isFailing) Fail("the boat has sunk");
        BoatRaceHandler::FeatureRemovedFromDashboard(instance);
    }
    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override {
        return FeatureNotificationSettings{true, {3600, 60}};
    }
    std::string GetNotificationText(TimeSpan, const FeatureInstance&) const override { return "Row!"; }
    void EndPreviousInstanceOfFeature(const FeatureInstance& instance) override {
        news += "over " + instance->Id();
        if (isFailing) Fail("the boat has sunk");
    }

    bool isMultiple = false, isFailing = false;
    std::string news;
};

namespace {

// Another type of event, which runs by itself.
struct Regatta final : BoatRaceHandler {
    using BoatRaceHandler::BoatRaceHandler;
    std::string_view FeatureType() const override { return "regatta"; }
};

// Begins and ends whatever is planned for its type, as a player does who only looks in.
struct CalendarEventHandler final : BoatRaceHandler {
    CalendarEventHandler(std::weak_ptr<IFeatureManager> manager, std::string type)
        : BoatRaceHandler(std::move(manager)), type(std::move(type)) {}
    std::string_view FeatureType() const override { return type; }
    int MetaDataVersion() const override { return 9; }
    std::optional<Json> UpgradeMetaData(const Json& metaData, int, int) override { return metaData; }
    std::string type;
};

using State = FeatureManagerPersistableState;

// One run of the game on one device.
struct Device {
    explicit Device(std::shared_ptr<SettableClock> clock, bool isMultiple = false) : clock(std::move(clock)) {
        manager = MakeFeatureManager(settings, TimeTrackingSystemBuilder({lifeCycle}).Build(this->clock).timeTracker,
                                     this->clock, analytics, notifications, prerequisites);
        race = std::make_shared<RaceHandler>(manager);
        race->isMultiple = isMultiple;
        manager->RegisterFeatureHandlers({race});
    }

    State& Stored() const { return settings->GetSettings<State>(); }
    // Sends a schedule with these races. It also confirms those that are running.
    void Offer(std::vector<FeatureData> races, std::vector<FeatureData> others = {}) const {
        SynchronizationData schedule{.cloudAvailableFeatures = std::move(races),
                                     .cloudUpcomingFeatures = std::move(others)};
        for (const auto& instance : manager->GetAllActivatedFeaturesUnfiltered())
            schedule.reportedRunningFeatureInstances.push_back(instance->Id());
        manager->OnReceiveFeaturesFromServer(schedule);
    }
    std::string Events(std::string_view name) const {  // the instances that events of this name were about
        std::string ids;
        for (const auto& event : analytics->events) {
            if (event.name == name) ids += event.parameters["FeatureInstanceId"].ToText() + " ";
        }
        return ids;
    }

    std::shared_ptr<SettableClock> clock;
    Event<> resumed;
    std::shared_ptr<ApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<LocalNotifications::NotificationList> notifications =
        std::make_shared<LocalNotifications::NotificationList>();
    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    std::shared_ptr<IPrerequisites> prerequisites =
        std::make_shared<PrerequisitesFacade>(analytics, clock, TimeSpan::FromDays(30));
    std::shared_ptr<FeatureManager> manager;
    std::shared_ptr<RaceHandler> race;
};

FeatureData Race(std::string id, int start, int end, int minimum = 0, int maximum = 0) {
    return {.Id = std::move(id),
            .Type = "boat-race",
            .StartUnixTime = start,
            .EndUnixTime = end,
            .MaxDuration = maximum,
            .MinDuration = minimum,
            .MetaData = JsonTable{{"prize", 5}},
            .MetaVersion = 2};
}

struct FeatureManagerTest : testing::Test {
    FeatureManagerTest() { TypeRegistry::Add(MakeTypeModule<BoatRaceInstanceData, BoatRaceTypeData>("race")); }
    Scene scene;
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
};

}  // namespace

TEST_F(FeatureManagerTest, OnlyStartsWhatCanStillRun) {
    Device device(clock);
    const FeatureData race = Race("a", 1000, 2000, 600);
    device.Offer({race});
    EXPECT_FALSE(device.manager->CanActivateLocalFeature(*device.race)) << "the backend's time isn't known yet";
    EXPECT_TRUE(device.manager->IsDeviceTimeRight());
    clock->Set(5 * 86400);
    EXPECT_FALSE(device.manager->IsDeviceTimeRight()) << "it was set since the game began";
    clock->Set(-5 * 86400);
    device.manager->ServerTimeUpdated(900);
    using enum FeatureManager::AvailabilityState;
    for (const auto& [now, state] :
         {std::pair{999, Upcoming}, {1000, Unavailable}, {1001, Available}, {1399, Available}, {1400, Unavailable}}) {
        clock->Move(now - device.manager->ServerTime());
        EXPECT_EQ(device.manager->GetAvailabilityForFeature(race), state) << now;
    }
    // Race "a" would now end before its minimum duration, so "b" is started.
    device.Offer({race, Race("b", 1300, 3000)});
    device.manager->ServerTimeUpdated(1500);
    ASSERT_TRUE(device.manager->CanActivateFeature(*device.race));
    EXPECT_EQ(device.manager->ActivateFeature(*device.race)->Id(), "b");
    EXPECT_FALSE(device.manager->CanActivateFeature(*device.race));
}

TEST_F(FeatureManagerTest, WhatThePlayerHasReachedComesBackAfterARestart) {
    {
        Device device(clock);
        device.manager->ServerTimeUpdated(1500);
        device.Offer({Race("a", 1000, 9000)});
        device.manager->ActivateFeature(*device.race)->GetCustomInstanceData<BoatRaceInstanceData>().laps = 7;
        device.race->GetFeatureTypeCustomData()->mostLaps = 9;
        // The settings contain a type that only another version of the game knows.
        device.Stored().FeatureTypeDatas["moon"] =
            *JsonSerializer::Decode<FeatureTypeData>(R"({"cdt":"MoonTypeData","fhpsb":{"craters":3},"afid":[]})");
        device.manager->Save();
    }
    clock->Move(100);
    Device device(clock);
    EXPECT_EQ(device.manager->ServerTime(), 1600) << "without the backend";
    EXPECT_EQ(device.race->GetFeatureInstanceCustomData()->laps, 7);
    EXPECT_EQ(device.race->GetFeatureInstanceMetaData()->prize, 5);
    EXPECT_EQ(device.race->GetFeatureTypeCustomData()->mostLaps, 9);
    EXPECT_EQ(device.settings->GetPrivateSettings()["fmps"]["fid"]["moon"]["fhpsb"].Write(), R"({"craters":3})");
    EXPECT_EQ(device.settings->GetPrivateSettings()["fmps"]["fid"]["moon"]["cdt"].ToText(), "MoonTypeData");
}

TEST_F(FeatureManagerTest, WhatHasEndedNeverStartsAgainHoweverManyFollow) {
    Device device(clock);
    device.manager->ServerTimeUpdated(1500);
    const auto isOnlyOneLeft = [&](const std::string& id) {  // two at a time could not start
        device.Offer({Race("early", 1000, 9000), Race(id, 1000, 9000)});
        return device.manager->CanActivateFeature(*device.race);
    };
    device.Offer({Race("early", 1000, 9000)});
    for (int i = 0; i < 100; ++i) {
        ASSERT_TRUE(device.manager->ActivateFeature(*device.race));
        device.manager->DeactivateFeature(*device.race);
        EXPECT_TRUE(isOnlyOneLeft(std::to_string(i)));
    }
    EXPECT_LE(device.settings->GetPrivateSettings()["fmps"]["df"].AsList()->size(), State::MAX_DEACTIVATED_FEATURES);

    // Another device has seen as many others.
    State there;
    for (int i = 0; i < 50; ++i) there.DeactivatedFeatures.push_back(fmt::format("there-{}", i));
    device.Stored().DeactivatedFeatures = {"early"};
    device.Stored().MergeFromOther(there, nullptr);
    device.manager->Save();
    EXPECT_TRUE(isOnlyOneLeft("late"));
}

TEST_F(FeatureManagerTest, ATimeThatTheBackendHasNotConfirmedEndsNothing) {
    {
        Device device(clock);
        device.manager->ServerTimeUpdated(1500);
        device.Offer({Race("a", 1000, 9000)});
        device.manager->ActivateFeature(*device.race);
    }
    clock->Move(7 * 24 * 3600);
    Device device(clock);
    const auto isOver = [&] { return device.manager->ShouldDeactivateFeature(*device.race); };
    const auto isOn = [&] { return device.manager->HasActiveFeature(*device.race); };
    device.manager->FadedToBlack();
    EXPECT_FALSE(isOver());
    EXPECT_FALSE(isOn()) << "it waits out of sight";
    device.manager->ServerTimeUpdated(1600);
    device.manager->FadedToBlack();
    EXPECT_FALSE(isOver());
    EXPECT_TRUE(isOn()) << "only the clock was wrong";
    device.manager->ApplicationWillEnterForeground();  // the player may have set the clock meanwhile
    clock->Move(7 * 24 * 3600);
    EXPECT_FALSE(isOver());
    device.manager->ServerTimeUpdated(9000);
    EXPECT_TRUE(isOver());
    EXPECT_TRUE(isOn()) << "until it is ended, which may tell its results";
}

TEST_F(FeatureManagerTest, WhatWasBegunByAClockAheadBeginsWhenTheTimeIsKnown) {
    Device device(clock);
    device.manager->ServerTimeUpdated(1500);
    clock->Move(7 * 24 * 3600);
    const FeatureInstance race = device.manager->ActivateLocalFeature(*device.race, 600);
    clock->Set(-7 * 24 * 3600);
    device.manager->ServerTimeUpdated(1600);
    EXPECT_EQ(device.manager->GetTimeLeftToFeatureDurationEnd(race), 600);
    EXPECT_EQ(race->GetFeatureData().EndUnixTime, 2200);
    EXPECT_EQ(device.notifications->notifications.at(0).UtcWhen, clock->now + TimeSpan::FromSeconds(540));
}

// Its prize would be missing the second time, and a free offer would give again.
TEST_F(FeatureManagerTest, WhatWasPlayedComesNoMoreThoughTheClockWentBackMeanwhile) {
    Device device(clock);
    const auto comesAgainAfter = [&](const std::string& id, int now) {
        device.manager->ServerTimeUpdated(200'000);
        device.Offer({Race(id, 150'000, 250'000)});
        EXPECT_TRUE(device.manager->ActivateFeature(*device.race));
        device.manager->ServerTimeUpdated(now);
        device.manager->DeactivateFeature(*device.race);
        device.manager->ServerTimeUpdated(200'000);
        return device.manager->CanActivateFeature(*device.race);
    };
    EXPECT_FALSE(comesAgainAfter("an hour", 150'000 - 3600));
    EXPECT_FALSE(comesAgainAfter("a day", 150'000 - 86400));
    EXPECT_TRUE(comesAgainAfter("not due", 1000)) << "a clock that was ahead had begun it";
}

TEST_F(FeatureManagerTest, EventsRunAndEndAlsoBeyond2038) {
    constexpr std::int64_t start = 2'500'000'000;
    Device device(clock);
    device.manager->ServerTimeUpdated(start + 10);
    FeatureData race = Race("a", 0, 0);
    race.StartUnixTime = start, race.EndUnixTime = start + 100;
    device.Offer({race});
    ASSERT_TRUE(device.manager->CanActivateFeature(*device.race));
    const FeatureInstance running = device.manager->ActivateFeature(*device.race);
    EXPECT_EQ(device.manager->GetTimeLeftToFeatureDurationEnd(running), 90);
    running->Activation.ActivatedFeatureData.EndUnixTime = FeatureData::noEndDate;
    EXPECT_GT(device.manager->GetTimeLeftToFeatureDurationEnd(running), 1e9) << "without an end";
}

// The settings may be replaced by another player's, or by older ones that the support has sent.
TEST_F(FeatureManagerTest, RecordsAreThereAlsoInOtherSettings) {
    Device device(clock);
    Json document = JsonTable{{"privateSettings", JsonTable()}, {"publicSettings", JsonTable()}};
    ASSERT_TRUE(device.settings->Restore(document));
    EXPECT_TRUE(device.race->GetFeatureTypeCustomData());
    document = Json::Parse(
        R"({"privateSettings": {"fmps": {"fid": {"boat-race": {"cdt": "RowingTypeData"}}}}, "publicSettings": {}})");
    ASSERT_TRUE(device.settings->Restore(document));
    EXPECT_EQ(device.settings->MergeLocalWithData(device.settings->GetLocalDocument()), "");
    EXPECT_TRUE(device.race->GetFeatureTypeCustomData());
}

TEST_F(FeatureManagerTest, CountdownsOnlyJumpUnseen) {
    Device device(clock);
    const auto times = [&] {
        return fmt::format("{} {}", device.manager->ServerTime(), device.manager->StabilizedServerTime());
    };
    EXPECT_EQ(times(), "0 0");
    device.manager->ServerTimeUpdated(6000);
    EXPECT_EQ(times(), "6000 6000");
    device.manager->ServerTimeUpdated(6100);
    EXPECT_EQ(times(), "6100 6000");
    device.manager->FadedToBlack();
    EXPECT_EQ(times(), "6100 6100");

    const auto left = [&](FeatureData feature, int begun) {
        ActivatedFeatureInstanceData instance(std::make_shared<BoatRaceInstanceData>(), {std::move(feature), begun});
        return FeatureClock::TimeLeftToDurationEnd(instance, 6100);
    };
    EXPECT_EQ(left(Race("", 0, 9000, 0, 60), 6000), 0);
    EXPECT_EQ(left(Race("", 0, 6130, 0, 600), 6100), 30);
    EXPECT_EQ(left(Race("", 0, 0), 6000), std::numeric_limits<int>::max() - 100);
    EXPECT_EQ(left(Race("", 0, 9000), -1), 0) << "taken off the schedule by an older game";
}

TEST_F(FeatureManagerTest, RemindsNobodyOfAnotherPlayersEvents) {
    Device device(clock, true);
    device.manager->ServerTimeUpdated(1500);
    device.Offer({Race("a", 1000, 9000), Race("b", 1000, 9000)});
    const auto begin = [&](const char* id) {
        device.manager->ActivateFeature(*device.race, *device.manager->GetFeature(*device.race, id));
    };
    begin("b");
    const State withOne = device.Stored();
    begin("a");
    device.notifications->ScheduleNotification({.Id = "returnToGame"});
    ASSERT_EQ(device.notifications->notifications.size(), 5u);

    device.Stored() = withOne;  // the settings of a player who has just signed in
    device.settings->settingsSynced.Raise();
    auto left = device.notifications->Ids();
    std::ranges::sort(left);
    EXPECT_EQ(left, (std::vector<std::string>{"b_expires_3600", "b_expires_60", "returnToGame"}));
}

TEST_F(FeatureManagerTest, FollowsTheScheduleWhileItRuns) {
    Device device(clock);
    device.manager->ServerTimeUpdated(1500);
    device.Offer({Race("a", 1000, 9000)});
    device.manager->ActivateFeature(*device.race);

    FeatureData older = Race("a", 1000, 3300);
    older.MetaData = JsonTable{{"coins", 8}};
    older.MetaVersion = 1;
    device.Offer({older});
    EXPECT_EQ(device.race->GetFeatureInstanceMetaData()->prize, 8) << "in the layout of this version";
    ASSERT_EQ(device.notifications->notifications.size(), 1u);
    EXPECT_EQ(device.notifications->notifications[0].Id, "a_expires_60");
    EXPECT_EQ(device.notifications->notifications[0].UtcWhen, clock->now + TimeSpan::FromSeconds(1740));

    // The race keeps its settings when the new ones are of a newer version, or can't be upgraded.
    for (const int version : {3, 0}) {
        older.MetaVersion = version;
        device.Offer({}, {older});
        ASSERT_TRUE(device.race->GetFeatureInstanceMetaData()) << version;
        EXPECT_EQ(device.race->GetFeatureInstanceMetaData()->prize, 8) << version;
    }

    device.Offer({});
    EXPECT_TRUE(device.manager->ShouldDeactivateFeature(*device.race));
    EXPECT_TRUE(device.notifications->notifications.empty()) << "nothing is left to remind of";
    device.Offer({older});
    EXPECT_FALSE(device.manager->ShouldDeactivateFeature(*device.race)) << "planned again, it goes on";
    EXPECT_EQ(device.notifications->notifications.size(), 1u);
    device.race->news.clear();

    const Log::Capture log;
    device.race->isFailing = true;
    int updates = 0;
    const Subscription updated = device.manager->OnFeatureListUpdated.Subscribe([&] { ++updates; });
    device.Offer({});
    EXPECT_EQ(device.race->news, "removed a");
    EXPECT_EQ(updates, 1) << "the others hear of the schedule all the same";
    int ended = 0;
    const Subscription failing = device.manager->OnFeatureDeactivated.Subscribe([](const auto&) { Fail("no sail"); }),
                       others = device.manager->OnFeatureDeactivated.Subscribe([&](const auto&) { ++ended; });
    device.notifications->ScheduleNotification({.Id = "a_expires_7"});  // which earlier settings wanted
    device.manager->DeactivateFeature(*device.race);
    EXPECT_EQ(ended, 1) << "a listener that fails keeps it from nobody";
    EXPECT_TRUE(device.notifications->notifications.empty());
    device.Offer({Race("a", 1000, 9000)});
    EXPECT_FALSE(device.manager->CanActivateFeature(*device.race)) << "what has ended never comes back";

    device.race->news.clear();
    const auto local = device.manager->ActivateLocalFeature(*device.race, 100);
    EXPECT_EQ(local->Id(), "local-1500");
    device.Offer({});
    EXPECT_EQ(device.race->news, "") << "nobody plans what the game makes up";
    EXPECT_EQ(device.Events("featureReceived"), "a a ");
    EXPECT_EQ(device.Events("featureStarted"), "a local-1500 ");

    const std::vector barred{Race("c", 1000, 9000)};
    for (const bool isOpen : {true, false, true}) {
        device.Offer(isOpen ? barred : std::vector<FeatureData>(), isOpen ? std::vector<FeatureData>() : barred);
        device.manager->FadedToBlack();
    }
    EXPECT_EQ(device.Events("featureAvailable"), "c ") << "it isn't new when it comes back";
}

namespace {

// Something that must be fetched before a race can be shown. There is one sail for each prize.
struct Sail final : Prerequisite {
    using Prerequisite::Prerequisite;
};
struct Sailmaker final : IPrerequisiteResolver {
    std::set<std::string> sails;

    std::string_view GetId() const override { return "sailmaker"; }
    const std::type_info& PrerequisiteType() const override { return typeid(Sail); }
    bool IsFulfilled(const Prerequisite& sail) const override { return sails.contains(sail.GetIdentifier()); }
    Routine Resolve(std::shared_ptr<Prerequisite> sail, EnumeratorResult<bool> isSuccessful) override {
        isSuccessful.value = sails.insert(sail->GetIdentifier()).second;
        co_return;
    }
    void DeleteAsset(const std::string& sail) override { sails.erase(sail); }
    std::any LoadAsset(const Prerequisite& sail) const override {
        return std::make_shared<std::string>(sail.GetIdentifier());
    }
};
struct Sails final : FeaturePrerequisitesProvider<RaceHandler, BoatRaceMetaData> {
    using FeaturePrerequisitesProvider::FeaturePrerequisitesProvider;
    std::vector<std::shared_ptr<Prerequisite>> GetPrerequisitesForFeatureInstance(
        const BoatRaceMetaData& race) const override {
        return {std::make_shared<Sail>(std::to_string(race.prize))};
    }
};

}  // namespace

TEST_F(FeatureManagerTest, WaitsForWhatItNeedsAndKeepsItWhileItIsUsed) {
    Device device(clock);
    const auto sailmaker = std::make_shared<Sailmaker>();
    device.prerequisites->Register(sailmaker);
    device.prerequisites->Register(std::make_shared<Sails>(device.manager, device.race));
    device.manager->ServerTimeUpdated(1500);
    device.Offer({Race("a", 1000, 9000)});
    EXPECT_FALSE(device.manager->CanActivateFeature(*device.race));
    FiberCtrl::Pool().Run(device.prerequisites->ResolvePrerequisites(), true);
    EXPECT_TRUE(device.manager->CanActivateFeature(*device.race));

    const auto sailsAfter = [&](int days) {
        clock->Move(days * 24 * 3600);
        FiberCtrl::Pool().Run(device.prerequisites->ResolvePrerequisites(), true);
        return sailmaker->sails.size();
    };
    EXPECT_EQ(sailsAfter(20), 1u);
    EXPECT_EQ(*device.prerequisites->LoadAsset<std::string>(Sail("5")), "5");
    EXPECT_FALSE(device.prerequisites->LoadAsset<std::string>(Sail("6"))) << "nobody has sewn it";
    EXPECT_EQ(sailsAfter(20), 1u);

    // Used while the clock was a year ahead.
    clock->Move(365 * 24 * 3600);
    EXPECT_TRUE(device.prerequisites->LoadAsset<std::string>(Sail("5")));
    EXPECT_EQ(sailsAfter(-365), 1u);
    EXPECT_EQ(sailsAfter(31), 0u);
}

TEST_F(FeatureManagerTest, TwoOffersOfOneTypeCancelEachOther) {
    Device device(clock);
    device.manager->ServerTimeUpdated(1500);
    device.Offer({Race("a", 1000, 9000), Race("b", 1200, 9000)});
    EXPECT_FALSE(device.manager->GetFeature(*device.race));
    FeatureData damaged = Race("c", 1000, 9000);
    damaged.MetaVersion = 0;
    device.Offer({damaged, {.Id = "x", .Type = "unheard of", .StartUnixTime = 1000}});
    EXPECT_FALSE(device.manager->CanActivateFeature(*device.race)) << "its settings can't be read";

    device.Offer({Race("d", 1000, 9000)});
    device.manager->ActivateFeature(*device.race);
    device.Offer({Race("d", 1000, 9000), Race("e", 1200, 9000)});
    EXPECT_EQ(device.race->news, "") << "the one that runs is still planned";
    device.manager->DeactivateFeature(*device.race);
    EXPECT_TRUE(device.manager->CanActivateFeature(*device.race)) << "the other one follows it";
}

// ---- Two devices

namespace {

// The settings of a device as the backend has them.
UserSettingsDTO Cloud(const Device& device) {
    UserSettingsDTO document = device.settings->GetLocalDocument();
    document.privateSettings = Json::Parse(document.privateSettings.Write());
    return document;
}

// A race that was started on a device: when it began, and how many laps were rowed.
struct Started {
    std::string id;
    int begun, laps;
};
UserSettingsDTO Play(const std::shared_ptr<SettableClock>& clock, bool isMultiple, const std::vector<Started>& races,
                     const std::vector<std::string>& ended = {}) {
    VantrelPlayerPrefs::DeleteAll();
    Device device(clock, isMultiple);
    for (const auto& [id, begun, laps] : races) {
        device.manager->ServerTimeUpdated(begun);
        const auto race = device.manager->ActivateFeature(*device.race, Race(id, 1, 99000, 0, 1000));
        race->GetCustomInstanceData<BoatRaceInstanceData>().laps = laps;
    }
    device.Stored().DeactivatedFeatures = ended;
    return Cloud(device);
}

std::string Races(const Device& device) {
    std::string all;
    for (const auto& race : device.manager->GetActivatedFeaturesUnfiltered(*device.race))
        all += fmt::format("{}:{}@{} ", race->Id(), race->GetCustomInstanceData<BoatRaceInstanceData>().laps,
                           race->Activation.ActivationServerTimeStamp);
    return all;
}

}  // namespace

// Events that nobody plans often begin together, as soon as the player has come far enough.
TEST_F(FeatureManagerTest, WhatBeginsInTheSameSecondEndsByItself) {
    Device device(clock);
    device.manager->ServerTimeUpdated(1500);
    const auto regatta = std::make_shared<Regatta>(device.manager);
    device.manager->RegisterFeatureHandler(regatta);
    device.manager->ActivateLocalFeature(*device.race, 7200);
    device.manager->ActivateLocalFeature(*regatta, 7200);
    device.manager->DeactivateFeature(*regatta);
    EXPECT_EQ(device.notifications->notifications.size(), 2u);
    EXPECT_EQ(device.settings->MergeLocalWithData(Cloud(device)), "");
    EXPECT_TRUE(device.race->HasActiveFeature()) << "also after joining with another device";
}

TEST_F(FeatureManagerTest, TwoDevicesBecomeOne) {
    struct Case {
        const char* what;
        bool isMultiple;
        std::vector<Started> here, there;
        std::vector<std::string> ended;
        const char *races, *news;
    };
    const Case cases[] = {
        {"the same race: the longer time, the most laps",
         false,
         {{"a", 5000, 3}},
         {{"a", 5400, 2}},
         {},
         "a:3@5400 ",
         ""},
        {"another one that is over there", false, {{"a", 5000, 3}}, {{"b", 100, 9}}, {}, "a:3@5000 ", "over b"},
        {"another one that is over here", false, {{"a", 100, 3}}, {{"b", 5000, 9}}, {}, "b:9@5000 ", "over a"},
        {"one that was ended here", false, {}, {{"b", 5000, 9}}, {"b"}, "", ""},
        {"one that was ended here, and would last longer",
         false,
         {{"a", 5000, 3}},
         {{"b", 5400, 9}},
         {"b"},
         "a:3@5000 ",
         ""},
        {"two that run", false, {{"a", 5000, 9}}, {{"b", 5400, 3}}, {}, "b:3@5400 ", "over a"},
        {"several at once",
         true,
         {{"a", 5000, 3}, {"b", 5100, 1}},
         {{"c", 5200, 4}, {"a", 5300, 7}},
         {},
         "b:1@5100 c:4@5200 a:7@5300 ",
         ""},
    };
    for (const Case& c : cases) {
        const UserSettingsDTO there = Play(clock, c.isMultiple, c.there);
        const UserSettingsDTO here = Play(clock, c.isMultiple, c.here, c.ended);
        VantrelPlayerPrefs::DeleteAll();
        Device device(clock, c.isMultiple);
        device.settings->SetSettings(here.privateSettings, here.publicSettings);
        device.manager->ServerTimeUpdated(5500);
        EXPECT_EQ(device.settings->MergeLocalWithData(there), "") << c.what;
        EXPECT_EQ(Races(device), c.races) << c.what;
        EXPECT_EQ(device.race->news, c.news) << c.what;
    }
}

// When the states of one feature can't be joined, everything else must still follow the player.
TEST_F(FeatureManagerTest, AFeatureThatFailsHoldsBackNoOther) {
    const UserSettingsDTO there = Play(clock, true, {{"a", 100, 3}, {"b", 5000, 1}}, {"old"});
    VantrelPlayerPrefs::DeleteAll();
    Device device(clock);  // a device on which only one race can run
    device.manager->ServerTimeUpdated(5500);
    device.race->isFailing = true;
    EXPECT_EQ(device.settings->MergeLocalWithData(there), "");
    EXPECT_TRUE(device.Stored().IsDeactivated("old"));
    EXPECT_EQ(Races(device), "");
    EXPECT_TRUE(std::ranges::any_of(device.analytics->events, [](const auto& event) {
        return event.parameters["errorName"].ToText() == "MergeSingleFailed";
    }));
}

TEST_F(FeatureManagerTest, EndedOnesAreKeptInTurn) {
    State here, there;
    here.DeactivatedFeatures = {"a", "b"};
    there.DeactivatedFeatures = {"c", "a", "d"};
    here.MergeFromOther(there, nullptr);
    EXPECT_EQ(here.DeactivatedFeatures, (std::vector<std::string>{"a", "c", "b", "d"}));

    for (auto* state : {&here, &there}) state->DeactivatedFeatures.clear();
    for (int i = 0; i < 50; ++i) {
        here.DeactivatedFeatures.push_back(fmt::format("l{}", i));
        there.DeactivatedFeatures.push_back(fmt::format("c{}", i));
    }
    here.MergeFromOther(there, nullptr);
    here.PreSerialize();
    EXPECT_EQ(here.DeactivatedFeatures.front() + here.DeactivatedFeatures.back(), "l25c49");
    EXPECT_EQ(here.DeactivatedFeatures.size(), 50u);
}

// Events name the features that run, as in the real game. So a report asks for the very record that is being repaired.
TEST_F(FeatureManagerTest, RepairingARecordCanBeReported) {
    struct DecoratedAnalytics final : IAnalytics {
        std::vector<std::function<void(void*)>> decorators;
        int reports = 0;
        void AddDecorator(const TypeInfo&, std::function<void(void*)> decorate) override {
            decorators.push_back(std::move(decorate));
        }
        void Log(const TypeInfo& type, void* event, Moment) override {
            ++reports;
            void* base = type.Cast(event, TypeOf<BasicEvent>());
            for (const auto& decorate : decorators) {
                if (base) decorate(base);
            }
        }
    };
    const auto analytics = std::make_shared<DecoratedAnalytics>();
    const auto settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    const auto put = [&] {
        settings->GetSettings<State>().FeatureTypeDatas["boat-race"] =
            *JsonSerializer::Decode<FeatureTypeData>(R"({"cdt":"RowingTypeData","fhpsb":{"craters":3},"afid":[]})");
    };
    put();
    Event<> resumed;
    const auto lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    const auto manager =
        MakeFeatureManager(settings, TimeTrackingSystemBuilder({lifeCycle}).Build(clock).timeTracker, clock, analytics);
    analytics->RegisterDecorator<BasicEvent>([&](BasicEvent&) { manager->GetAllActivatedFeatures(); });
    const auto race = std::make_shared<RaceHandler>(manager);
    manager->RegisterFeatureHandlers({race});
    EXPECT_EQ(analytics->reports, 1);
    put();  // another player's
    EXPECT_TRUE(race->GetFeatureTypeCustomData());
    EXPECT_EQ(analytics->reports, 2);
}

TEST_F(FeatureManagerTest, RecordsThatDontFitAreRepaired) {
    UserSettingsDTO stored = Play(clock, true, {{"a", 5000, 3}, {"b", 5100, 1}, {"c", 5200, 1}});
    VantrelPlayerPrefs::SetSecuredString("UserSettingsManagerLocalPrivateUserSettings", stored.privateSettings.Write());
    VantrelPlayerPrefs::SetSecuredString("UserSettingsManagerLocalPublicUserSettings", stored.publicSettings.Write());
    Device device(clock);  // where only one race can run
    EXPECT_EQ(Races(device), "b:1@5100 ");
}

TEST_F(FeatureManagerTest, ARaceRunsByItself) {
    Device device(clock);
    device.manager->ServerTimeUpdated(1500);
    const auto regatta = std::make_shared<Regatta>(device.manager);
    device.manager->RegisterFeatureHandler(regatta);
    FeatureData first = Race("a", 1000, 2000), second = Race("b", 1900, 3000);
    first.Type = second.Type = "regatta";
    device.Offer({first});
    regatta->LevelWon();
    device.manager->FadedToBlack();
    for (int i = 0; i < 3; ++i) regatta->LevelWon();
    EXPECT_EQ(regatta->GetFeatureInstanceCustomData()->laps, 3);

    device.manager->ServerTimeUpdated(2100);
    device.Offer({second});
    device.manager->FadedToBlack();
    EXPECT_EQ(regatta->GetFeatureInstanceCustomData()->laps, 3) << "its prize waits";
    device.manager->DeactivateFeature(*regatta);
    device.manager->FadedToBlack();
    EXPECT_EQ(regatta->GetFeatureInstanceCustomData()->laps, 0);
    EXPECT_EQ(regatta->GetFeatureTypeCustomData()->mostLaps, 3);
    device.manager->ServerTimeUpdated(3100);
    device.manager->FadedToBlack();
    EXPECT_FALSE(regatta->GetFeatureInstanceCustomData()) << "who has won nothing hears no more of it";
}

TEST_F(FeatureManagerTest, DocumentsOfTheFirstGamesAreTakenOver) {
    const auto analytics = std::make_shared<AnalyticsMemory>();
    FeatureManagerDataUpgrader upgrader(analytics);
    Json document = Json::Parse(R"({"trh": {"progress": 4.0, "c": true, "csd": "2024-05-01T00:00:00Z", "rf": {
        "id": "t1", "n": "treasure-hunt", "sd": "2024-04-30T00:00:00Z", "ed": "2024-05-03T00:00:00Z",
        "jed": "2024-05-02T00:00:00Z", "mptd": 3600.0, "m": {"x": 1}}}, "lr": {"rf": {"n": ""}}})");
    EXPECT_EQ(upgrader.UpgradeFeatureManager(document), UpgradeResult::Success);
    EXPECT_EQ(document["fmps"]["fid"]["treasure-hunt"]["afid"].Write(),
              R"([{"cdt":"TreasureHuntInstanceCustomData","fiad":{"afd":{"endAt":1714694400,"id":"t1",)"
              R"("maxDuration":3600,"meta":{"x":1},"minDuration":86400,"startAt":1714435200,"type":"treasure-hunt"},)"
              R"("ast":1714521600},"ficd":{"c":true,"progress":4,"sv":1}}])");
    EXPECT_EQ(document["fmps"]["fid"]["level-rush"]["afid"].Write(), "[]");
    const std::string before = document.Write();
    EXPECT_EQ(upgrader.UpgradeFeatureManager(document), UpgradeResult::Success);
    EXPECT_EQ(document.Write(), before);

    // Settings that can't be read stay as they were.
    Json damaged = Json::Parse(R"({"trh": {"csd": "some day", "rf": {"n": "treasure-hunt"}}})");
    const std::string whole = damaged.Write();
    EXPECT_EQ(upgrader.UpgradeFeatureManager(damaged), UpgradeResult::UpgradeFailure);
    EXPECT_EQ(analytics->events.back().name, "errorReportingFeatureUpgradeException");
    EXPECT_EQ(upgrader.UpgradeFeatureManager(damaged,
                                             [](Json& json) {
                                                 json.Set("half", 1);
                                                 return true;
                                             }),
              UpgradeResult::VersionFailure);
    EXPECT_EQ(damaged.Write(), whole);
}

// Without a backend, a player starts the game every eight hours, for twelve weeks. Then he sets his clock.
TEST_F(FeatureManagerTest, CalendarBringsEachEventOnce) {
    Resources::SetFolders({"assets/Resources"});
    const Json calendar = Json::Parse(Resources::LoadBytes("Configuration/calendar.json").value_or(""));
    std::vector<std::string> begun;
    std::map<std::string, Json> levels{{"treasure-hunt", {}}, {"one-life-challenge", {}}};  // of the last one
    const auto visit = [&] {
        Device device(clock);
        FeatureManager& manager = *device.manager;
        std::set<std::string> types;
        for (const Json& entry : *calendar.AsList()) types.insert(entry["type"].ToText());
        for (const std::string& type : types)
            manager.RegisterFeatureHandler(std::make_shared<CalendarEventHandler>(device.manager, type));
        const Subscription starts = manager.OnFeatureActivated.Subscribe([&](const FeatureInstance& instance) {
            begun.push_back(instance->Id());
            const auto last = levels.find(instance->GetFeatureData().Type);
            if (last == levels.end()) return;
            const Json set = instance->GetFeatureData().MetaData["levelSetOverrideIndex"];
            EXPECT_NE(std::exchange(last->second, set), set) << instance->Id() << " has the levels of the last one";
        });
        manager.ServerTimeUpdated(static_cast<std::int64_t>(clock->now.ToUnixSeconds()));
        const EnumeratorResult<SynchronizationData> planned;
        Fiber::Run(FeatureCalendar().RefreshFeatures(device.manager, planned));
        std::set<std::string> plannedTypes;
        for (const FeatureData& event : planned.value.cloudAvailableFeatures)
            EXPECT_TRUE(plannedTypes.insert(event.Type).second) << event.Id << " meets another one of its type";
        manager.OnReceiveFeaturesFromServer(planned);
        manager.FadedToBlack();
        for (const FeatureInstance& event : manager.GetAllActivatedFeatures()) {
            const FeatureData& data = event->GetFeatureData();
            EXPECT_LE(data.StartUnixTime - manager.ServerTime(), data.EndUnixTime - data.StartUnixTime)
                << event->Id() << " keeps others away";
        }
        return manager.GetAllActivatedFeatures().size();
    };
    for (int day = 0; day < 84; ++day) {
        for (int time = 0; time < 3; ++time) {
            const std::size_t running = visit();
            EXPECT_TRUE(running >= 1 && running <= 3) << running << " on " << clock->now.Format("yyyy-MM-dd");
            clock->Move(8 * 60 * 60);
        }
    }
    EXPECT_GE(begun.size(), 24) << "about two a week";
    for (const int days : {40, -40, -3, -4, -3, -4, -3, 17}) {
        clock->Set(days * 86400);
        visit();
    }
    std::ranges::sort(begun);
    EXPECT_EQ(std::ranges::adjacent_find(begun), begun.end()) << *std::ranges::adjacent_find(begun) << " came twice";
}
