#pragma once

#include <memory>
#include <string>

#include "analytics/InstallFacts.h"
#include "cloud/client/CloudRequest.h"
#include "cloud/client/RequestAuthentication.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/client/pipeline/PersistedState.h"
#include "engine/net/HttpClient.h"
#include "platform/BuildProperties.h"
#include "platform/SystemInfo.h"

struct CloudRequestConfiguration {
    std::string host;  // the endpoint's path follows
    std::string sharedGameSecret;
};

// Writes and signs requests. Each attempt is written anew, because it contains the nonce of the last answer.
class RequestBuilder {
public:
    CloudRequestConfiguration configuration;
    std::shared_ptr<PersistedStateHandler> persistedState;
    std::shared_ptr<IAuthenticationProviderRepository> authentication;
    std::shared_ptr<ContextDecorator> contextDecorator;
    std::shared_ptr<RequestMetaDataDecoratorRegistry> metaData;
    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<IBuildProperties> buildProperties;
    std::shared_ptr<IInstallId> installId;

    HttpRequest Build(const ICloudRequest& request) const;

private:
    // The secret of the device or of the user, whichever signs the request.
    std::string GetSecretPart(const ICloudRequest& request) const;
    JsonTable GetRequestBody(const ICloudRequest& request) const;
    JsonTable GetContext() const;
};

// The key that signs a request: halves of two secrets around the nonce.
std::string GenerateSharedSecret(std::string_view secretPart, std::string_view sharedGameSecret,
                                 std::string_view nonceValue);
// Signs the path and the body, exactly as they are sent.
std::string CalculateSignature(std::string_view key, std::string_view endpoint, std::string_view body);
