#include "liveops/offers/special/SpecialOffer.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <charconv>

#include "inventory/IInventoryManager.h"
#include "liveops/offers/special/OfferRewards.h"
#include "platform/L.h"

using InAppPurchase::InAppProductVantrelInfo;

namespace {

// Reads a price, which must be a whole number that isn't negative. An empty text means 0.
std::optional<int> ParsePrice(std::string_view text) {
    if (text.empty()) return 0;
    int price = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), price);
    if (error != std::errc() || end != text.data() + text.size() || price < 0) return std::nullopt;
    return price;
}

// Whether this version of the game knows the value. Unknown values are read as the first member, so without this check
// a free offer could suddenly cost money.
template <class Enumeration>
bool IsKnown(const Json& written, Enumeration read) {
    const std::string text = written.ToText();
    return written.IsNull() || text == NameOf(read) || text == std::to_string(static_cast<int>(read));
}

}  // namespace

// ---- What it is

std::optional<FeatureData> SpecialOffer::Data() const {
    if (const auto instance = Instance()) return instance->GetFeatureData();
    return features->GetFeature(*handler, id);
}

std::shared_ptr<const SpecialOfferMetaData> SpecialOffer::GetMetaData() const {
    const auto data = Data();
    const auto settings = data ? handler->GetMetaData(*data) : nullptr;
    return settings ? settings : std::make_shared<const SpecialOfferMetaData>();
}

// ---- Its life

bool SpecialOffer::CanActivate() const {
    const auto data = Data();
    return data && features->CanActivateFeature(*handler, *data);
}
void SpecialOffer::Activate() const {
    if (const auto data = Data()) features->ActivateFeature(*handler, *data);
}

bool SpecialOffer::HasTimeLeft() const {
    const auto instance = Instance();
    return instance && features->GetStabilizedTimeLeftToFeatureDurationEnd(instance) > 0 &&
           !features->ShouldDeactivateFeature(*handler, instance);
}
std::string SpecialOffer::GetTimeLeft() const {
    const auto instance = Instance();
    const int seconds = instance ? features->GetStabilizedTimeLeftToFeatureDurationEnd(instance) : 0;
    return L::FormatSecondsAsColumnSeparated(seconds, L::Get("Ended"));
}

std::int64_t SpecialOffer::GetLastShowingTimeStamp() const {
    const auto instance = Instance();
    return instance ? instance->GetCustomInstanceData<SpecialOfferInstanceCustomData>().DidShowTimeStamp : 0;
}
void SpecialOffer::SetLastShowingTimeStamp() const {
    if (const auto instance = Instance())
        instance->GetCustomInstanceData<SpecialOfferInstanceCustomData>().DidShowTimeStamp = features->ServerTime();
}

// ---- What it costs

std::string SpecialOffer::FormattedPrice(std::string_view product) const {
    if (product.empty()) return {};
    const auto found = products->GetProductFromIdentifier(InAppProductVantrelInfo::FullIdentifier(product));
    return found ? found->FormattedPrice() : std::string();
}

std::string SpecialOffer::GetIAPIdentifierNow() const {
    if (GetType() != SpecialOfferTypeEnum::IAP) return {};
    return InAppProductVantrelInfo::FullIdentifier(GetMetaData()->NewPrice.IapPriceNow);
}
int SpecialOffer::GetCoinPriceNow() const {
    if (GetType() != SpecialOfferTypeEnum::Coins) return 0;
    return ParsePrice(GetMetaData()->NewPrice.CoinPriceNow).value_or(0);
}

std::string SpecialOffer::GetPriceNow() const {
    const auto settings = GetMetaData();
    switch (settings->Overview.SpecialOfferType) {
        case SpecialOfferTypeEnum::IAP:
            return FormattedPrice(settings->NewPrice.IapPriceNow);
        case SpecialOfferTypeEnum::Coins:
            return settings->NewPrice.CoinPriceNow;
        default:
            return {};
    }
}
std::string SpecialOffer::GetPriceBefore() const {
    const auto settings = GetMetaData();
    const SpecialOfferOldPrice& old = settings->OldPrice;
    switch (settings->Overview.SpecialOfferType) {
        case SpecialOfferTypeEnum::IAP:
            return FormattedPrice(old.IapPriceBefore);
        case SpecialOfferTypeEnum::Coins: {
            const std::string money = FormattedPrice(old.CoinPriceBeforeAsIAP);
            return money.empty() ? old.CoinPriceBefore : money;
        }
        default:
            return {};
    }
}

