// Messages to services outside of the game. Whoever sends some takes a `Post`, so that tests can answer in the
// network's place.
#pragma once

#include <functional>
#include <string>

#include "engine/net/HttpClient.h"
#include "runtime/Routine.h"

struct PostAnswer {
    std::string error;  // empty: the service has answered, and with no error status
    std::string body;
    int status = 0;  // 0: no server has answered
};

// Sends the request and waits for its answer.
using Post = std::function<Routine(HttpRequest request, EnumeratorResult<PostAnswer> answer)>;

inline Routine PostOverNetwork(HttpRequest request, EnumeratorResult<PostAnswer> answer) {
    request.largestAnswer = 1 << 20;  // a few words are all that these services say
    const auto exchange = HttpClient::Send(std::move(request));
    co_yield exchange;
    answer.value = {exchange->Error(), exchange->Body(), exchange->Status()};
}
