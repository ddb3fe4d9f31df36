#include "cloud/client/ContentRecords.h"
#include "cloud/client/RequestFactory.h"

using enum AuthenticationMode;

RequestFor<AbTestsGetResult> RequestFactory::CreateAbTestsGetRequest(AbTestsGetParameters body,
                                                                     RequestPriority priority) const {
    return Make<AbTestsGetResult>("/game/v1/ab-tests/get", Device, body, priority);
}

RequestFor<ConfigurationGetResult> RequestFactory::CreateConfigurationGetRequest(ConfigurationGetParameters body,
                                                                                 RequestPriority priority) const {
    return Make<ConfigurationGetResult>("/game/v3/configuration/get", Device, body, priority);
}
