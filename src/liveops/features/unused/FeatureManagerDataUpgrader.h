// The first games kept each live event in an entry of its own. This brings a stored document of settings to the layout
// of today, before anything is read from it.
#pragma once

#include <functional>

#include "analytics/Analytics.h"
#include "runtime/Json.h"

enum class UpgradeResult : int { None = 0, Success = 1, UpgradeFailure = 2, VersionFailure = 3 };

class FeatureManagerDataUpgrader {
public:
    static constexpr int currentVersion = 1;

    explicit FeatureManagerDataUpgrader(std::shared_ptr<IAnalytics> analytics) : analytics(std::move(analytics)) {}

    // Brings the private part of the settings to the present layout, or leaves it unchanged. `upgrader` can take the
    // place of the built-in step.
    UpgradeResult UpgradeFeatureManager(Json& privateSettings,
                                        const std::function<bool(Json& document)>& upgrader = {});
    static int GetSerializedVersion(const Json& privateSettings);

private:
    bool Upgrade(Json& document, int fromVersion);

    std::shared_ptr<IAnalytics> analytics;
};
