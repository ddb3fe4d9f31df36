#pragma once

#include <memory>

#include "analytics/InstallFacts.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestAuthentication.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/client/VantrelRequest.h"
#include "platform/BuildProperties.h"
#include "platform/SystemInfo.h"
#include "runtime/DateHelper.h"

struct VantrelCloudSystem {
    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<ContextDecorator> contextDecorator;
    std::shared_ptr<CloudResponseEvents> cloudResponseEvents;
    std::shared_ptr<IAuthenticationProviderRepository> authenticationProviderRepository;
    std::shared_ptr<TargetingParametersHandler> targetingParametersHandler;
    std::shared_ptr<IServerInformation> serverInformation;
    std::shared_ptr<RequestMetaDataDecoratorRegistry> requestMetaDataDecoratorRegistry;
    std::shared_ptr<IDeviceRegistratorPropertyInjector> deviceRegistratorPropertyInjector;
};
struct VantrelCloudSystemBuilder final : SystemBuilder<VantrelCloudSystem, IVantrelRequest, IInstallTime, ISystemInfo,
                                                       IConstantsProvider, IBuildProperties, IInstallId> {
    VantrelCloudSystem Build(std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());
};
