#pragma once

#include <memory>

#include "cloud/client/CloudRequest.h"

// The records are only declared here. Each family has a header: include that of the endpoint you call.
struct AbTestsGetParameters;
struct AbTestsGetResult;
struct BackupSaveParameters;
struct ConfigurationGetParameters;
struct ConfigurationGetResult;
struct CreateOrUpdateDeviceParameters;
struct CreateOrUpdateDeviceResult;
struct UserSettingsParameters;
struct UserSettingsPatchParameters;
struct UserSettingsResult;

template <class Result>
using RequestFor = std::shared_ptr<CloudRequest<Result>>;

// Makes the requests for all endpoints of the backend. Each endpoint is one line in requests/…Requests.cpp.
class RequestFactory {
public:
    explicit RequestFactory(std::shared_ptr<ICloudRequestRunner> runner) : runner(std::move(runner)) {}

    // DeviceRecords.h
    RequestFor<NullResult> CreateBackupSaveRequest(BackupSaveParameters body, RequestPriority priority) const;
    RequestFor<CreateOrUpdateDeviceResult> CreateCreateOrUpdateDeviceRequest(CreateOrUpdateDeviceParameters body,
                                                                             RequestPriority priority) const;

    // ContentRecords.h
    RequestFor<AbTestsGetResult> CreateAbTestsGetRequest(AbTestsGetParameters body, RequestPriority priority) const;
    RequestFor<ConfigurationGetResult> CreateConfigurationGetRequest(ConfigurationGetParameters body,
                                                                     RequestPriority priority) const;

    // UserSettingsRecords.h
    RequestFor<UserSettingsResult> CreateUserSettingsCreateRequest(UserSettingsParameters body,
                                                                   RequestPriority priority) const;
    RequestFor<UserSettingsResult> CreateUserSettingsGetRequest(NullParameters body, RequestPriority priority) const;
    RequestFor<UserSettingsResult> CreateUserSettingsPathRequest(UserSettingsPatchParameters body,
                                                                 RequestPriority priority) const;

private:
    template <class Result, class Parameters>
    RequestFor<Result> Make(std::string_view endpoint, AuthenticationMode mode, const Parameters& body,
                            RequestPriority priority) const {
        return std::make_shared<CloudRequest<Result>>(runner, endpoint, mode, priority,
                                                      JsonSerializer::ObjectToHashtable(body));
    }

    std::shared_ptr<ICloudRequestRunner> runner;
};
