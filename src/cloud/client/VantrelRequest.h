// Sends the requests to all servers but those of analytics: two at a time, and more where the player waits. While a
// level is played none is sent, so that nothing that a server says changes the game then.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "base/Event.h"
#include "cloud/client/CloudRequest.h"
#include "engine/net/HttpClient.h"

// One exchange with a server, which begins when it is made.
class IWebRequest {
public:
    virtual ~IWebRequest() = default;
    virtual bool IsDone() const = 0;
    virtual const std::string& Url() const = 0;
    virtual std::size_t ReceivedBytes() const = 0;
    virtual float Progress() const { return IsDone() ? 1 : 0; }  // as far as the length of the answer is known
    // The answer, once the request is done. A status from 400 on counts as an error.
    virtual const std::string& Error() const = 0;
    virtual int Status() const = 0;  // 0 when no server answered
    virtual const std::string& Text() const = 0;
    virtual std::optional<std::string> Header(std::string_view name) const = 0;
    // How long the answer has waited to be read: for hours, if the game was minimised.
    virtual std::int64_t SecondsHeld() const = 0;
};

class IWebRequestFactory {
public:
    virtual ~IWebRequestFactory() = default;
    virtual std::shared_ptr<IWebRequest> CreateRequest(HttpRequest request) = 0;
};
class WebRequestFactory final : public IWebRequestFactory {
public:
    std::shared_ptr<IWebRequest> CreateRequest(HttpRequest request) override;
};

class IVantrelRequest {
public:
    virtual ~IVantrelRequest() = default;
    // The answer stays empty when none came in time.
    virtual Routine Run(HttpRequest request, RequestPriority priority,
                        EnumeratorResult<std::shared_ptr<IWebRequest>> answer) = 0;
};

// The life of each request, by a number of its own: it enters the queue, is started, and then is completed or times
// out.
class IRequestEvents {
public:
    virtual ~IRequestEvents() = default;
    Event<int> requestEnteredQueue, requestStarted;
    Event<int, const IWebRequest&> requestCompleted, requestTimedOut;
};

struct VantrelRequestConfiguration {
    float requestTimeout = 30, interactiveRequestTimeout = 30;  // seconds
    int maxRequests = 2;                                        // interactive ones don't count
    std::function<bool()> pauseRequests;                        // may be empty
};

class VantrelRequest final : public IVantrelRequest,
                             public IRequestEvents,
                             public std::enable_shared_from_this<VantrelRequest> {
public:
    VantrelRequest(std::shared_ptr<IWebRequestFactory> factory, VantrelRequestConfiguration configuration);

    Routine Run(HttpRequest request, RequestPriority priority,
                EnumeratorResult<std::shared_ptr<IWebRequest>> answer) override;

private:
    bool IsPaused() const { return configuration.pauseRequests && configuration.pauseRequests(); }

    std::shared_ptr<IWebRequestFactory> factory;
    VantrelRequestConfiguration configuration;
    int requestsRunning = 0, lastId = 0;
};