// ---- Whether it can be shown

std::string SpecialOffer::GetValidationInfo() const {
    const auto settings = GetMetaData();
    const auto& [overview, newPrice, oldPrice, discount, timer, buyNow, rewards] = *settings;
    const bool costsMoney = overview.SpecialOfferType == SpecialOfferTypeEnum::IAP;
    const auto data = Data();
    const Json written = data ? data->MetaData["Overview"] : Json();
    std::vector<std::string_view> problems;
    if (!IsKnown(written["SpecialOfferType"], overview.SpecialOfferType)) problems.push_back("TypeIsUnknown");
    if (!IsKnown(written["SpecialOfferTemplate"], overview.SpecialOfferTemplate))
        problems.push_back("TemplateIsUnknown");
    if (costsMoney && GetPriceNow().empty()) problems.push_back("NewPriceIsNull");
    if (costsMoney && !oldPrice.IapPriceBefore.empty() && GetPriceBefore().empty())
        problems.push_back("OldPriceIsNull");
    if (!std::ranges::all_of(rewards.Reward, OfferRewards::IsItemSupported))
        problems.push_back("NotSupportedRewardItemType");
    // The rewards come from the backend, and negative amounts would take something away.
    if (!std::ranges::all_of(rewards.Reward, [](const ItemAmount& reward) { return reward.Amount > 0; }))
        problems.push_back("RewardAmountIsNotPositive");
    if (rewards.Reward.empty()) problems.push_back("RewardIsEmpty");
    if (overview.SpecialOfferType == SpecialOfferTypeEnum::Coins && !ParsePrice(newPrice.CoinPriceNow))
        problems.push_back("CoinPriceIsNotANumber");
    return fmt::format("{}", fmt::join(problems, "_"));
}

// ---- Buying it

std::vector<GameItem> SpecialOffer::GetRewardsAsGameItems() const {
    std::vector<GameItem> items;
    for (const ItemAmount& reward : GetReward()) items.push_back({"Inventory", reward.ItemId.Text(), reward.Amount});
    items.push_back({std::string(SpecialOffersHandler::type), id, 0});
    return items;
}
std::string SpecialOffer::GetCommaSeparatedRewardList() const {
    std::vector<std::string> list;
    for (const ItemAmount& reward : GetReward())
        list.push_back(fmt::format("{}x{}", reward.Amount, reward.ItemId.Text()));
    return fmt::format("{}", fmt::join(list, ","));
}

bool SpecialOffer::PendingPurchaseExists() const {
    const auto& bought = handler->GetFeatureTypeCustomData()->PendingPurchases;
    return std::ranges::find(bought, id) != bought.end();
}

void SpecialOffersSupportedGameItems::GiveItems(const std::vector<GameItem>& items,
                                                const std::optional<PurchaseInfoDto>&) {
    for (const GameItem& item : items) {
        if (!IsItemSupported(item)) continue;
        const SpecialOffer offer(features, handler, products, item.ItemId);
        const bool isPresent = offer.GetType() != SpecialOfferTypeEnum::IAP && offer.GetCoinPriceNow() == 0;
        if (isPresent) inventory->NotePresent(item.ItemId, offer.GetReward());
        if (!features->IsFeatureDeactivated(item.ItemId))
            handler->GetFeatureTypeCustomData()->PendingPurchases.push_back(item.ItemId);
    }
    features->Save();
}

// ---- Pictures

std::shared_ptr<Texture> SpecialOffer::Load(const std::string& url) const {
    const auto picture = url.empty() ? nullptr : features->LoadTextureFromCache(*handler, url);
    return picture && picture->Width() > 1 ? picture : nullptr;  // a broken one is a single pixel
}

// ---- All of them

std::vector<SpecialOffer> AvailableSpecialOffers::GetAllOffers() const {
    std::vector<std::string> ids;
    for (const auto& instance : features->GetActivatedFeatures(*handler)) ids.push_back(instance->Id());
    for (const auto& feature : features->GetAvailableFeatures(*handler))
        if (std::ranges::find(ids, feature.Id) == ids.end()) ids.push_back(feature.Id);
    std::vector<SpecialOffer> offers;
    for (std::string& id : ids) offers.emplace_back(features, handler, products, std::move(id));
    return offers;
}
std::vector<SpecialOffer> AvailableSpecialOffers::GetValidOffers() const {
    std::vector<SpecialOffer> offers = GetAllOffers();
    std::erase_if(offers, [](const SpecialOffer& offer) { return !offer.IsValid(); });
    return offers;
}
