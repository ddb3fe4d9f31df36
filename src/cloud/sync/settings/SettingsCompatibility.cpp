#include "cloud/sync/settings/SettingsCompatibility.h"

void SettingsCompatibility::UpdateState(const CloudResponse<UserSettingsResult>& response) {
    const auto& version = response.GetResult().minCompatibleVersion;
    if (response.GetReturnCode() != ReturnCode::Incompatible || !version || !IsCompatible()) return;
    stored.Set({version});
    views->ShowIncompatibilityInfo(*version);
    compatibilityStatusUpdated.Raise(GetCompatibilityStatus());
}

void SettingsCompatibility::CheckVersion() {
    if (IsCompatible()) return;
    if (VersionName(systemInfo->GetVersionName()) >= VersionName(*stored->minCompatibleVersion))
        Clear();
    else
        views->ShowIncompatibilityInfo(*stored->minCompatibleVersion);
}

void SettingsCompatibility::Clear() {
    if (IsCompatible()) return;
    stored.Set({});
    compatibilityStatusUpdated.Raise(GetCompatibilityStatus());
}
