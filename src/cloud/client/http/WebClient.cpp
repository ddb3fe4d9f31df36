#include "cloud/client/WebClient.h"

namespace {

Routine WaitFor(std::shared_ptr<IWebRequest> exchange, std::function<void(const HttpResponse&)> onResponse) {
    while (!exchange->IsDone()) co_yield NextFrame{};
    if (!onResponse) co_return;
    // An error below 400 isn't the server's: the connection broke.
    if (!exchange->Error().empty() && exchange->Status() < 400)
        onResponse({.wasNetworkError = true});
    else
        onResponse({.statusCode = exchange->Status(), .body = exchange->Text()});
}

}  // namespace

void WebClient::Send(HttpRequest request, std::function<void(const HttpResponse&)> onResponse) {
    if (fiber->IsTerminated()) fiber->Start(WaitFor(factory->CreateRequest(std::move(request)), std::move(onResponse)));
}
