#include "liveops/features/manager/FeatureClock.h"

#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr int endless = std::numeric_limits<int>::max();  // only the time that a timer has run is read
const std::string serverTimer = "FeatureManagerTimeStampKey", stabilizedTimer = "FeatureManagerStabilizedTimeKey";
constexpr std::string_view lastTold = "FeatureManagerServerTime";

}  // namespace

FeatureClock::FeatureClock(std::shared_ptr<IUserSettings> settings, std::shared_ptr<ITimeTracker> timeTracker)
    : settings(std::move(settings)), timeTracker(std::move(timeTracker)) {
    Stabilize();
}

int FeatureClock::Passed(const std::string& timer) const {
    const auto running = timeTracker->GetTimer(timer);
    return running ? running->GetTimePassedInSeconds() : 0;
}

// What the settings hold is from the first answer that this player got, or from a game of before.
int FeatureClock::LastTold() const { return VantrelPlayerPrefs::GetInt(lastTold, State().ServerTimestamp); }

int FeatureClock::ServerTime() const { return Seconds(std::int64_t{LastTold()} + Passed(serverTimer)); }

int FeatureClock::StabilizedServerTime() const {
    return Seconds(std::int64_t{stabilizedTimeStamp} + Passed(stabilizedTimer));
}

// The time stays on this device, as its timer does. Were it written to the player's settings each time, every start
// would send them, and outdate his other devices. Most answers agree with the running clock and needn't be stored.
void FeatureClock::ServerTimeUpdated(int serverTime) {
    isConfirmed = true;
    if (IsKnown() && std::abs(std::int64_t{serverTime} - ServerTime()) <= 1) return;
    timeTracker->AddTimer(serverTimer, endless);
    VantrelPlayerPrefs::SetInt(lastTold, serverTime);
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

int FeatureClock::TimeLeftToDurationEnd(const ActivatedFeatureInstanceData& instance, int now) {
    const FeatureData& feature = instance.GetFeatureData();
    const std::int64_t begun = instance.Activation.ActivationServerTimeStamp;
    if (begun < 0) return 0;
    const std::int64_t longest = feature.MaxDuration > 0 ? feature.MaxDuration : endless;
    const std::int64_t untilEnd = std::max<std::int64_t>(feature.CorrectedEndUnixTime() - now, 0);
    return Seconds(std::clamp<std::int64_t>(longest - (now - begun), 0, untilEnd));
}
