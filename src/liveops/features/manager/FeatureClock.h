#pragma once

#include <memory>

#include "cloud/client/TimeTracking.h"
#include "cloud/sync/UserSettings.h"
#include "liveops/features/FeatureManagerState.h"
#include "runtime/Stored.h"

// The backend's time, carried on by the device between its answers and over restarts, and the stabilized time, which
// only follows it while nobody looks. Seconds since 1970.
class FeatureClock {
public:
    FeatureClock(std::shared_ptr<IUserSettings> settings, std::shared_ptr<ITimeTracker> timeTracker);

    bool IsKnown() const { return LastTold() != 0; }  // the backend has told its time once
    bool IsConfirmed() const { return isConfirmed; }  // since the player came to the game
    std::int64_t ServerTime() const;
    std::int64_t StabilizedServerTime() const;
    void ServerTimeUpdated(std::int64_t serverTime);
    void Doubt() { isConfirmed = false; }  // called when the device's clock may have been set
    void Stabilize();

    // How long an instance still runs at such a time.
    static int TimeLeftToDurationEnd(const ActivatedFeatureInstanceData& instance, std::int64_t now);
    // As many seconds as fit into an int.
    static int Seconds(std::int64_t seconds);

private:
    struct Told {
        std::int64_t time = 0;
        static void Describe(auto& type) { type.Json("time", &Told::time); }
    };

    std::int64_t LastTold() const;
    int Passed(const std::string& timer) const;
    FeatureManagerPersistableState& State() const { return settings->GetSettings<FeatureManagerPersistableState>(); }

    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<ITimeTracker> timeTracker;
    Stored<Told> told{"FeatureManager", "ServerTime"};
    std::int64_t stabilizedTimeStamp = 0;
    bool isConfirmed = false;
};
