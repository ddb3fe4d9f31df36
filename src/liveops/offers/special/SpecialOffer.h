#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "inventory/GameItems.h"
#include "inventory/IInventoryManager.h"
#include "liveops/offers/special/SpecialOffersHandler.h"
#include "shop/InAppProduct.h"

// An offer that is planned or has started. The object only names it and looks everything up when it is asked, so make a
// new one when you need it instead of keeping its answers.
class SpecialOffer {
public:
    SpecialOffer(std::shared_ptr<IFeatureManager> features, std::shared_ptr<SpecialOffersHandler> handler,
                 std::shared_ptr<InAppPurchase::IProducts> products, std::string id)
        : features(std::move(features)),
          handler(std::move(handler)),
          products(std::move(products)),
          id(std::move(id)) {}

    const std::string& FeatureInstanceId() const { return id; }
    std::shared_ptr<const SpecialOfferMetaData> GetMetaData() const;  // never null
    SpecialOfferTypeEnum GetType() const { return GetMetaData()->Overview.SpecialOfferType; }
    bool IsFree() const { return GetType() == SpecialOfferTypeEnum::Free; }
    std::string GetAnalyticsId() const { return GetMetaData()->Overview.AnalyticsId; }
    std::vector<ItemAmount> GetReward() const { return GetMetaData()->Rewards.Reward; }

    // ---- Its life
    bool IsActivated() const { return Instance() != nullptr; }
    bool CanActivate() const;
    void Activate() const;
    bool HasTimeLeft() const;
    std::string GetTimeLeft() const;
    std::int64_t GetLastShowingTimeStamp() const;  // of the backend's clock; 0: never
    void SetLastShowingTimeStamp() const;

    // ---- What it costs. Only what belongs to its type counts.
    std::string GetIAPIdentifierNow() const;
    int GetCoinPriceNow() const;
    std::string GetPriceNow() const, GetPriceBefore() const;  // formatted for the player

    // Why it can't be shown; empty when it can.
    std::string GetValidationInfo() const;
    bool IsValid() const { return GetValidationInfo().empty(); }

    // ---- Buying it. The shop gives the rewards together with an item that marks the offer as bought.
    std::vector<GameItem> GetRewardsAsGameItems() const;
    std::string GetCommaSeparatedRewardList() const;  // "1000xCoin,2xBoosterRainbow"
    bool PendingPurchaseExists() const;

    // Pictures from the backend, or null.
    std::shared_ptr<Texture> LoadTexture() const { return Load(GetMetaData()->Overview.TextureURL); }
    std::shared_ptr<Texture> LoadSideMapButtonTexture() const {
        return Load(GetMetaData()->Overview.SideMapButtonTextureURL);
    }

private:
    FeatureInstance Instance() const { return features->GetActivatedFeature(*handler, id); }
    std::optional<FeatureData> Data() const;
    std::shared_ptr<Texture> Load(const std::string& url) const;
    std::string FormattedPrice(std::string_view product) const;

    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<SpecialOffersHandler> handler;
    std::shared_ptr<InAppPurchase::IProducts> products;
    std::string id;
};

class AvailableSpecialOffers {
public:
    AvailableSpecialOffers(std::shared_ptr<IFeatureManager> features, std::shared_ptr<SpecialOffersHandler> handler,
                           std::shared_ptr<InAppPurchase::IProducts> products)
        : features(std::move(features)), handler(std::move(handler)), products(std::move(products)) {}

    // The offers that have started, followed by those that can start.
    std::vector<SpecialOffer> GetAllOffers() const;
    std::vector<SpecialOffer> GetValidOffers() const;

private:
    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<SpecialOffersHandler> handler;
    std::shared_ptr<InAppPurchase::IProducts> products;
};

// Marks offers as bought. One that costs nothing is a present, which two devices may take.
class SpecialOffersSupportedGameItems final : public ISupportedGameItems {
public:
    SpecialOffersSupportedGameItems(std::shared_ptr<IFeatureManager> features,
                                    std::shared_ptr<SpecialOffersHandler> handler,
                                    std::shared_ptr<InAppPurchase::IProducts> products,
                                    std::shared_ptr<IInventoryManager> inventory)
        : features(std::move(features)),
          handler(std::move(handler)),
          products(std::move(products)),
          inventory(std::move(inventory)) {}
    bool IsItemSupported(const GameItem& item) const override { return item.ItemType == SpecialOffersHandler::type; }
    void GiveItems(const std::vector<GameItem>& items, const std::optional<PurchaseInfoDto>& info) override;

private:
    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<SpecialOffersHandler> handler;
    std::shared_ptr<InAppPurchase::IProducts> products;
    std::shared_ptr<IInventoryManager> inventory;
};
