#include "ads/promotion/GeneralData.h"

#include "ads/promotion/DownloadedPicture.h"
#include "base/Lists.h"
#include "base/Log.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/Dialogs.h"

namespace {

std::shared_ptr<Texture> MakeTransparent() {
    auto texture = std::make_shared<Texture>();
    texture->SetPixels(1, 1, {0, 0, 0, 0});
    return texture;
}

// Each pixel is the mean of a square of the large picture, as far as that is seen: else small icons would glitter.
void Shrink(const Texture& large, Texture& small) {
    constexpr int smallSide = 64;
    const int factor = std::max(1, std::min(large.Width(), large.Height()) / smallSide);
    const int width = large.Width() / factor, height = large.Height() / factor;
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < width * height; ++i) {
        int sum[4] = {};
        for (int j = 0; j < factor * factor; ++j) {
            const int x = i % width * factor + j % factor, y = i / width * factor + j / factor;
            const std::uint8_t* pixel = &large.Pixels()[static_cast<std::size_t>(4 * (y * large.Width() + x))];
            for (int color = 0; color < 3; ++color) sum[color] += pixel[color] * pixel[3];
            sum[3] += pixel[3];
        }
        for (int color = 0; color < 3; ++color)
            pixels.push_back(static_cast<std::uint8_t>(sum[3] > 0 ? sum[color] / sum[3] : 0));
        pixels.push_back(static_cast<std::uint8_t>(sum[3] / (factor * factor)));
    }
    small.SetPixels(width, height, std::move(pixels));
}

Routine ReadIcon(std::shared_ptr<IUrlCacher> pictures, std::filesystem::path file, std::shared_ptr<Texture> icon,
                 std::shared_ptr<Texture> smallIcon) {
    const EnumeratorResult<std::shared_ptr<Texture>> picture;
    co_yield ReadDownloadedPicture(file, picture);
    if (!picture.value) {
        pictures->Delete(file);  // the next start downloads it anew
        co_return;
    }
    icon->SetPixels(picture.value->Width(), picture.value->Height(), picture.value->Pixels());
    Shrink(*icon, *smallIcon);
}

class HubGame final : public IHubGame {
public:
    HubGame(HubGameData given, std::shared_ptr<IUrlCacher> pictures, std::shared_ptr<IPromotedGameLauncher> launcher)
        : data(std::move(given)), launcher(std::move(launcher)) {
        FiberCtrl::Pool().Run(ReadIcon(pictures, pictures->GetCachePath(data.iconUrl), icon, smallIcon));
    }

    std::string GetGameTitle() const override { return data.name; }
    std::shared_ptr<Texture> GetIconTexture() const override { return icon; }
    std::shared_ptr<Texture> GetSmallIconTexture() const override { return smallIcon; }
    void SendToStoreOrLaunchGame() override {
        const Handle<UIView> spinner = DialogViewProvider().ShowSpinnerView(L::Get("Please wait"));
        launcher->SendToStoreOrLaunchGame({data.packageName, data.attributionTrackerToken}, {"VantrelHub", {}},
                                          [spinner] { DialogViewProvider().CloseSpinnerView(spinner); });
    }

private:
    HubGameData data;
    std::shared_ptr<IPromotedGameLauncher> launcher;
    std::shared_ptr<Texture> icon = MakeTransparent(), smallIcon = MakeTransparent();
};

}  // namespace

Routine GeneralDataRetriever::Request() {
    for (const std::string& url : data->outdatedIcons) pictures->Delete(pictures->GetCachePath(url));
    const EnumeratorResult<AdServerResponse> response;
    co_yield server->CrossPromotionAdConfig(response);
    auto games = data->hubGames;
    if (auto received = server->Read<CrossPromotionGeneralData>(response)) {
        if (const auto dropped = received->DropOddGames()) Log::Warning("{} promoted games have odd names", dropped);
        // The hub keeps its former games until the icons of the new ones are here. These may be the same, for servers
        // that sign their addresses do so anew for each answer.
        std::swap(games, received->hubGames);
        data.Set(std::move(*received));
    }
    // The list may be an old one whose icons couldn't be downloaded at the last start, so all of them are checked.
    for (const HubGameData& game : games) {
        if (!pictures->IsCached(game.iconUrl)) co_yield pictures->Cache(game.iconUrl, {});
    }
    // A game whose icon hasn't come keeps its former one.
    for (HubGameData& game : games) {
        const auto former = std::ranges::find(data->hubGames, game.packageName, &HubGameData::packageName);
        if (!pictures->IsCached(game.iconUrl) && former != data->hubGames.end() && pictures->IsCached(former->iconUrl))
            game.iconUrl = former->iconUrl;
    }
    data->outdatedIcons.clear();
    for (const HubGameData& game : std::exchange(data->hubGames, games)) {
        if (!Contains(games, game.iconUrl, &HubGameData::iconUrl)) data->outdatedIcons.push_back(game.iconUrl);
    }
    data.Save();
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
        if (pictures->IsCached(game.iconUrl)) games.push_back(std::make_shared<HubGame>(game, pictures, launcher));
    }
    return games;
}
