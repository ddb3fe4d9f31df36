#pragma once

#include <algorithm>
#include <vector>

#include "cloud/client/CloudRequest.h"

// Decides which request is sent next. Requests of one priority take turns, and one of the default priority waits until
// no interactive one is left. An interactive one doesn't wait for those of the default priority, so two may be under
// way.
class RequestQueue {
public:
    void Enqueue(const ICloudRequest& request) { ListOf(request).push_back(&request); }
    void Remove(const ICloudRequest& request) { std::erase(ListOf(request), &request); }
    // Must be asked until it is true. From then on the request is under way, and keeps its place until it is removed.
    bool IsNextRequest(const ICloudRequest& request) const {
        const auto& first = interactive.empty() ? standard : interactive;
        return !first.empty() && first.front() == &request;
    }

private:
    using List = std::vector<const ICloudRequest*>;
    List& ListOf(const ICloudRequest& request) {
        return request.priority == RequestPriority::Interactive ? interactive : standard;
    }

    List interactive, standard;
};
