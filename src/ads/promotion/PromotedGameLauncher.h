#pragma once

#include <memory>
#include <string>

#include "analytics/MeasurementPartners.h"
#include "cloud/client/VantrelRequest.h"
#include "platform/DeviceAccess.h"
#include "platform/StoreLauncher.h"

struct PromotedGame {
    std::string packageName;
    std::string attributionToken;  // by which the measurement partner "attribution" knows it
};

// How players come from here to another game of ours, and how the measurement partners hear of it.
class IPromotedGameLauncher {
public:
    virtual ~IPromotedGameLauncher() = default;
    virtual bool IsGameInstalled(const std::string& packageName) const = 0;
    // Starts the game if it is installed. Otherwise tells the partners, calls `onComplete`, and opens the game's page
    // in the store.
    virtual void SendToStoreOrLaunchGame(const PromotedGame& game, const AdvertisingInfo& where,
                                         Callback onComplete) = 0;
    virtual void LogCrossPromotionImpression(const PromotedGame& game, const AdvertisingInfo& where) = 0;
};

class PromotedGameLauncher final : public IPromotedGameLauncher {
public:
    // By the first argument the partners know this game.
    PromotedGameLauncher(std::string currentGameId, std::shared_ptr<IDeviceAccess> device,
                         std::shared_ptr<IStoreLauncher> store,
                         std::shared_ptr<IMobileMeasurementPartnerRegistry> partners,
                         std::shared_ptr<IWebRequestFactory> web)
        : currentGameId(std::move(currentGameId)),
          device(std::move(device)),
          store(std::move(store)),
          partners(std::move(partners)),
          web(std::move(web)) {}

    bool IsGameInstalled(const std::string& packageName) const override { return device->IsInstalled(packageName); }
    void SendToStoreOrLaunchGame(const PromotedGame& game, const AdvertisingInfo& where, Callback onComplete) override;
    void LogCrossPromotionImpression(const PromotedGame& game, const AdvertisingInfo& where) override;

private:
    using Tracking = decltype(&IMobileMeasurementPartner::GetClickTrackingUrl);
    std::vector<std::string> TrackingUrls(Tracking tracking, const PromotedGame& game,
                                          const AdvertisingInfo& where) const;

    std::string currentGameId;
    std::shared_ptr<IDeviceAccess> device;
    std::shared_ptr<IStoreLauncher> store;
    std::shared_ptr<IMobileMeasurementPartnerRegistry> partners;
    std::shared_ptr<IWebRequestFactory> web;
};
