/*
 * Declares the builder for the experiments: its template arguments name the system it makes and
 * the types it is built from, and Build() returns the IAbTestModel under shared ownership.
 */
#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/AbTests.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/UserSettings.h"

struct AbTestSystem {
    std::shared_ptr<IAbTestModel> abTestModel;
};
struct AbTestSystemBuilder final
    : SystemBuilder<AbTestSystem, IAnalytics, TargetingParametersHandler, CloudResponseEvents,
                    RequestMetaDataDecoratorRegistry, IUserSettingsGetterFactory, RequestFactory, ICloudSynchronizer> {
    AbTestSystem Build();
};
