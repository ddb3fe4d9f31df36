#pragma once

#include <memory>
#include <string>

#include "analytics/Analytics.h"
#include "cloud/sync/abtests/AbTestStore.h"

// The tests of what the backend serves. It names them in its answers, and the next requests to the same endpoint must
// repeat them.
class ServerAbTests {
public:
    ServerAbTests(std::shared_ptr<AbTestStore> store, std::shared_ptr<IAnalytics> analytics)
        : store(std::move(store)), analytics(std::move(analytics)) {}

    void MetaDataReceived(const Json& metaData, const std::string& endpoint);
    Json TellTestsOf(const std::string& endpoint) const;
    Json TellAllTests() const;  // the client's own too

private:
    std::shared_ptr<AbTestStore> store;
    std::shared_ptr<IAnalytics> analytics;
};
