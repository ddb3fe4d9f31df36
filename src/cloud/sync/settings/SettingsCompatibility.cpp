#include "cloud/sync/settings/SettingsCompatibility.h"

void SettingsCompatibility::Store(std::optional<std::string> minCompatibleVersion) {
    stored.minCompatibleVersion = std::move(minCompatibleVersion);
    storage.Save(stored);
}

void SettingsCompatibility::UpdateState(const CloudResponse<UserSettingsResult>& response) {
    const auto& version = response.GetResult().minCompatibleVersion;
    if (response.GetReturnCode() != ReturnCode::Incompatible || !version || !IsCompatible()) return;
    Store(version);
    views->ShowIncompatibilityInfo(*version);
    compatibilityStatusUpdated.Raise(GetCompatibilityStatus());
}

void SettingsCompatibility::CheckVersion() {
    if (IsCompatible()) return;
    if (VersionName(systemInfo->GetVersionName()) >= VersionName(*stored.minCompatibleVersion))
        Clear();
    else
        views->ShowIncompatibilityInfo(*stored.minCompatibleVersion);
}

void SettingsCompatibility::Clear() {
    Store(std::nullopt);
    compatibilityStatusUpdated.Raise(GetCompatibilityStatus());
}
