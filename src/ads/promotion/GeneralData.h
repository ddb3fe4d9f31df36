// What the ad server says of promotions as a whole: asked once at each start, and kept for the next ones.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ads/CrossPromotion.h"
#include "ads/promotion/AdServer.h"
#include "ads/promotion/PromotedGameLauncher.h"
#include "content/UrlCaching.h"
#include "runtime/Fiber.h"
#include "runtime/Stored.h"

struct CrossPromotionClientConfiguration {
    int maxAdAge = 0;  // in seconds
    int maxInterstitialAdsPerSession = 0, maxRewardedAdsPerSession = 0;
    static void Describe(auto& type) {
        using Configuration = CrossPromotionClientConfiguration;
        type.Json("maxAdAge", &Configuration::maxAdAge)
            .Json("maxInterstitialAdsPerSession", &Configuration::maxInterstitialAdsPerSession)
            .Json("maxRewardedAdsPerSession", &Configuration::maxRewardedAdsPerSession);
    }
};
struct CrossPromotionAvailableApp {
    std::string packageName;
    static void Describe(auto& type) { type.Json("packageName", &CrossPromotionAvailableApp::packageName); }
};
struct HubGameData {
    std::string name, iconUrl, packageName, attributionTrackerToken;
    static void Describe(auto& type) {
        type.Json("name", &HubGameData::name)
            .Json("iconUrl", &HubGameData::iconUrl)
            .Json("packageName", &HubGameData::packageName)
            .Json("singularTrackerToken", &HubGameData::attributionTrackerToken);
    }
};
struct CrossPromotionGeneralData {
    CrossPromotionClientConfiguration clientConfiguration;
    std::vector<CrossPromotionAvailableApp> availableApps;
    std::vector<HubGameData> hubGames;
    std::vector<std::string> outdatedIcons;  // which the hub may have been reading; the next start deletes them
    // Games without a name by which a store could know them. How many there were.
    std::size_t DropOddGames() {
        const auto isOdd = [](const auto& game) { return !IsPackageName(game.packageName); };
        return std::erase_if(availableApps, isOdd) + std::erase_if(hubGames, isOdd);
    }
    static void Describe(auto& type) {
        type.Json("clientConfiguration", &CrossPromotionGeneralData::clientConfiguration)
            .Json("availableApps", &CrossPromotionGeneralData::availableApps)
            .Json("hub", &CrossPromotionGeneralData::hubGames)
            .Json("outdatedIcons", &CrossPromotionGeneralData::outdatedIcons);
    }
};

class IGeneralDataRetriever {
public:
    virtual ~IGeneralDataRetriever() = default;
    virtual const CrossPromotionClientConfiguration& GetClientConfiguration() const = 0;
    virtual std::vector<std::string> GetAllInstalledGames() const = 0;  // by the names of their packages
};

class GeneralDataRetriever final : public IGeneralDataRetriever,
                                   public IHubGames,
                                   public std::enable_shared_from_this<GeneralDataRetriever> {
public:
    GeneralDataRetriever(std::shared_ptr<AdServer> server, std::shared_ptr<IUrlCacher> pictures,
                         std::shared_ptr<IPromotedGameLauncher> launcher)
        : server(std::move(server)), pictures(std::move(pictures)), launcher(std::move(launcher)) {}

    void RequestGeneralData() { fiber->Start(Request()); }

    const CrossPromotionClientConfiguration& GetClientConfiguration() const override {
        return data->clientConfiguration;
    }
    std::vector<std::string> GetAllInstalledGames() const override;
    std::vector<std::shared_ptr<IHubGame>> GetAllCachedHubGames() const override;

private:
    Routine Request();

    std::shared_ptr<AdServer> server;
    std::shared_ptr<IUrlCacher> pictures;
    std::shared_ptr<IPromotedGameLauncher> launcher;
    Stored<CrossPromotionGeneralData> data{"CrossPromotion", "GeneralDataStorage"};
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};
