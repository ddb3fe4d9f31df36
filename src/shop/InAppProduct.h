// What can be bought for money. The configuration says what there is, the store what of it is for sale, and how much
// it costs where the player lives.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Description.h"
#include "base/Event.h"
#include "platform/ConfigProvider.h"

namespace InAppPurchase {

// The prefix of all product identifiers. The name of the store, with which the bundle identifier may end, isn't part of
// it.
std::string GetIdentifierPrefix(std::string_view bundleIdentifier, std::string_view storeName);

struct InAppProductSaleInfo {
    int Amount = 0, PercentageOff = 0;

    static void Describe(auto& type) {
        type.Json("Amount", &InAppProductSaleInfo::Amount).Json("PercentageOff", &InAppProductSaleInfo::PercentageOff);
    }
};

// A product as the configuration has it.
struct InAppProductVantrelInfo {
    static constexpr std::string_view CONSUMABLE = "Consumable", NON_CONSUMABLE = "Non-Consumable",
                                      AUTO_RENEWAL_SUBSCRIPTION = "Auto-Renewable Subscription";

    std::string Identifier;  // without the prefix
    std::string Title, Description;
    double Price = 0;
    std::string CurrencyCode, FormattedPrice;
    int Amount = 0;
    std::string ProductType;  // one of those above; empty means consumable
    std::optional<InAppProductSaleInfo> OnSale;

    static std::string IdentifierPrefix();  // of this game
    // What the store knows the product by. Nothing for a product without a name.
    static std::string FullIdentifier(std::string_view identifier);
    std::string FullIdentifier() const { return FullIdentifier(Identifier); }

    static void Describe(auto& type) {
        using Info = InAppProductVantrelInfo;
        type.Json("Identifier", &Info::Identifier).Json("Title", &Info::Title).Json("Description", &Info::Description);
        type.Json("Price", &Info::Price).Json("CurrencyCode", &Info::CurrencyCode);
        type.Json("FormattedPrice", &Info::FormattedPrice).Json("Amount", &Info::Amount);
        type.Json("ProductType", &Info::ProductType).Json("OnSale", &Info::OnSale);
    }
};

struct IAPConfig {
    std::vector<InAppProductVantrelInfo> InAppProducts;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"IAPConfig"}).Json("InAppProducts", &IAPConfig::InAppProducts);
    }
};

// A product as the store has it.
struct ProductStoreInfo {
    std::string ProductIdentifier, Title, Description;
    std::string Price;  // a number, written as text
    std::string CurrencySymbol, CurrencyCode;
    std::string FormattedPrice;
};

class InAppProduct {
public:
    explicit InAppProduct(InAppProductVantrelInfo info) : VantrelInfo(std::move(info)) {}

    // The store's words go before the configuration's, unless they are empty.
    std::string Identifier() const;
    std::string Title() const;
    std::string FormattedPrice() const;
    const std::string& Description() const { return VantrelInfo.Description; }

    int Amount() const { return VantrelInfo.OnSale ? VantrelInfo.OnSale->Amount : VantrelInfo.Amount; }
    const std::string& ProductType() const { return VantrelInfo.ProductType; }
    bool Consumable() const { return ProductType().empty() || ProductType() == InAppProductVantrelInfo::CONSUMABLE; }

    double GetParsedLocalPrice() const;  // 0 as long as the store hasn't named one
    std::string GetCurrencyCode() const { return StoreInfo ? StoreInfo->CurrencyCode : std::string(); }
    int GetIntConvertedVantrelInfoPrice() const;  // in hundredths, cut off: 19.99 gives 1998, as reports always had it

    InAppProductVantrelInfo VantrelInfo;
    std::optional<ProductStoreInfo> StoreInfo;
};

// All products. One object stands for a product for as long as the configuration has it.
class IProducts {
public:
    virtual ~IProducts() = default;
    Event<> StoreProductsUpdated;  // their prices too

    // A product that is for sale now, by its full identifier. Null for others, and until the store has answered.
    virtual std::shared_ptr<const InAppProduct> GetProductFromIdentifier(std::string_view identifier) const = 0;
    virtual bool HasStoreReadyProducts() const = 0;
    virtual std::vector<std::shared_ptr<const InAppProduct>> GetConfigDefinedProducts() const = 0;
    // A product of the configuration by its full identifier, whether it is for sale or not. Null for others.
    std::shared_ptr<const InAppProduct> GetConfigDefinedProduct(std::string_view identifier) const;

    virtual void UpdateFromConfig(const IAPConfig& config) = 0;
    virtual void UpdateFromStoreInfo(const std::vector<ProductStoreInfo>& storeInfos) = 0;
};

}  // namespace InAppPurchase
