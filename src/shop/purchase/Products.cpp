#include "shop/purchase/Products.h"

#include <algorithm>
#include <charconv>

#include "base/Text.h"
#include "platform/SystemInfo.h"

namespace InAppPurchase {

namespace {

std::shared_ptr<const InAppProduct> Find(const auto& products, std::string_view identifier) {
    const auto found =
        std::ranges::find_if(products, [&](const auto& product) { return product->Identifier() == identifier; });
    return found == products.end() ? nullptr : *found;
}

}  // namespace

std::string GetIdentifierPrefix(std::string_view bundleIdentifier, std::string_view storeName) {
    if (!storeName.empty() && bundleIdentifier.ends_with(storeName))
        bundleIdentifier = bundleIdentifier.substr(0, bundleIdentifier.rfind('.'));
    return std::string(bundleIdentifier) + ".iap.";
}

std::string InAppProductVantrelInfo::IdentifierPrefix() {
    return GetIdentifierPrefix(SystemInfoHelper::BundleIdentifier(), SystemInfoHelper::GetStore());
}

std::string InAppProductVantrelInfo::FullIdentifier(std::string_view identifier) {
    return identifier.empty() ? std::string() : IdentifierPrefix().append(identifier);
}

std::string InAppProduct::Identifier() const {
    return StoreInfo && !StoreInfo->ProductIdentifier.empty() ? StoreInfo->ProductIdentifier
                                                              : VantrelInfo.FullIdentifier();
}

std::string InAppProduct::Title() const {
    return StoreInfo && !StoreInfo->Title.empty() ? StoreInfo->Title : VantrelInfo.Title;
}

std::string InAppProduct::FormattedPrice() const {
    return StoreInfo && !StoreInfo->FormattedPrice.empty() ? StoreInfo->FormattedPrice : VantrelInfo.FormattedPrice;
}

double InAppProduct::GetParsedLocalPrice() const {
    if (!StoreInfo) return 0;
    const std::string_view text = Text::Trim(StoreInfo->Price);
    double price = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), price);
    return error == std::errc() && end == text.data() + text.size() && std::isfinite(price) ? price : 0;
}

int InAppProduct::GetIntConvertedVantrelInfoPrice() const {
    return static_cast<int>(std::clamp(VantrelInfo.Price * 100, -1e9, 1e9));
}

std::shared_ptr<const InAppProduct> IProducts::GetConfigDefinedProduct(std::string_view identifier) const {
    return Find(GetConfigDefinedProducts(), identifier);
}

std::shared_ptr<const InAppProduct> Products::GetProductFromIdentifier(std::string_view identifier) const {
    return Find(storeReady, identifier);
}

std::vector<std::shared_ptr<const InAppProduct>> Products::GetConfigDefinedProducts() const {
    return {configDefined.begin(), configDefined.end()};
}

void Products::UpdateFromConfig(const IAPConfig& config) {
    if (config.InAppProducts.empty()) return;
    std::vector<std::shared_ptr<InAppProduct>> updated;
    const auto find = [](auto& products, const std::string& identifier) {
        return std::ranges::find(products, identifier,
                                 [](const auto& product) { return product->VantrelInfo.Identifier; });
    };
    for (const InAppProductVantrelInfo& info : config.InAppProducts) {
        if (const auto twice = find(updated, info.Identifier); twice != updated.end()) {
            (*twice)->VantrelInfo = info;
        } else if (const auto known = find(configDefined, info.Identifier); known != configDefined.end()) {
            (*known)->VantrelInfo = info;  // changed in place, because others may hold the product
            updated.push_back(*known);
        } else {
            updated.push_back(std::make_shared<InAppProduct>(info));
        }
    }
    configDefined = std::move(updated);
}

void Products::UpdateFromStoreInfo(const std::vector<ProductStoreInfo>& storeInfos) {
    std::vector<std::shared_ptr<InAppProduct>> valid;
    for (const auto& product : configDefined) {
        for (const ProductStoreInfo& info : storeInfos) {
            if (info.ProductIdentifier.empty() || product->Identifier() != info.ProductIdentifier) continue;
            product->StoreInfo = info;
            if (valid.empty() || valid.back() != product) valid.push_back(product);
        }
    }
    if (valid.empty()) return;
    storeReady = std::move(valid);
    StoreProductsUpdated.Raise();
}

}  // namespace InAppPurchase
