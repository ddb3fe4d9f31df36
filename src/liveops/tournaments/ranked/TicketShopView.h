#pragma once

#include <vector>

#include "liveops/tournaments/ranked/EntryViews.h"
#include "shop/ShopItem.h"

// How many percent a ticket costs less, in steps of five: "25".
std::string MakeNiceDiscountNumber(double savedPart);

// One offer: a number of tickets for a price.
class TicketShopItem final : public Component {
public:
    static void Describe(Description<TicketShopItem>& type);
    Event<TicketShopItem&> clicked;

    void Show(const ShopItem& newItem, TournamentRank rank, std::size_t tier, const std::string& discount);
    const ShopItem& Item() const { return item; }
    vec3 TicketPlace() const { return amountOfTickets->Owner().Position(); }

private:
    void ButtonClicked() { clicked.Raise(*this); }

    Handle<UILabel> amountOfTickets, saveAmount;
    Handle<UIInstantiator> price;
    Handle<SceneObject> bestOfferSticker;
    std::vector<Handle<SceneObject>> ticketStacks;  // one for each tier
    ShopItem item;
};

// Sells tickets for money: (the rank that the player needs). It closes with 1 once he has bought some of that.
class TicketShopView final : public UIView {
public:
    static void Describe(Description<TicketShopView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void SelectRank(TournamentRank rank);
    void ShowOffers();
    void OfferClicked(TicketShopItem& offer);
    static Routine Purchase(Handle<TicketShopView> view, Handle<TicketShopItem> offer, ShopItem item,
                            TournamentRank rank);

    TournamentRankButtons& Ranks() const { return rankButtons->GetInstance()->Need<TournamentRankButtons>(); }
    TicketPanel& Panel() const { return ticketPanel->GetInstance()->Need<TicketPanel>(); }

    Handle<UIInstantiator> rankButtons, ticketPanel;
    std::vector<Handle<TicketShopItem>> offers;
    std::vector<Subscription> subscriptions;
    TournamentRank requiredRank = TournamentRank::Bronze, selectedRank = TournamentRank::Bronze;
    bool isBuying = false;
};
