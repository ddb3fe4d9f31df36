#include "ads/promotion/AdServer.h"

#include <unistd.h>

#include <algorithm>

#include "analytics/ClientErrorEvent.h"
#include "engine/app/Screen.h"
#include "runtime/Codecs.h"
#include "runtime/VantrelLogger.h"

namespace {

constexpr std::size_t largestAnswer = 1 << 20;

int MegabytesOfMemory() {
    return static_cast<int>(static_cast<std::int64_t>(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20);
}

std::string_view NameOf(Tier::TierType tier) {
    constexpr std::string_view names[] = {"None", "Low", "Normal", "High"};
    return names[std::clamp(static_cast<int>(tier), 0, 3)];
}

int ReturnCodeOf(const Json& answer) {
    const auto number = answer["returnCode"].AsNumber();
    return number ? static_cast<int>(std::clamp(*number, -1e9, 1e9)) : ReturnCode::UnexpectedError;
}

}  // namespace

AdServer::AdServer(Address address, std::shared_ptr<IVantrelRequest> requests, std::shared_ptr<IDeviceTier> deviceTier,
                   std::shared_ptr<ISystemInfo> system, std::shared_ptr<IAnalytics> analytics)
    : address(std::move(address)),
      requests(std::move(requests)),
      deviceTier(std::move(deviceTier)),
      system(std::move(system)),
      analytics(std::move(analytics)) {}

std::string AdServer::Sign(std::string_view secret, std::string_view path, std::string_view body) {
    return Codecs::ToHex(Codecs::HmacSha256(secret, std::string(path).append(body)));
}

Routine AdServer::CrossPromotionAdConfig(EnumeratorResult<AdServerResponse> response) const {
    return Ask("/api/ad/config-v3", JsonTable(), response);
}

Routine AdServer::CrossPromotionAd(AdType type, std::vector<std::string> installedGames, int userProgress,
                                   EnumeratorResult<AdServerResponse> response) const {
    const Tier& tier = deviceTier->GetTier();
    // The request leaves out the size of the graphics memory, which a desktop doesn't tell.
    return Ask(type == AdType::Interstitial ? "/api/ad/interstitial/request-v3" : "/api/ad/rewarded/request-v3",
               JsonTable{{"installedApps", Json::List(installedGames.begin(), installedGames.end())},
                         {"userProgress", userProgress},
                         {"screenDpi", Screen::DotsPerInch()},
                         {"screenWidth", Screen::Width()},
                         {"screenHeight", Screen::Height()},
                         {"passmark", tier.Passmark},
                         {"performanceTier", NameOf(tier.CurrentTier)},
                         {"systemMemorySize", MegabytesOfMemory()},
                         {"graphicsMemorySize", 0}},
               response);
}

Routine AdServer::Ask(std::string path, Json body, EnumeratorResult<AdServerResponse> response) const {
    body.Set("deviceId", system->GetDeviceId());
    body.Set("packageName", system->GetPackageName());
    body.Set("versionCode", system->GetVersionCode());
    body.Set("versionName", system->GetVersionName());
    body.Set("platform", system->GetDeviceType());
    const std::string text = body.Write();
    HttpRequest request{.url = address.url + path,
                        .headers = {{"Content-Type", "application/json"},
                                    {"x-vantrel-secret-id", "vantrel"},
                                    {"x-client", "true"},
                                    {"x-vantrel-signature", Sign(address.secret, path, text)}},
                        .text = text,
                        .largestAnswer = largestAnswer};
    const EnumeratorResult<std::shared_ptr<IWebRequest>> answered;
    co_yield requests->Run(std::move(request), RequestPriority::Default, answered);

    const auto& answer = answered.value;
    if (!answer || !answer->Error().empty()) {  // no connection is no mistake of anybody
        VantrelLogger::Info(LogCategory::crossPromotion, [&] {
            return fmt::format("{} was not answered: {}", path, answer ? answer->Error() : "it took too long");
        });
        co_return;
    }
    Json data = Json::Parse(answer->Text());
    if (!data.AsTable()) {
        data = JsonTable{{"returnCode", static_cast<int>(ReturnCode::UnexpectedError)},
                         {"errorInfo", "Unexpected error..."}};
    }
    VantrelLogger::Info(LogCategory::crossPromotion, [&] { return path + " is answered with\n" + data.Write(true); });
    response.value.isSuccessful = ReturnCodeOf(data) >= 0;
    if (!response.value.isSuccessful)
        ReportError(data);
    else if (data.AsTable()->Count() > 1)  // more than the return code
        response.value.payload = data;
}

void AdServer::ReportError(const Json& answer) const {
    analytics->LogEvent(ClientErrorEvent::Here("CrossPromotionRequestError", answer.Write()));
}
