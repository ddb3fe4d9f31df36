#include "liveops/features/manager/FeatureReminders.h"

#include "base/Lists.h"

namespace {

constexpr std::string_view expires = "_expires_";

// When to remind the player, in seconds before the end.
std::vector<int> NotificationTimes(const IFeatureTypeHandler& handler) {
    const auto* reminding = dynamic_cast<const IFeatureNotifications*>(&handler);
    const auto settings =
        reminding && reminding->IsWorthReminding() ? reminding->GetFeatureNotificationSettings() : std::nullopt;
    return settings ? settings->GetNotificationTimes() : std::vector<int>();
}

}  // namespace

void FeatureReminders::Schedule(const IFeatureTypeHandler& handler, const FeatureInstance& instance,
                                int secondsLeft) const {
    Cancel(instance->Id());
    for (const int time : NotificationTimes(handler)) {
        if (time >= secondsLeft) continue;
        const auto& reminding = dynamic_cast<const IFeatureNotifications&>(handler);
        const DateTime end = deviceClock->UtcNow() + TimeSpan::FromSeconds(secondsLeft);
        notifications->ScheduleNotification(
            {.Id = fmt::format("{}{}{}", instance->Id(), expires, time),
             .Body = reminding.GetNotificationText(TimeSpan::FromSeconds(time), instance),
             .UtcWhen = end - TimeSpan::FromSeconds(time),
             .UtcEnd = end});
    }
}

// Those of earlier settings, too.
void FeatureReminders::Cancel(const std::string& id) const {
    CancelIf([&](const std::string& instance) { return instance == id; });
}

void FeatureReminders::CancelAllBut(const std::vector<FeatureInstance>& running) const {
    CancelIf(
        [&](const std::string& instance) { return !Contains(running, instance, &ActivatedFeatureInstanceData::Id); });
}

void FeatureReminders::CancelIf(const std::function<bool(const std::string& instance)>& isPointless) const {
    for (const std::string& id : notifications->Ids()) {
        const auto end = id.rfind(expires);
        if (end != std::string::npos && isPointless(id.substr(0, end))) notifications->CancelNotification(id);
    }
}
