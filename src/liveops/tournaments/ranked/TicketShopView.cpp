#include "liveops/tournaments/ranked/TicketShopView.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "shop/ShopViewHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/UISetup.h"

namespace {

std::shared_ptr<ShopSystem> Shop() { return ManagerRepository::Get<ShopSystem>(); }

// The ticket packs for this rank, whose products contain its name.
std::vector<ShopItem> FindOffers(TournamentRank rank) {
    std::vector<ShopItem> found = Shop()->shopManager->ShopItemsWithCustomTag("tickets");
    std::erase_if(found, [name = Text::ToLower(NameOf(rank))](const ShopItem& item) {
        return Text::ToLower(item.IAPIdentifier).find(name) == std::string::npos || item.Rewards.empty();
    });
    return found;
}

}  // namespace

std::string MakeNiceDiscountNumber(double savedPart) {
    return std::to_string(5 * std::lround(std::floor(savedPart * 100 + 1e-6) / 5));
}

void TicketShopItem::Describe(Description<TicketShopItem>& type) {
    type.Extends<Component>()
        .Field("amountOfTickets", &TicketShopItem::amountOfTickets)
        .Field("saveAmount", &TicketShopItem::saveAmount)
        .Field("price", &TicketShopItem::price);
    type.Field("bestOfferSticker", &TicketShopItem::bestOfferSticker)
        .Field("ticketStacks", &TicketShopItem::ticketStacks)
        .Message("ButtonClicked", &TicketShopItem::ButtonClicked);
}

void TicketShopItem::Show(const ShopItem& newItem, TournamentRank rank, std::size_t tier, const std::string& discount) {
    item = newItem;
    amountOfTickets->SetText(std::to_string(item.Rewards.front().Amount));
    const auto product = Shop()->FindProduct(item);
    if (auto* button = price->GetInstance<ButtonWithTitle>())
        button->SetTitle(product ? product->FormattedPrice() : "-");
    bestOfferSticker->SetActive(!discount.empty());
    saveAmount->SetText(discount + "%");
    for (std::size_t i = 0; i < ticketStacks.size(); ++i) {
        ticketStacks[i]->SetActive(i == tier);
        for (UISprite* ticket : ticketStacks[i]->GetAllInTree<UISprite>(true))
            ticket->SetSpriteName(TournamentSetup::Instance().GetRankSetup(rank).ticketItem.Text());
    }
}

void TicketShopView::Describe(Description<TicketShopView>& type) {
    type.Extends<UIView>()
        .Field("ticketPanel", &TicketShopView::ticketPanel)
        .Field("rankButtons", &TicketShopView::rankButtons)
        .Field("offers", &TicketShopView::offers)
        .Message("DismissClicked", &UIView::CloseWith<0>);
}

void TicketShopView::ViewLoad(const ViewParameters&) {
    requiredRank = ShownRank(*this);
    isBuying = false;
    subscriptions.clear();
    Ranks().LockRanks();
    subscriptions.push_back(Ranks().clicked.Subscribe([this](TournamentRank rank) { SelectRank(rank); }));
    for (const auto& offer : offers)
        subscriptions.push_back(offer->clicked.Subscribe([this](TicketShopItem& clicked) { OfferClicked(clicked); }));
    if (const auto shop = Shop(); shop->products) {
        subscriptions.push_back(shop->products->StoreProductsUpdated.Subscribe([this] { ShowOffers(); }));
        shop->AskForPrices();
    }
    SelectRank(requiredRank);
}

void TicketShopView::SelectRank(TournamentRank rank) {
    selectedRank = rank;
    Ranks().Select(rank);
    ShowOffers();
}

// Fills the offers. The best one shows how much it saves.
void TicketShopView::ShowOffers() {
    const auto found = FindOffers(selectedRank);
    std::vector<double> prices;
    if (const auto products = Shop()->products) {
        for (const ShopItem& item : found) prices.push_back(item.CalculatePricePerItem(*products));
    }
    const auto [best, worst] = std::ranges::minmax_element(prices);
    for (std::size_t i = 0; i < offers.size(); ++i) {
        offers[i]->Owner().SetActive(i < found.size());
        if (i >= found.size()) continue;
        const bool isBest = !prices.empty() && i == static_cast<std::size_t>(best - prices.begin()) && *best < *worst;
        offers[i]->Show(found[i], selectedRank, i, isBest ? MakeNiceDiscountNumber(1 - *best / *worst) : "");
    }
}

void TicketShopView::OfferClicked(TicketShopItem& offer) {
    if (!std::exchange(isBuying, true)) FiberCtrl::Pool().Run(Purchase(this, &offer, offer.Item(), selectedRank));
}

// The purchase goes on when the view is closed, and the player gets what he has paid for.
Routine TicketShopView::Purchase(Handle<TicketShopView> view, Handle<TicketShopItem> offer, ShopItem item,
                                 TournamentRank rank) {
    const auto hold = [view](bool areHeld) {
        if (view) view->Panel().HoldAmounts(areHeld);
    };
    co_yield OnExit{[view, hold] {
        hold(false);
        if (view) view->isBuying = false;
    }};
    hold(true);
    const EnumeratorResult<InAppPurchase::PurchaseStatus> status;
    co_yield Shop()->Buy(item, status);
    if (!view || view->IsClosing()) co_return;
    if (status == InAppPurchase::PurchaseStatus::Succeeded) {
        co_yield view->Panel().AnimateTicket(rank, true, offer->TicketPlace());
        hold(false);
        UISetup::Get().itemPutIntoInventory.Play();
        co_yield FiberHelper::Wait(0.1f);
    }
    if (view && !view->IsClosing() && rank == view->requiredRank) view->Close(1);
}
