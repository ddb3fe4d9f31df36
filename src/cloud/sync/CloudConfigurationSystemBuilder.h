#pragma once

#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "platform/Configuration.h"

// Keeps the configuration up to date with that of the backend.
struct CloudConfigurationSystem {};
struct CloudConfigurationSystemBuilder final
    : SystemBuilder<CloudConfigurationSystem, ICloudSynchronizer, RequestFactory, TargetingParametersHandler,
                    IConfigurationRepository, IConfigurationUpdateController> {
    CloudConfigurationSystem Build();
};
