#include "ads/promotion/PromotedGameLauncher.h"

#include "runtime/FiberCtrl.h"
#include "runtime/VantrelLogger.h"

namespace {

// Calls them one after another. One that fails holds up nobody.
Routine CallTrackers(std::shared_ptr<IWebRequestFactory> web, std::vector<std::string> urls, Callback onComplete) {
    for (const std::string& url : urls) {
        const auto request = web->CreateRequest({.url = url, .largestAnswer = 1 << 20});
        while (!request->IsDone()) co_yield NextFrame{};
        VantrelLogger::Info(LogCategory::crossPromotion, [&] {  // what follows the address tells of the device
            return fmt::format("{} {}", url.substr(0, url.find('?')),
                               request->Error().empty() ? "has heard of it" : request->Error());
        });
    }
    if (onComplete) onComplete();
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
    FiberCtrl::Pool().Run(
        CallTrackers(web, TrackingUrls(&IMobileMeasurementPartner::GetImpressionTrackingUrl, game, where), {}));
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
    FiberCtrl::Pool().Run(
        CallTrackers(web, TrackingUrls(&IMobileMeasurementPartner::GetClickTrackingUrl, game, where), openStore));
}
