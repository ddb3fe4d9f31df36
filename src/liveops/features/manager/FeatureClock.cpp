#include "liveops/features/manager/FeatureClock.h"

namespace {

constexpr int endless = ITimeTracker::endless;
const std::string serverTimer = "FeatureManagerTimeStampKey", stabilizedTimer = "FeatureManagerStabilizedTimeKey";

}  // namespace

FeatureClock::FeatureClock(std::shared_ptr<IUserSettings> settings, std::shared_ptr<ITimeTracker> timeTracker)
    : settings(std::move(settings)), timeTracker(std::move(timeTracker)) {
    Stabilize();
}

int FeatureClock::Passed(const std::string& timer) const {
    const auto running = timeTracker->GetTimer(timer);
    return running ? running->GetTimePassedInSeconds() : 0;
}

// The last time that the backend has told. The player's settings contain only the first one that he got, or one from an
// earlier version of the game.
std::int64_t FeatureClock::LastTold() const { return told->time > 0 ? told->time : State().ServerTimestamp; }

std::int64_t FeatureClock::ServerTime() const { return LastTold() + Passed(serverTimer); }

std::int64_t FeatureClock::StabilizedServerTime() const { return stabilizedTimeStamp + Passed(stabilizedTimer); }

// The time is stored on this device only, like its timer. In the player's settings it would change at every start, and
// his other devices would have to take that over each time. Most answers agree with the running clock, and needn't be
// stored.
void FeatureClock::ServerTimeUpdated(std::int64_t serverTime) {
    isConfirmed = true;
    if (IsKnown() && std::abs(serverTime - ServerTime()) <= 1) return;
    timeTracker->AddTimer(serverTimer, endless);
    told.Set({serverTime});
    if (State().ServerTimestamp == 0) {
        State().ServerTimestamp = serverTime;
        settings->SaveLocalSettings();
    }
    if (stabilizedTimeStamp == 0) Stabilize();
}

void FeatureClock::Stabilize() {
    stabilizedTimeStamp = ServerTime();
    timeTracker->AddTimer(stabilizedTimer, endless);
}

int FeatureClock::Seconds(std::int64_t seconds) {
    return static_cast<int>(std::clamp<std::int64_t>(seconds, std::numeric_limits<int>::min(), endless));
}

int FeatureClock::TimeLeftToDurationEnd(const ActivatedFeatureInstanceData& instance, std::int64_t now) {
    const FeatureData& feature = instance.GetFeatureData();
    const std::int64_t begun = instance.Activation.ActivationServerTimeStamp;
    if (begun < 0) return 0;
    const std::int64_t longest = feature.MaxDuration > 0 ? feature.MaxDuration : endless;
    const std::int64_t untilEnd = std::max<std::int64_t>(feature.CorrectedEndUnixTime() - now, 0);
    return Seconds(std::clamp<std::int64_t>(longest - (now - begun), 0, untilEnd));
}
