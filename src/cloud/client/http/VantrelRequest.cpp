#include "cloud/client/VantrelRequest.h"

#include <fmt/format.h>

#include "base/Errors.h"
#include "boot/BuilderOf.h"
#include "cloud/client/VantrelRequestSystemBuilder.h"
#include "engine/app/Time.h"
#include "runtime/VantrelLogger.h"

namespace {

class WebRequest final : public IWebRequest {
public:
    explicit WebRequest(std::shared_ptr<HttpExchange> exchange) : exchange(std::move(exchange)) {}
    bool IsDone() const override { return exchange->IsDone(); }
    const std::string& Url() const override { return exchange->Url(); }
    std::size_t ReceivedBytes() const override { return exchange->ReceivedBytes(); }
    float Progress() const override { return exchange->Progress(); }
    int Status() const override { return exchange->Status(); }
    const std::string& Error() const override { return exchange->Error(); }
    const std::string& Text() const override { return exchange->Body(); }
    std::optional<std::string> Header(std::string_view name) const override { return exchange->Header(name); }
    std::int64_t SecondsHeld() const override { return exchange->Waited().count(); }

private:
    std::shared_ptr<HttpExchange> exchange;
};

}  // namespace

std::shared_ptr<IWebRequest> WebRequestFactory::CreateRequest(HttpRequest request) {
    return std::make_shared<WebRequest>(HttpClient::Send(std::move(request)));
}

VantrelRequest::VantrelRequest(std::shared_ptr<IWebRequestFactory> factory, VantrelRequestConfiguration given)
    : factory(std::move(factory)), configuration(std::move(given)) {
    if (configuration.maxRequests < 1) Fail("maxRequests has to be 1 or higher!");
}

Routine VantrelRequest::Run(HttpRequest request, RequestPriority priority,
                            EnumeratorResult<std::shared_ptr<IWebRequest>> answer) {
    const bool isInteractive = priority == RequestPriority::Interactive;
    const int id = ++lastId;
    while (IsPaused()) co_yield NextFrame{};
    requestEnteredQueue.Raise(id);
    if (!isInteractive) {
        while (requestsRunning >= configuration.maxRequests) co_yield NextFrame{};
        ++requestsRunning;
        co_yield OnExit{[this] { --requestsRunning; }};
    }
    const auto exchange = factory->CreateRequest(std::move(request));
    requestStarted.Raise(id);

    const double start = Time::RealTime();
    const double timeout = isInteractive ? configuration.interactiveRequestTimeout : configuration.requestTimeout;
    double passed = 0;
    do {  // nobody hears the answer in the step in which he has asked
        co_yield NextFrame{};
        passed = Time::RealTime() - start;
    } while (!exchange->IsDone() && passed < timeout);
    if (passed >= timeout) {
        VantrelLogger::Warning(LogCategory::request, [&] {  // what follows the address may be secret
            return fmt::format("Request timeout. requestTime={}, URL={}", passed,
                               exchange->Url().substr(0, exchange->Url().find('?')));
        });
        requestTimedOut.Raise(id, *exchange);
    } else {
        requestCompleted.Raise(id, *exchange);
    }
    while (IsPaused()) co_yield NextFrame{};
    if (exchange->IsDone()) answer.value = exchange;
}

VantrelRequestSystem VantrelRequestSystemBuilder::Build() {
    const auto& [configuration] = needed;
    const auto request = std::make_shared<VantrelRequest>(std::make_shared<WebRequestFactory>(), *configuration);
    return {request, request};
}
template BuilderInfo BuilderOf<VantrelRequestSystemBuilder>();
