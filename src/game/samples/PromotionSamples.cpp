#include "game/samples/PromotionSamples.h"

#include <fstream>
#include <iterator>

#include "engine/assets/ProjectFolders.h"

namespace {

class SampleGame final : public IHubGame {
public:
    explicit SampleGame(std::string title) : title(std::move(title)), icon(LoadSamplePromotion(this->title + "Icon")) {}
    std::string GetGameTitle() const override { return title; }
    std::shared_ptr<Texture> GetIconTexture() const override { return icon; }
    std::shared_ptr<Texture> GetSmallIconTexture() const override { return icon; }
    void SendToStoreOrLaunchGame() override {}

private:
    std::string title;
    std::shared_ptr<Texture> icon;
};

}  // namespace

std::vector<std::shared_ptr<IHubGame>> MakeSampleGames() {
    std::vector<std::shared_ptr<IHubGame>> games;
    for (const char* title : {"Crumbleduff", "Prickelmoor", "Snailoway"})
        games.push_back(std::make_shared<SampleGame>(title));
    return games;
}

std::shared_ptr<Texture> LoadSamplePromotion(const std::string& picture) {
    std::ifstream file(FindAssetFolders().back().parent_path() / "promotion" / (picture + ".png"), std::ios::binary);
    const auto texture = std::make_shared<Texture>();
    texture->Decode(std::string(std::istreambuf_iterator<char>(file), {}));
    return texture;
}
