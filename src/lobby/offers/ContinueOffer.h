#pragma once

#include <memory>

#include "boot/FlowStack.h"
#include "levelplay/flow/QuitConsequences.h"
#include "lobby/offers/LevelOffers.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"

struct UIEvent;

// What both offers to go on with a lost level have: what the player gets, its price, and a way to give up.
class ContinueOfferView : public ViewWithConsequences {
public:
    static void Describe(Description<ContinueOfferView>& type);

    Event<> BuyButtonClicked, DismissButtonClicked;

    void SetDescriptionText(std::string text) { description->SetText(std::move(text)); }
    void SetContinueTitleAndPrice(std::string title, int price);
    Handle<SceneObject> GetPurchaseButtonPivot() const { return &buyButton->Owner(); }
    // The first tap on the way out tells what it costs. The button answers it, and says that another is needed.
    void AskForLastWord();

protected:
    Handle<UIInstantiator> dismissButton;

private:
    void BuyButton(UIEvent&) { BuyButtonClicked.Raise(); }
    void DismissButton(UIEvent&) { DismissButtonClicked.Raise(); }

    Handle<UILabel> description;
    Handle<UIInstantiator> buyButton;
};

// Waits for the player's decision. The first final choice counts, whatever is tapped while the offer leaves; who gives
// up sees once what it costs, and decides again.
class ContinueOffer : public std::enable_shared_from_this<ContinueOffer> {
public:
    virtual ~ContinueOffer() = default;
    bool ShouldContinue() const { return shouldContinue; }

protected:
    explicit ContinueOffer(LevelOfferServices services) : services(std::move(services)) {}

    virtual void Purchase() = 0;
    virtual bool IsDecided() const { return false; }  // in another way, which takes its time: no tap counts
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

    // Once the board has come to rest. When the screen is taken away meanwhile, nobody can be asked.
    Routine Run() override;
    virtual Routine Offer() = 0;
    void OnExit() override {}

protected:
    // Gives what was paid for, also where the booster's own show can't run.
    Routine UseBoughtBooster(InventoryItem booster);

    LevelOfferServices services;
    Handle<GameView> view;
    std::shared_ptr<LevelSession> session;
};
