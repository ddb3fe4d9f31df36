#pragma once

#include <memory>

#include "cloud/client/TimeTracking.h"
#include "cloud/sync/UserSettings.h"
#include "liveops/features/FeatureManagerState.h"

// The backend's time, carried on by the device between its answers and over restarts, and the stabilized time, which
// only follows it while nobody looks. Seconds since 1970.
class FeatureClock {
public:
    FeatureClock(std::shared_ptr<IUserSettings> settings, std::shared_ptr<ITimeTracker> timeTracker);

    bool IsKnown() const { return LastTold() != 0; }  // the backend has told its time once
    bool IsConfirmed() const { return isConfirmed; }  // in this run
    int ServerTime() const;
    int StabilizedServerTime() const;
    void ServerTimeUpdated(int serverTime);
    void Stabilize();

    // How long an instance still runs at such a time.
    static int TimeLeftToDurationEnd(const ActivatedFeatureInstanceData& instance, int now);
    // As many seconds as fit into an int.
    static int Seconds(std::int64_t seconds);

private:
    int LastTold() const;
    int Passed(const std::string& timer) const;
    FeatureManagerPersistableState& State() const { return settings->GetSettings<FeatureManagerPersistableState>(); }

    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<ITimeTracker> timeTracker;
    int stabilizedTimeStamp = 0;
    bool isConfirmed = false;
};
