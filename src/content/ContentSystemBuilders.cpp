#include "content/ContentSystemBuilders.h"

#include "boot/BuilderOf.h"
#include "boot/RequestSwitch.h"
#include "content/bundles/AssetBundleDownloader.h"
#include "content/bundles/AvailableAssetBundles.h"
#include "content/bundles/ManagedAssetBundleManager.h"
#include "content/files/UrlCacher.h"

AssetBundleSystem AssetBundleSystemBuilder::Build() {
    const auto& [analytics, synchronizer, requests, targeting, system, folder] = needed;
    const auto downloader = std::make_shared<AssetBundleDownloader>(analytics, std::make_shared<WebRequestFactory>(),
                                                                    folder->path / "Bundles");
    const auto offered =
        std::make_shared<AvailableAssetBundleHandler>(requests, targeting, system->Facts().versionCode);
    downloader->SetOffered(offered);
    synchronizer->RegisterCloudSynchronizable(offered);
    return {downloader, offered};
}
template BuilderInfo BuilderOf<AssetBundleSystemBuilder>();

ManagedAssetBundleSystem ManagedAssetBundleSystemBuilder::Build() {
    const auto& [downloader, offered, localization] = needed;
    const auto manager =
        std::make_shared<ManagedAssetBundleManager>(RequestSwitch::AreRequestsBlocked, downloader, offered);
    manager->RegisterManagedAssetBundleHandler(
        "LocalizedTranslations", [localization](IManagedAssetBundle& bundle, IManagedAssetBundle::State state) {
            if (state != IManagedAssetBundle::State::AwaitingConsumption) return;
            localization->UpdateTranslations(
                [&](const std::string& file) { return bundle.Read("Localization/" + file); });
            bundle.UnloadBundle();
        });
    return {manager};
}
template BuilderInfo BuilderOf<ManagedAssetBundleSystemBuilder>();

UrlCachingSystem UrlCachingSystemBuilder::Build() {
    const auto& [analytics, folder] = needed;
    return {std::make_shared<UrlCacherFactory>(analytics, std::make_shared<WebRequestFactory>(), folder->path)};
}
template BuilderInfo BuilderOf<UrlCachingSystemBuilder>();
