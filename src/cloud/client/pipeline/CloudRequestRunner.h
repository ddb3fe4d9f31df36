#pragma once

#include <memory>

#include "cloud/client/VantrelCloud.h"
#include "cloud/client/VantrelRequest.h"
#include "cloud/client/pipeline/PersistedState.h"
#include "cloud/client/pipeline/RequestBuilder.h"
#include "cloud/client/pipeline/RequestQueue.h"

// Takes requests to the backend: waits for their turn, sends them, and keeps what the answers say for the next ones.
// One whose nonce was refused is sent once more, with the nonce that came back.
class CloudRequestRunner final : public ICloudRequestRunner, public std::enable_shared_from_this<CloudRequestRunner> {
public:
    CloudRequestRunner(std::shared_ptr<IVantrelRequest> http, RequestBuilder builder,
                       std::shared_ptr<CloudResponseEvents> events, std::shared_ptr<IVantrelDateTime> clock)
        : http(std::move(http)), builder(std::move(builder)), events(std::move(events)), clock(std::move(clock)) {}

    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override;
    std::string CurrentUser() const override { return builder.contextDecorator->ValueOf("userId"); }

private:
    Routine Send(std::shared_ptr<ICloudRequest> request, EnumeratorResult<int> returnCode);
    void HandleResponse(const ICloudRequest& request, const ICloudResponse& response, std::int64_t secondsHeld);

    std::shared_ptr<IVantrelRequest> http;
    RequestBuilder builder;
    std::shared_ptr<CloudResponseEvents> events;
    std::shared_ptr<IVantrelDateTime> clock;
    RequestQueue queue;
};

// Stands before the runner, and first registers an installation without an id.
class CloudRequestRunnerInterceptor final : public ICloudRequestRunner,
                                            public IDeviceRegistratorPropertyInjector,
                                            public std::enable_shared_from_this<CloudRequestRunnerInterceptor> {
public:
    CloudRequestRunnerInterceptor(std::shared_ptr<ICloudRequestRunner> runner, std::shared_ptr<IInstallId> installId)
        : runner(std::move(runner)), installId(std::move(installId)) {}

    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override;
    std::string CurrentUser() const override { return runner->CurrentUser(); }
    void SetDeviceRegistrator(std::weak_ptr<IDeviceRegistrator> added) override { registrator = std::move(added); }

private:
    std::shared_ptr<ICloudRequestRunner> runner;
    std::shared_ptr<IInstallId> installId;
    std::weak_ptr<IDeviceRegistrator> registrator;  // it sends requests itself, so it holds us
};

// What the log says of a failure. It ends with the body of the answer.
std::string GetErrorMessage(int returnCode, std::string_view body);
