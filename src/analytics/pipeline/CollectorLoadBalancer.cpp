/*
 * Turns a message body into a signed request, posts it to the active collector and reduces
 * whatever comes back to one code. The constructor builds the full addresses once and picks the
 * first collector by the device id; Send never switches by itself, so its callers judge the code
 * and call FailoverToNextCollector. They must ask CanSend first, because without hosts there is no
 * active address to send to.
 */
#include "analytics/pipeline/CollectorLoadBalancer.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "runtime/Codecs.h"
#include "runtime/Json.h"

namespace {

// Several blanks in a row leave empty pieces, which are skipped. A constant without hosts gives an
// empty list, and then CanSend is false.
std::vector<std::string> ReadHosts(const std::string& constant) {
    std::vector<std::string> hosts;
    for (const std::string_view host : Text::Split(constant, ' ')) {
        if (!host.empty()) hosts.emplace_back(host);
    }
    return hosts;
}

// A collector's return code, without its fraction. An answer that has no code counts as an unexpected one.
int ReadCode(const std::string& body) {
    // 0.7 becomes 0 and counts as accepted; -999.5 becomes -999, which is just short of
    // retryLater. The clamp keeps the cast defined for huge numbers.
    const auto code = Json::Parse(body)["rc"].AsNumber();
    return code ? static_cast<int>(std::clamp(std::trunc(*code), -2147483648.0, 2147483647.0))
                : CollectorAnswer::unexpectedResponse;
}

}  // namespace

AnalyticsAccess AnalyticsAccess::Of(const IConstantsProvider& constants) {
    return {.appId = constants.GetConstantValue("VANTREL_ANALYTICS_APP_ID"),
            .secret = constants.GetConstantValue("ANALYTICS_SECRET"),
            .productionHosts = ReadHosts(constants.GetConstantValue("ANALYTICS_HOSTS")),
            .stagingHosts = ReadHosts(constants.GetConstantValue("ANALYTICS_STAGING_HOSTS"))};
}

CollectorLoadBalancer::CollectorLoadBalancer(std::vector<std::string> hosts, std::string_view path,
                                             const AnalyticsAccess& access, std::shared_ptr<ISystemInfo> systemInfo,
                                             std::shared_ptr<IInstallId> installId)
    : urls(std::move(hosts)),
      secret(access.secret),
      post(access.post),
      systemInfo(std::move(systemInfo)),
      installId(std::move(installId)) {
    for (std::string& url : urls) url.append(path).append(access.appId);
    ResetActiveCollector();
}

void CollectorLoadBalancer::ResetActiveCollector() {
    if (urls.empty()) return;
    // The same device starts with the same collector as long as the number of hosts stays the
    // same. With two hosts, 7 gives index 1. An empty list has returned above, as a remainder by
    // zero is undefined.
    active = static_cast<std::size_t>(Codecs::SpreadingNumber(systemInfo->GetDeviceId())) % urls.size();
}

HttpRequest CollectorLoadBalancer::MakeRequest(std::string body) const {
    HttpRequest request{.url = ActiveCollector(),
                        .headers = {{"Content-Type", "application/json"},
                                    {"x-vantrel-install-id", installId->Get()},
                                    {"x-vantrel-analytics-secret-id", "vantrel"},
                                    {"x-vantrel-analytics-signature", Codecs::ToHex(Codecs::HmacSha256(secret, body))},
                                    {"x-vantrel-analytics-bundle-identifier", systemInfo->GetPackageName()},
                                    {"x-vantrel-analytics-app-version-name", systemInfo->GetVersionName()},
                                    {"x-vantrel-analytics-app-version-code", systemInfo->GetVersionCode()}}};
    // Moved only now, since the signature above is made from the same bytes that are sent.
    request.text = std::move(body);
    return request;
}

Routine CollectorLoadBalancer::Send(std::string body, EnumeratorResult<CollectorAnswer> answer) {
    EnumeratorResult<PostAnswer> received;
    co_yield post(MakeRequest(std::move(body)), received);
    constexpr int tooLarge = 413;  // as whatever stands before the collector says: no other one takes it, either
    // Without an error the body decides. An error with status 413 gives -413, which is above
    // retryLater, so the callers don't try another collector; an error with status 503 gives
    // -10000, and they try again later.
    answer.value.code = received.value.error.empty()        ? ReadCode(received.value.body)
                        : received.value.status == tooLarge ? CollectorAnswer::tooLarge
                                                            : CollectorAnswer::clientConnectionError;
}
