#include "game/standins/OfflineAdNetwork.h"

#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "engine/app/Application.h"
#include "engine/device/NativeAlert.h"
#include "platform/ActivityManager.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "runtime/Files.h"
#include "runtime/JsonSerializer.h"

namespace {

// Whoever lets go of an advertisement hears no more of it. So its routines hold it only weakly while they wait.
class OfflineAd final : public IAdNetworkAd, public std::enable_shared_from_this<OfflineAd> {
public:
    OfflineAd(std::shared_ptr<OfflineAdNetwork> network, AdSources kind) : network(std::move(network)), kind(kind) {}

    void Load() override {
        fate = network->TakeNext();
        FiberCtrl::Pool().Run(After(network->state.delay, weak_from_this(), &OfflineAd::EndLoading));
    }
    bool IsLoaded() const override { return isLoaded; }
    void Show() override {
        isLoaded = false;
        FiberCtrl::Pool().Run(After(network->state.delay, weak_from_this(), &OfflineAd::Open));
    }

private:
    // Calls `next` after the delay, and never within the present call.
    static Routine After(float delay, std::weak_ptr<OfflineAd> ad, void (OfflineAd::*next)()) {
        co_yield NextFrame{};
        co_yield FiberHelper::WaitForRealtime(delay);
        if (const auto living = ad.lock()) (living.get()->*next)();
    }

    void EndLoading() {
        if (fate == "no load") return failedToLoad.Raise("there is none");
        isLoaded = true;
        loaded.Raise();
    }

    void Open() {
        if (fate == "no show") return failedToShow.Raise("it is broken");
        opening.Raise();
        if (fate == "silent") return;
        if (!fate.empty()) return End(fate == "watch");
        const bool isVideo = kind == AdSources::RewardedVideo;
        std::vector<std::string> buttons{L::Get(isVideo ? "Watch" : "OK")};
        if (isVideo) buttons.push_back(L::Get("Stop"));
        NativeAlert::Show(
            {.title = L::Get("Advertisement"),
             .message = L::Get(isVideo ? "An advertising network would show a video here. This one only pretends."
                                       : "An advertising network would show a picture here. This one only pretends."),
             .buttons = std::move(buttons),
             .answered = [ad = weak_from_this()](std::optional<std::size_t> button) {
                 if (const auto living = ad.lock()) living->End(button == 0);
             }});
    }

    void End(bool wasWatched) {
        paid.Raise({.micros = 1500,
                    .currencyCode = "EUR",
                    .precision = AdRevenue::Precision::Estimated,
                    .servedBy = "OfflineAdNetwork"});
        closed.Raise();
        // As late as with some of the real ones.
        if (wasWatched && kind == AdSources::RewardedVideo)
            FiberCtrl::Pool().Run(After(0, weak_from_this(), &OfflineAd::Reward));
        // On a device the advertisement covers the game, which resumes afterwards.
        ActivityManager::Resume();
    }
    void Reward() { rewarded.Raise(); }

    std::shared_ptr<OfflineAdNetwork> network;
    AdSources kind;
    std::string fate;
    bool isLoaded = false;
};

}  // namespace

OfflineAdNetwork::OfflineAdNetwork(bool isAvailable, std::filesystem::path file)
    : isAvailable(isAvailable), file(std::move(file)) {
    if (const auto text = isAvailable ? Files::Read(this->file) : std::nullopt)
        state = JsonSerializer::Decode<State>(*text).value_or(State());
}

std::shared_ptr<IAdNetworkAd> OfflineAdNetwork::Make(AdSources kind, const std::string&) {
    return std::make_shared<OfflineAd>(shared_from_this(), kind);
}

std::string OfflineAdNetwork::TakeNext() {
    if (state.next.empty()) return "";
    const std::string next = state.next.front();
    state.next.erase(state.next.begin());
    Files::Write(file, JsonSerializer::Encode(state));
    return next;
}

OfflineAdNetworkSystem OfflineAdNetworkSystemBuilder::Build() {
    const bool isAvailable = !std::get<0>(needed)->GetConstantValue("AD_NETWORK").empty();
    return {std::make_shared<OfflineAdNetwork>(isAvailable, Application::Current().DataFolder() / "ads.json")};
}
template BuilderInfo BuilderOf<OfflineAdNetworkSystemBuilder>();
