#include "cloud/client/ContentRecords.h"
#include "cloud/client/RequestFactory.h"

using enum AuthenticationMode;

RequestFor<ConfigurationGetResult> RequestFactory::CreateConfigurationGetRequest(ConfigurationGetParameters body,
                                                                                 RequestPriority priority) const {
    return Make<ConfigurationGetResult>("/game/v3/configuration/get", Device, body, priority);
}
