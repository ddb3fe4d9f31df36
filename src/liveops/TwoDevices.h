// For tests: what a player has done on two devices of which one had no connection becomes one.
#pragma once

#include <gtest/gtest.h>

#include "cloud/sync/UserSettingsManager.h"

namespace TwoDevices {

inline UserSettingsDTO Copy(const UserSettingsManager& settings) {
    return {.privateSettings = Json::Parse(settings.GetPrivateSettings().Write()),
            .publicSettings = Json::Parse(settings.GetPublicSettings().Write())};
}

// `before` is what both devices knew last.
inline void Join(UserSettingsManager& settings, const UserSettingsDTO& before, const UserSettingsDTO& here,
                 const UserSettingsDTO& there) {
    settings.SetSettings(here.privateSettings, here.publicSettings);
    settings.SetCloudSettings(before);
    EXPECT_EQ(settings.MergeLocalWithData(there), "");
}

}  // namespace TwoDevices
