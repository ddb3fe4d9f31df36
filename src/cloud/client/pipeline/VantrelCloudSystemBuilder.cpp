#include "cloud/client/VantrelCloudSystemBuilder.h"

#include "base/Errors.h"
#include "boot/BuilderOf.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/client/pipeline/CloudRequestRunner.h"

Json TargetingParametersHandler::GetTargetingParameters() const {
    JsonTable parameters;
    for (const auto& provider : providers) {
        for (const auto& [key, value] : provider()) {
            if (parameters.Contains(key)) Fail("Key duplication when adding: {}", key);
            parameters[key] = value;
        }
    }
    return parameters;
}

std::string CloudUrl(const IConstantsProvider& constants) {
    const std::string changed = PersistableCloudUrl::Storage().Load().cloudUrl;
    return changed.empty() ? constants.GetConstantValue("CLOUD_URL") : changed;
}

VantrelCloudSystem VantrelCloudSystemBuilder::Build(std::shared_ptr<IVantrelDateTime> clock) {
    const auto& [http, installTime, systemInfo, constants, buildProperties, installId] = needed;
    const RequestBuilder builder{
        .configuration = {CloudUrl(*constants), constants->GetConstantValue("SHARED_GAME_SECRET")},
        .persistedState = std::make_shared<PersistedStateHandler>(),
        .authentication = std::make_shared<AuthenticationProviderRepository>(),
        .contextDecorator = std::make_shared<ContextDecorator>(),
        .metaData = std::make_shared<RequestMetaDataDecoratorRegistry>(),
        .systemInfo = systemInfo,
        .buildProperties = buildProperties,
        .installId = installId,
    };
    const auto events = std::make_shared<CloudResponseEvents>();
    const auto gate = std::make_shared<CloudRequestRunnerInterceptor>(
        std::make_shared<CloudRequestRunner>(http, builder, events, std::move(clock)), installId);

    const auto targeting = std::make_shared<TargetingParametersHandler>();
    targeting->RegisterTargetingParametersProvider([systemInfo, installTime] {
        return JsonTable{{"deviceLanguage", systemInfo->GetSystemLanguage()},
                         {"secondsSinceInstall", installTime->GetSecondsSinceFirstInstall()},
                         {"localeCountryCode", systemInfo->GetLocaleCountryCode()},
                         {"currentLocale", systemInfo->GetCurrentLocale()},
                         {"deviceId", systemInfo->GetDeviceId()}};
    });
    return {.requestFactory = std::make_shared<RequestFactory>(gate),
            .contextDecorator = builder.contextDecorator,
            .cloudResponseEvents = events,
            .authenticationProviderRepository = builder.authentication,
            .targetingParametersHandler = targeting,
            .serverInformation = builder.persistedState,
            .requestMetaDataDecoratorRegistry = builder.metaData,
            .deviceRegistratorPropertyInjector = gate};
}
template BuilderInfo BuilderOf<VantrelCloudSystemBuilder>();
