#include "analytics/InstallFacts.h"

#include <algorithm>

namespace {

constexpr std::string_view dateFormat = "yyyy-MM-dd HH:mm:ss";

std::optional<DateTime> LoadDate(std::string_view key) {
    return DateTime::Parse(PlayerPrefsSignedString("", key).Load(), dateFormat, DateTime::Kind::Utc);
}

}  // namespace

void InstallId::Set(std::string installId) {
    stored.value = std::move(installId);
    storage.Save(stored);
}

void InstallId::Delete() {
    storage.Delete();
    stored = {};
}

InstallTime::InstallTime(std::shared_ptr<IVantrelDateTime> given) : clock(std::move(given)) {
    constexpr std::string_view key = "InstallTimeTrackingFirstInstallTime";
    if (const auto stored = LoadDate(key)) {
        firstInstall = *stored;
        return;
    }
    firstInstall = clock->UtcNow();
    for (const auto older : {"FeatureManagerFirstInstallTime", "AdProviderManagerFirstInstallTime"}) {
        firstInstall = std::min(firstInstall, LoadDate(older).value_or(firstInstall));
    }
    PlayerPrefsSignedString("", key).Save(firstInstall.Format(dateFormat));
}

int InstallTime::GetSecondsSinceFirstInstall() const {
    return static_cast<int>(std::clamp((clock->UtcNow() - firstInstall).TotalSeconds(), -2147483648.0, 2147483647.0));
}
