#include "ads/promotion/PromotedGameLauncher.h"

#include "engine/app/Time.h"
#include "runtime/Fiber.h"
#include "runtime/VantrelLogger.h"

namespace {

constexpr double patience = 2;  // seconds that the player waits for all partners

// Calls them one after another. One that fails holds up nobody.
Routine CallTrackers(std::shared_ptr<IWebRequestFactory> web, std::vector<std::string> urls) {
    for (const std::string& url : urls) {
        const auto request = web->CreateRequest({.url = url, .largestAnswer = 1 << 20});
        while (!request->IsDone()) co_yield NextFrame{};
        VantrelLogger::Info(LogCategory::crossPromotion, [&] {  // what follows the address tells of the device
            return fmt::format("{} {}", url.substr(0, url.find('?')),
                               request->Error().empty() ? "has heard of it" : request->Error());
        });
    }
}

// Opens the store after a few seconds at the latest. Partners that answer more slowly are called while the player is in
// the store already.
Routine OpenStoreAfter(std::shared_ptr<Fiber> calls, Callback openStore) {
    const double end = Time::RealTime() + patience;
    while (!calls->IsTerminated() && Time::RealTime() < end) co_yield NextFrame{};
    openStore();
}

}  // namespace

std::vector<std::string> PromotedGameLauncher::TrackingUrls(Tracking tracking, const PromotedGame& game,
                                                            const AdvertisingInfo& where) const {
    std::vector<std::string> urls;
    for (const auto& partner : partners->GetMeasurementPartners()) {
        if (partner->Name() != "attribution" || game.attributionToken.empty()) continue;  // knows nothing of the game
        const auto url = (partner.get()->*tracking)(currentGameId, game.attributionToken, where);
        if (url && !url->empty()) urls.push_back(*url);
    }
    return urls;
}

void PromotedGameLauncher::LogCrossPromotionImpression(const PromotedGame& game, const AdvertisingInfo& where) {
    Fiber::Run(CallTrackers(web, TrackingUrls(&IMobileMeasurementPartner::GetImpressionTrackingUrl, game, where)));
}

void PromotedGameLauncher::SendToStoreOrLaunchGame(const PromotedGame& game, const AdvertisingInfo& where,
                                                   Callback onComplete) {
    if (device->IsInstalled(game.packageName) && device->Launch(game.packageName)) {
        if (onComplete) onComplete();
        return;
    }
    const auto openStore = [store = store, package = game.packageName, onComplete = std::move(onComplete)] {
        if (onComplete) onComplete();
        store->OpenStoreForGameId(package);
    };
    const auto calls =
        Fiber::Run(CallTrackers(web, TrackingUrls(&IMobileMeasurementPartner::GetClickTrackingUrl, game, where)));
    Fiber::Run(OpenStoreAfter(calls, openStore));
}
