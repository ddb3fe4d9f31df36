#include "liveops/seasonpass/model/SeasonPassPurchases.h"

#include <algorithm>

#include "runtime/Random.h"

using namespace InAppPurchase;

namespace {

constexpr std::string_view pointsType = "season-pass-points";

// The points up to the last stage that comes with a product in this season. The pass alone brings no stages.
int PointsForStagesOf(const std::string& product, const SeasonPassMetadata* season,
                      const SeasonPassProgression& progression) {
    if (!season || season->Rewards.empty()) return 0;
    const auto& offer = season->SeasonPassExtraStagesPurchaseConfig;
    if (product != InAppProductVantrelInfo::FullIdentifier(offer.ExtraStagesIAPIdentifier)) return 0;
    const int last = static_cast<int>(season->Rewards.size()) - 1;
    return progression.GetPointsRemainingForStage(
        std::min(progression.GetStage() + std::clamp(offer.ExtraStagesAmount, 0, last), last));
}

}  // namespace

// ---- What is for sale

// A product that the player can buy now. Null when the store doesn't sell it or it has no name, since the shop would
// charge nothing then. Also null for a season whose time is over, even though its last view is still to come, and for
// one in which the pass has no rewards.
SeasonPassGameItemsHandler::Product SeasonPassGameItemsHandler::Find(const std::string& identifier) const {
    if (identifier.empty() || !activation->IsSeasonRunning() || activation->ShouldDeactivateFeature() ||
        progression->HasPurchasedSeasonPass() || !handler->GetFeatureInstanceMetaData()->HasPremiumRewards())
        return nullptr;
    return products->GetProductFromIdentifier(InAppProductVantrelInfo::FullIdentifier(identifier));
}

SeasonPassGameItemsHandler::Product SeasonPassGameItemsHandler::GetSeasonPass() const {
    const auto season = handler->GetFeatureInstanceMetaData();
    return season ? Find(season->GetIAPIdentifier()) : nullptr;
}

SeasonPassGameItemsHandler::Product SeasonPassGameItemsHandler::GetSeasonPassWithExtraStages() const {
    const auto season = handler->GetFeatureInstanceMetaData();
    if (!season) return nullptr;
    const auto& offer = season->SeasonPassExtraStagesPurchaseConfig;
    const int stage = progression->GetStage(), stagesLeft = static_cast<int>(season->Rewards.size()) - 1 - stage;
    const bool isOffered = offer.ExtraStagesAmount >= 1 && offer.ExtraStagesAmount <= stagesLeft &&
                           stage >= offer.OfferFromStage && stage <= offer.OfferUntilStage;
    return isOffered ? Find(offer.ExtraStagesIAPIdentifier) : nullptr;
}

// ---- To buy it

std::vector<GameItem> SeasonPassGameItemsHandler::ItemsOf(const std::string& product) const {
    std::vector<GameItem> items{{std::string(SeasonPassFeatureHandler::FEATURE_TYPE_ID), product, 1}};
    const int points = PointsForStagesOf(product, handler->GetFeatureInstanceMetaData().get(), *progression);
    if (points > 0) items.insert(items.begin(), {std::string(pointsType), std::string(pointsType), points});
    return items;
}

bool SeasonPassGameItemsHandler::Buy(const Product& product, std::string reason) {
    if (!product || isBuying) return false;
    isBuying = true;
    GiveWhatWasPaid();
    if (progression->HasPurchasedSeasonPass()) {
        isBuying = false;
        return true;
    }
    const std::string identifier = product->VantrelInfo.FullIdentifier();
    const bool hasBegun = shop->Purchase({.iapIdentifier = identifier, .gameItems = ItemsOf(identifier)},
                                         std::move(reason), [self = shared_from_this()] {
                                             self->GiveWhatWasPaid();
                                             self->isBuying = false;
                                         });
    if (hasBegun)
        wasAtStore = true;
    else
        isBuying = false;
    return hasBegun;
}

