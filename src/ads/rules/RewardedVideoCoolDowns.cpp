#include "ads/rules/RewardedVideoCoolDowns.h"

#include "runtime/LocalStorage.h"

namespace {

constexpr std::string_view dateFormat = "yyyy-MM-dd HH:mm:ss";

PlayerPrefsSignedString StoredVideoOf(AdGroupContext placement) {
    return {"RewardedVideoStore", "WATCH_VIDEO_COOLDOWN" + placement.Text()};
}

}  // namespace

bool RewardedVideoCoolDowns::IsPlacementEnabled(AdGroupContext placement) const {
    const auto* rule = rules->GetRewardedVideoPlacementConfig(placement);
    return rule && rule->isActive;
}

std::optional<DateTime>& RewardedVideoCoolDowns::LastVideo(AdGroupContext placement) {
    const auto [entry, isNew] = lastVideos.try_emplace(placement.Text());
    if (isNew) entry->second = DateTime::Parse(StoredVideoOf(placement).Load(), dateFormat, DateTime::Kind::Utc);
    return entry->second;
}

void RewardedVideoCoolDowns::VideoWasCompleted(AdGroupContext placement) {
    LastVideo(placement) = clock->UtcNow();
    StoredVideoOf(placement).Save(clock->UtcNow().Format(dateFormat));
}

int RewardedVideoCoolDowns::SecondsLeft(AdGroupContext placement) {
    const auto* rule = rules->GetRewardedVideoPlacementConfig(placement);
    if (!rule || rule->coolDownInSeconds <= 0) return 0;
    auto& last = LastVideo(placement);
    if (!last) return 0;
    const DateTime now = clock->UtcNow();
    if (PutRight(*last, now)) StoredVideoOf(placement).Save(now.Format(dateFormat));
    return static_cast<int>(std::max(0.0, rule->coolDownInSeconds - (now - *last).TotalSeconds()));
}

std::string RewardedVideoCoolDowns::GetTimeLeftString(AdGroupContext placement) {
    const int seconds = SecondsLeft(placement), hours = seconds / 3600;
    if (seconds < 1) return "";
    const std::string rest = fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60);
    return hours > 0 ? fmt::format("{:02}:{}", hours, rest) : rest;
}
