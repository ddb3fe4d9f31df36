#include "boot/BuilderOf.h"
#include "content/ViewAssetBundles.h"
#include "content/ViewAssetBundlesSystemBuilder.h"
#include "runtime/Fiber.h"
#include "runtime/VantrelLogger.h"

namespace {

class AssetsDownloader final : public IAssetsDownloader, public std::enable_shared_from_this<AssetsDownloader> {
public:
    AssetsDownloader(AssetIdentifier identifier, std::shared_ptr<IDownloadRequestFactory> requests)
        : identifier(std::move(identifier)), requests(std::move(requests)) {}

    float DownloadProgress() const override { return progress; }
    bool AreAllAssetsDownloaded() const override { return bundle != nullptr; }
    std::shared_ptr<::AssetBundle> AssetBundle() const override { return bundle; }
    void StartDownload() override {
        if (!bundle && fiber->IsTerminated()) fiber->Start(Download(shared_from_this()));
    }

private:
    static Routine Download(std::shared_ptr<AssetsDownloader> self) {
        EnumeratorResult<DownloadResult> result;
        co_yield self->requests->CreateRequest(self->identifier)->Download(result, [self](float progress) {
            self->progress = progress;
        });
        self->bundle = result.value.Success() ? result.value.assetBundle : nullptr;
        self->progress = self->bundle ? 1 : 0;
        VantrelLogger::Info("ViewAssetBundles", [&] {
            const std::string name = "Assets Downloader for '" + self->identifier.Id + "'";
            return self->bundle ? "Completed downloading " + name
                                : "Failed downloading " + name + "! Error: " + result.value.error;
        });
        if (self->bundle) self->AssetsDownloaded.Raise();
    }

    AssetIdentifier identifier;
    std::shared_ptr<IDownloadRequestFactory> requests;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    std::shared_ptr<::AssetBundle> bundle;
    float progress = 0;
};

class AssetsDownloaderFactory final : public IAssetsDownloaderFactory {
public:
    explicit AssetsDownloaderFactory(std::shared_ptr<IDownloadRequestFactory> requests)
        : requests(std::move(requests)) {}
    std::shared_ptr<IAssetsDownloader> CreateAssetsDownloader(AssetIdentifier identifier) override {
        return std::make_shared<AssetsDownloader>(std::move(identifier), requests);
    }

private:
    std::shared_ptr<IDownloadRequestFactory> requests;
};

}  // namespace

ViewAssetBundlesSystem ViewAssetBundlesSystemBuilder::Build() {
    return {std::make_shared<AssetsDownloaderFactory>(std::get<0>(needed))};
}
template BuilderInfo BuilderOf<ViewAssetBundlesSystemBuilder>();
