#pragma once

#include <memory>

#include "boot/FlowStack.h"
#include "levelplay/flow/QuitConsequences.h"
#include "lobby/offers/LevelOffers.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"

// What both offers to go on with a lost level have: what the player gets, its price, and a way to give up.
class ContinueOfferView : public ViewWithConsequences {
public:
    static void Describe(Description<ContinueOfferView>& type);

    Event<> BuyButtonClicked, DismissButtonClicked;

    void SetDescriptionText(std::string text) { description->SetText(std::move(text)); }
    void SetContinueTitleAndPrice(std::string title, int price);
    Handle<SceneObject> GetPurchaseButtonPivot() const { return &buyButton->Owner(); }
    // Called after the first tap on the button to leave, when the view shows what leaving costs. The button changes its
    // title, and a second tap is needed.
    void AskForLastWord();

protected:
    Handle<UIInstantiator> dismissButton;

private:
    void BuyButton() { BuyButtonClicked.Raise(); }
    void DismissButton() { DismissButtonClicked.Raise(); }

    Handle<UILabel> description;
    Handle<UIInstantiator> buyButton;
};

// Waits for the player's decision. The first final choice counts, whatever is tapped while the offer closes. If he
// gives up, he sees once what it costs, and decides again.
class ContinueOffer : public std::enable_shared_from_this<ContinueOffer> {
public:
    virtual ~ContinueOffer() = default;
    bool ShouldContinue() const { return shouldContinue; }

protected:
    explicit ContinueOffer(LevelOfferServices services) : services(std::move(services)) {}

    virtual void Purchase() = 0;
    // Whether the decision was made in another way that still takes time.
    virtual bool IsDecided() const { return false; }
    bool MayChoose() const { return !closed && !isPaid && !IsDecided(); }  // otherwise taps are ignored
    Routine Decide(Handle<ContinueOfferView> view);
    void SpendCoins(ShopItemIdentifier item);
    void KeepPlaying();
    bool IsClosed() const { return closed; }

    const LevelOfferServices services;
    Handle<ContinueOfferView> offer;

private:
    Routine WaitForChoice();

    std::string ordered;  // what the shop was asked for last
    bool isPaid = false, closed = false, shouldContinue = false;
};

// Leads out of a level that is lost for now: the session is in play again, or has failed.
class ContinueFlow : public IFlow, public std::enable_shared_from_this<ContinueFlow> {
public:
    ContinueFlow(LevelOfferServices services, Handle<GameView> view, std::shared_ptr<LevelSession> session)
        : services(std::move(services)), view(view), session(std::move(session)) {}

    // Waits until the board is at rest, and makes the offer. If the screen is taken away meanwhile, the player can't be
    // asked.
    Routine Run() override;
    virtual Routine Offer() = 0;

protected:
    // Gives what was paid for, even if the booster can't play its animation.
    Routine UseBoughtBooster(InventoryItem booster);

    LevelOfferServices services;
    Handle<GameView> view;
    std::shared_ptr<LevelSession> session;
};
