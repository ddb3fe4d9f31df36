#include "accounts/SendLivesAtStartManager.h"

#include <algorithm>

#include "platform/Configuration.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr std::string_view preference = "LastTimeLivesWereSent", format = "yyyy-MM-dd HH:mm:ss";

}  // namespace

SendLivesAtStartManager::SendLivesAtStartManager(std::shared_ptr<IConfigurationManager> configuration,
                                                 std::shared_ptr<IVantrelDateTime> clock)
    : configuration(std::move(configuration)), clock(std::move(clock)) {
    SetPlayer({});
}

void SendLivesAtStartManager::SetPlayer(const std::string& mark) {
    place = std::string(preference) + mark;
    lastTimeSent = DateHelper::GetDateTimeFromString(VantrelPlayerPrefs::GetSecuredString(place), format);
}

TimeSpan SendLivesAtStartManager::Interval() const {
    return TimeSpan::FromSeconds(configuration->GetConfig<LivesConfig>()->MinSecondsBetweenShowSendLivesAtStart);
}

bool SendLivesAtStartManager::CanShowSendLivesAtStart() const {
    return Interval() > TimeSpan() && GetTimeToNextSendLives() < TimeSpan();
}

// The player needn't wait when he has never sent any lives, nor when the clock was set back since.
TimeSpan SendLivesAtStartManager::GetTimeToNextSendLives() const {
    constexpr TimeSpan over = TimeSpan::FromSeconds(-1);
    const TimeSpan left = lastTimeSent + Interval() - clock->UtcNow();
    return left > Interval() ? over : std::max(left, over);
}

void SendLivesAtStartManager::ResetTimer() {
    lastTimeSent = clock->UtcNow();
    VantrelPlayerPrefs::SetSecuredString(place, lastTimeSent.Format(format));
}
