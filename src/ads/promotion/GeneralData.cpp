#include "ads/promotion/GeneralData.h"

#include "ads/promotion/DownloadedPicture.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/Dialogs.h"

namespace {

Routine ReadIcon(std::filesystem::path file, std::shared_ptr<Texture> icon) {
    const EnumeratorResult<std::shared_ptr<Texture>> picture;
    co_yield ReadDownloadedPicture(std::move(file), picture);
    if (picture.value) icon->SetPixels(picture.value->Width(), picture.value->Height(), picture.value->Pixels());
}

class HubGame final : public IHubGame {
public:
    HubGame(HubGameData data, std::filesystem::path iconPath, std::shared_ptr<IPromotedGameLauncher> launcher)
        : data(std::move(data)), launcher(std::move(launcher)) {
        icon->SetPixels(1, 1, {0, 0, 0, 0});
        FiberCtrl::Pool().Run(ReadIcon(std::move(iconPath), icon));
    }

    std::string GetGameTitle() const override { return data.name; }
    std::shared_ptr<Texture> GetIconTexture() const override { return icon; }
    void SendToStoreOrLaunchGame() override {
        const Handle<UIView> spinner = DialogViewProvider().ShowSpinnerView(L::Get("Please wait"));
        launcher->SendToStoreOrLaunchGame({data.packageName, data.attributionTrackerToken}, {"VantrelHub", {}},
                                          [spinner] { DialogViewProvider().CloseSpinnerView(spinner); });
    }

private:
    HubGameData data;
    std::shared_ptr<IPromotedGameLauncher> launcher;
    std::shared_ptr<Texture> icon = std::make_shared<Texture>();
};

}  // namespace

Routine GeneralDataRetriever::Request() {
    const EnumeratorResult<AdServerResponse> response;
    co_yield server->CrossPromotionAdConfig(response);
    if (auto received = server->Read<CrossPromotionGeneralData>(response)) data.Set(std::move(*received));
    // Also those that didn't come at the last start.
    const auto games = data->hubGames;
    for (const HubGameData& game : games) {
        if (!pictures->IsCached(game.iconUrl)) co_yield pictures->Cache(game.iconUrl, {});
    }
}

std::vector<std::string> GeneralDataRetriever::GetAllInstalledGames() const {
    std::vector<std::string> installed;
    for (const auto& app : data->availableApps) {
        if (launcher->IsGameInstalled(app.packageName)) installed.push_back(app.packageName);
    }
    return installed;
}

std::vector<std::shared_ptr<IHubGame>> GeneralDataRetriever::GetAllCachedHubGames() const {
    std::vector<std::shared_ptr<IHubGame>> games;
    for (const HubGameData& game : data->hubGames) {
        if (pictures->IsCached(game.iconUrl))
            games.push_back(std::make_shared<HubGame>(game, pictures->GetCachePath(game.iconUrl), launcher));
    }
    return games;
}
