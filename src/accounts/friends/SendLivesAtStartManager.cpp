#include "accounts/SendLivesAtStartManager.h"

#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr std::string_view preference = "LastTimeLivesWereSent", format = "yyyy-MM-dd HH:mm:ss";

}  // namespace

SendLivesAtStartManager::SendLivesAtStartManager(std::shared_ptr<IConfigurationManager> configuration,
                                                 std::shared_ptr<IVantrelDateTime> clock)
    : configuration(std::move(configuration)),
      clock(std::move(clock)),
      lastTimeSent(DateHelper::GetDateTimeFromString(VantrelPlayerPrefs::GetSecuredString(preference), format)) {}

TimeSpan SendLivesAtStartManager::Interval() const {
    return TimeSpan::FromSeconds(configuration->GetConfig<LivesConfig>()->MinSecondsBetweenShowSendLivesAtStart);
}

bool SendLivesAtStartManager::CanShowSendLivesAtStart() const {
    return Interval() > TimeSpan() && GetTimeToNextSendLives() < TimeSpan();
}

TimeSpan SendLivesAtStartManager::GetTimeToNextSendLives() const { return lastTimeSent + Interval() - clock->UtcNow(); }

void SendLivesAtStartManager::ResetTimer() {
    lastTimeSent = clock->UtcNow();
    VantrelPlayerPrefs::SetSecuredString(preference, lastTimeSent.Format(format));
}
