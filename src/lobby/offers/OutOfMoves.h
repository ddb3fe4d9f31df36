#pragma once

#include "lobby/offers/ContinueOffer.h"
#include "lobby/offers/LevelOffers.h"
#include "ui/AnimatedButton.h"

class OutOfMovesView final : public ContinueOfferView {
public:
    static void Describe(Description<OutOfMovesView>& type);

    Event<> WatchAdButtonClicked;

    void SetGoalsLeft(std::string text) { goalsLeftLabel->SetText(std::move(text)); }
    void CountRows();  // in place of cats
    void SetSpecialContinuePivot(bool isSpecialContinueAvailable);
    void SetAdsButtonVisibility(bool isVisible);
    void SetAdsNumberOfMoves(std::string text) { adsButtonNumberOfMovesLabel->SetText(std::move(text)); }
    // Null where its file is damaged.
    ButtonWithSpinner* AdButton() const { return adsButtonWithSpinner->GetInstance<ButtonWithSpinner>(); }

private:
    void WatchAdClicked() { WatchAdButtonClicked.Raise(); }

    Handle<UILabel> goalsLeftLabel, adsButtonNumberOfMovesLabel;
    Handle<SceneObject> goalCat, goalRows;
    Handle<SceneObject> normalContinuePivot, specialContinuePivot, adsPivot, giveUpBesideAds;
    Handle<UIInstantiator> adsButtonWithSpinner;
};

struct OOMPlacementConfig {
    int NumberOfMoves = 0, AttemptsRequired = 0;
    static void Describe(auto& type) {
        type.Json("NumberOfMoves", &OOMPlacementConfig::NumberOfMoves)
            .Json("AttemptsRequired", &OOMPlacementConfig::AttemptsRequired);
    }
};
struct RewardedAdConfig {
    OOMPlacementConfig OOMPlacement;
    static void Describe(auto& type) {
        type.With(ConfigProvider{"RewardedAdConfig"}).Json("OOMPlacementConfig", &RewardedAdConfig::OOMPlacement);
    }
};
struct SpecialContinueOfferConfig {
    int NeedToFailXTimes = 0;
    int Probability = 0;  // of a hundred; 0 switches it off
    static void Describe(auto& type) {
        type.With(ConfigProvider{"SpecialContinueOfferConfig"})
            .Json("NeedToFailXTimes", &SpecialContinueOfferConfig::NeedToFailXTimes)
            .Json("Probability", &SpecialContinueOfferConfig::Probability);
    }
};

// Whether more than balls is offered: the first time to everybody who struggles, later by chance.
class SpecialContinueQuerier {
public:
    explicit SpecialContinueQuerier(SpecialContinueOfferConfig config) : config(config) {}
    // A positive answer is remembered as an offer that was made, so check all other conditions first.
    bool ShouldShowSpecialContinueForSession(const LevelSession& session) const;

private:
    SpecialContinueOfferConfig config;
};

// One offer, for one time without balls.
class OutOfMovesViewController final : public ContinueOffer {
public:
    OutOfMovesViewController(LevelOfferServices services, std::shared_ptr<LevelSession> session)
        : ContinueOffer(std::move(services)), session(std::move(session)) {}

    Routine ShowView();

    int MovesAddedByAd() const { return movesAddedByAd; }
    bool IsSpecialContinue() const { return isSpecialContinue; }
    InventoryItem SpecialContinueExtraBooster() const { return extraBooster; }  // absent when none would help

protected:
    void Purchase() override;
    bool IsDecided() const override { return !video->IsTerminated(); }

private:
    void SetContinue(OutOfMovesView& view);
    ShopItemIdentifier ContinueShopItem() const;
    bool IsSpecialContinueAvailable() const;
    InventoryItem FindExtraBooster() const;
    Routine OfferVideo(Handle<OutOfMovesView> view);
    Routine WatchVideo(int balls);

    std::shared_ptr<LevelSession> session;
    std::shared_ptr<Fiber> video = std::make_shared<Fiber>();  // that the player watches for balls
    int movesAddedByAd = 0;
    bool isSpecialContinue = false;
    InventoryItem extraBooster;
};

class OutOfMovesFlow final : public ContinueFlow {
public:
    using ContinueFlow::ContinueFlow;
    Routine Offer() override;
};
