#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "analytics/InstallFacts.h"
#include "analytics/Posting.h"
#include "boot/ConstantsProvider.h"
#include "platform/SystemInfo.h"

// Who the game is for the analytics service, and how it gets there.
struct AnalyticsAccess {
    std::string appId, secret;
    std::vector<std::string> productionHosts, stagingHosts;  // "https://analytics.example"; none: there is no service
    Post post = PostOverNetwork;

    static AnalyticsAccess Of(const IConstantsProvider& constants);
};

// What a collector says of a message. Both roads, of events and of their counts, draw their own conclusions.
struct CollectorAnswer {
    static constexpr int accepted = 0, tooLarge = -413, retryLater = -1000, clientConnectionError = -10000,
                         unexpectedResponse = -20000;
    int code = clientConnectionError;
    bool SaysTryAnother() const { return code <= retryLater; }
};

// Sends signed messages to one of several collectors. Each player has one of his own to begin with; when it fails, the
// next one has its turn.
class CollectorLoadBalancer {
public:
    // The path is that of a kind of messages: "/collect/v4/".
    CollectorLoadBalancer(std::vector<std::string> hosts, std::string_view path, const AnalyticsAccess& access,
                          std::shared_ptr<ISystemInfo> systemInfo, std::shared_ptr<IInstallId> installId);

    // There is a service, and it knows this installation.
    bool CanSend() const { return !urls.empty() && installId->IsSet(); }
    Routine Send(std::string body, EnumeratorResult<CollectorAnswer> answer);

    void ResetActiveCollector();
    void FailoverToNextCollector() { active = (active + 1) % urls.size(); }
    const std::string& ActiveCollector() const { return urls[active]; }

private:
    HttpRequest MakeRequest(std::string body) const;

    std::vector<std::string> urls;
    std::string secret;
    Post post;
    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<IInstallId> installId;
    std::size_t active = 0;
};
