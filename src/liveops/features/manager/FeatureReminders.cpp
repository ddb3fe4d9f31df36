#include "liveops/features/manager/FeatureReminders.h"

#include "base/Lists.h"

namespace {

constexpr std::string_view expires = "_expires_";

std::string NotificationId(const std::string& instance, int time) {
    return fmt::format("{}{}{}", instance, expires, time);
}

// When to remind the player, in seconds before the end.
std::vector<int> NotificationTimes(const IFeatureTypeHandler& handler) {
    const auto* reminding = dynamic_cast<const IFeatureNotifications*>(&handler);
    const auto settings = reminding ? reminding->GetFeatureNotificationSettings() : std::nullopt;
    return settings ? settings->GetNotificationTimes() : std::vector<int>();
}

}  // namespace

void FeatureReminders::Schedule(const IFeatureTypeHandler& handler, const FeatureInstance& instance,
                                int secondsLeft) const {
    Cancel(handler, instance->Id());
    for (const int time : NotificationTimes(handler)) {
        if (time >= secondsLeft) continue;
        const auto& reminding = dynamic_cast<const IFeatureNotifications&>(handler);
        notifications->ScheduleNotification(
            {.Id = NotificationId(instance->Id(), time),
             .Body = reminding.GetNotificationText(TimeSpan::FromSeconds(time), instance),
             .UtcWhen = deviceClock->UtcNow() + TimeSpan::FromSeconds(secondsLeft - time)});
    }
}

void FeatureReminders::Cancel(const IFeatureTypeHandler& handler, const std::string& id) const {
    for (const int time : NotificationTimes(handler)) notifications->CancelNotification(NotificationId(id, time));
}

void FeatureReminders::CancelAllBut(const std::vector<FeatureInstance>& running) const {
    for (const std::string& id : notifications->Ids()) {
        const auto end = id.rfind(expires);
        if (end != std::string::npos && !Contains(running, id.substr(0, end), &ActivatedFeatureInstanceData::Id))
            notifications->CancelNotification(id);
    }
}