bool SeasonPassGameItemsHandler::Purchase(const SeasonPassRewards& rewards, std::function<void()> note) {
    std::vector<GameItem> items;
    for (const SeasonPassItemRewardData& reward : rewards) {
        if (!reward.CanBeGiven()) continue;
        if (reward.SpecialItemId.empty())
            items.push_back({"Inventory", reward.ItemId, reward.Amount});
        else
            items.push_back({"", reward.SpecialItemId, reward.Amount});
    }
    return shop->Purchase({.gameItems = std::move(items)}, "ClaimSeasonPassReward",
                          [self = shared_from_this(), note = std::move(note)] {
                              note();
                              self->GiveWhatWasPaid();
                          });
}

// ---- What arrives

bool SeasonPassSupportedGameItems::IsPoints(const GameItem& item) {
    return item.ItemType == pointsType || item.ItemId == pointsType;
}
bool SeasonPassSupportedGameItems::IsTicket(const GameItem& item) const {
    if (item.ItemType == SeasonPassFeatureHandler::FEATURE_TYPE_ID) return true;
    const auto season = handler->GetFeatureInstanceMetaData();
    if (!season || item.ItemId.empty()) return false;
    const auto isOf = [&](const std::string& identifier) {
        return item.ItemId == InAppProductVantrelInfo::FullIdentifier(identifier);
    };
    return isOf(season->GetIAPIdentifier()) ||
           isOf(season->SeasonPassExtraStagesPurchaseConfig.ExtraStagesIAPIdentifier);
}
bool SeasonPassSupportedGameItems::IsItemSupported(const GameItem& item) const {
    return IsTicket(item) || IsPoints(item);
}

void SeasonPassSupportedGameItems::GiveItems(const std::vector<GameItem>& items,
                                             const std::optional<PurchaseInfoDto>& info) {
    int points = 0;
    const GameItem* pass = nullptr;
    for (const GameItem& item : items) {
        if (IsTicket(item))
            pass = &item;
        else if (IsPoints(item))
            points = AddWithLimit(points, std::max(item.Amount, 0));
    }
    if (!pass) return progression->OnPointsAdded(points);

    // A ticket without a payment comes from the support. If the player has the pass already, he only gets its points.
    const std::string payment = info && info->Transaction ? info->Transaction->Id : "";
    if (payment.empty() && progression->HasPurchasedSeasonPass()) return progression->OnPointsAdded(points);
    auto& tickets = handler->GetFeatureTypeCustomData()->Tickets;
    const auto [ticket, isNew] = tickets.try_emplace(payment.empty() ? MakeGuid() : payment);
    if (!isNew) return;
    ticket->second.Points = points;
    ticket->second.Product = pass->ItemId;
    if (CanOpen())
        Open(ticket->second);
    else
        progression->Store();
}

void SeasonPassSupportedGameItems::UseWaitingTicket() {
    if (!CanOpen()) return;
    auto& tickets = handler->GetFeatureTypeCustomData()->Tickets;
    const auto waiting = std::ranges::find_if(tickets, [](const auto& one) { return one.second.OpenedSeason.empty(); });
    if (waiting != tickets.end()) Open(waiting->second);
}

bool SeasonPassSupportedGameItems::CanOpen() const {
    const auto season = handler->GetFeatureInstanceMetaData();
    return season && season->HasPremiumRewards() && activation->HasActiveFeature() &&
           !progression->HasPurchasedSeasonPass();
}

void SeasonPassSupportedGameItems::Open(SeasonPassTicket& ticket) {
    if (ticket.Points < 1)
        ticket.Points = PointsForStagesOf(ticket.Product, handler->GetFeatureInstanceMetaData().get(), *progression);
    ticket.OpenedSeason = activation->FeatureID();
    ticket.SeasonId = handler->GetFeatureInstanceMetaData()->SeasonId;
    progression->OnSeasonPassPurchased();
}
