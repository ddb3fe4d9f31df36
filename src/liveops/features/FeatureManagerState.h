#pragma once

#include <functional>
#include <map>

#include "cloud/sync/SettingsProvider.h"
#include "liveops/features/FeatureData.h"

// What is kept of all features, with the player's settings.
struct FeatureManagerPersistableState {
    static constexpr std::size_t MAX_DEACTIVATED_FEATURES = 50;

    int SerializedVersion = 1;
    std::map<std::string, FeatureTypeData> FeatureTypeDatas;  // by type, also those that this game doesn't know
    // The ids of instances that have ended, the oldest first: they never start again. Those without an end date could
    // be offered for ever, so they are kept for ever.
    std::vector<std::string> DeactivatedFeatures, DeactivatedFeaturesPermanent;
    std::int64_t ServerTimestamp = 0;  // some time of the backend, for a device that was never told one

    bool IsDeactivated(std::string_view id) const;
    void PreSerialize();
    void MergeFromOther(const FeatureManagerPersistableState& newest, const FeatureManagerPersistableState* last);
    void LeavePaid();
    void KeepPaid(const FeatureManagerPersistableState& former);

    static void Describe(auto& type) {
        type.With(PrivateSettings<FeatureManagerPersistableState>("fmps"))
            .Message("PreSerialize", &FeatureManagerPersistableState::PreSerialize);
        type.Json("sv", &FeatureManagerPersistableState::SerializedVersion)
            .Json("fid", &FeatureManagerPersistableState::FeatureTypeDatas)
            .Json("df", &FeatureManagerPersistableState::DeactivatedFeatures);
        type.Json("dfp", &FeatureManagerPersistableState::DeactivatedFeaturesPermanent)
            .Json("st", &FeatureManagerPersistableState::ServerTimestamp);
    }
};
