// For tests of live events: what runs them, with a clock of its own, and the schedule that the backend sends. Fixtures
// derive from it, and from the one that has their player.
#pragma once

#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "liveops/features/NoFeatureAssets.h"
#include "runtime/SettableClock.h"

struct ScheduleFixture {
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    int serverTime = 1000;
    Event<> resumed;
    std::shared_ptr<ApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<LocalNotifications::NotificationList> notifications =
        std::make_shared<LocalNotifications::NotificationList>();
    std::vector<FeatureData> planned;
    std::shared_ptr<FeatureManager> features;  // there is one at a time: reset it before the next start

    void StartFeatures(std::shared_ptr<IUserSettings> settings) {
        features =
            MakeFeatureManager(std::move(settings), TimeTrackingSystemBuilder({lifeCycle}).Build(clock).timeTracker,
                               clock, analytics, notifications);
    }
    void Plan(std::vector<FeatureData> events) {
        planned = std::move(events);
        features->OnReceiveFeaturesFromServer({.cloudAvailableFeatures = planned});
    }
    void PassTime(int seconds) {
        clock->Move(seconds);
        features->ServerTimeUpdated(serverTime += seconds);
    }
};
