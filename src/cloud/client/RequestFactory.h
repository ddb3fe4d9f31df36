#pragma once

#include <memory>
#include <type_traits>

#include "cloud/client/CloudRequest.h"
#include "cloud/client/Endpoint.h"

template <class Result>
using RequestFor = std::shared_ptr<CloudRequest<Result>>;

class RequestFactory {
public:
    explicit RequestFactory(std::shared_ptr<ICloudRequestRunner> runner) : runner(std::move(runner)) {}

    template <class Parameters, class Result>
    RequestFor<Result> Make(const Endpoint<Parameters, Result>& endpoint,
                            const std::type_identity_t<Parameters>& parameters, RequestPriority priority) const {
        return std::make_shared<CloudRequest<Result>>(
            runner, endpoint.path, endpoint.signer, priority, JsonSerializer::ObjectToHashtable(parameters),
            endpoint.isForAnybody ? std::nullopt : std::optional(runner->CurrentUser()));
    }

private:
    std::shared_ptr<ICloudRequestRunner> runner;
};
