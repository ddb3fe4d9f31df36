#pragma once

#include <functional>
#include <memory>
#include <string>

#include "cloud/client/VantrelRequest.h"
#include "runtime/Fiber.h"

struct HttpResponse {
    bool wasNetworkError = false;  // no whole answer came
    int statusCode = -1;
    std::string body;

    bool WasSuccessful() const { return !wasNetworkError && statusCode < 400; }
    bool HasFailed() const { return statusCode >= 400; }  // the server refused it
};

// For servers that have nothing to do with the game's backend. One request at a time: while one is under way, others
// are dropped.
class IWebClient {
public:
    virtual ~IWebClient() = default;
    virtual void Send(HttpRequest request, std::function<void(const HttpResponse&)> onResponse) = 0;
};

class WebClient final : public IWebClient {
public:
    explicit WebClient(std::shared_ptr<IWebRequestFactory> factory = std::make_shared<WebRequestFactory>())
        : factory(std::move(factory)) {}
    ~WebClient() override { fiber->Terminate(); }
    void Send(HttpRequest request, std::function<void(const HttpResponse&)> onResponse) override;

private:
    std::shared_ptr<IWebRequestFactory> factory;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};
