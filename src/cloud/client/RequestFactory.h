#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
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
        return std::make_shared<CloudRequest<Result>>(runner, endpoint.path, endpoint.signer, priority,
                                                      JsonSerializer::ObjectToHashtable(parameters),
                                                      SenderOf(endpoint.subject));
    }

    // Whose game this device still holds while another player is signed in; empty when there is no such game.
    std::function<std::string()> playerBefore = [] { return ""; };

private:
    std::optional<std::string> SenderOf(RequestSubject subject) const {
        if (subject == RequestSubject::Anybody) return {};
        const std::string before = subject == RequestSubject::Game ? playerBefore() : "";
        return before.empty() ? runner->CurrentUser() : before;
    }

    std::shared_ptr<ICloudRequestRunner> runner;
};
