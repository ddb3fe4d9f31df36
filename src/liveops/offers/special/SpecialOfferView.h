#pragma once

#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "engine/app/Time.h"
#include "liveops/offers/special/SpecialOffer.h"
#include "ui/UILabel.h"
#include "ui/UIQuads.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

// What one label of an offer says, and how. Without a text it keeps that of the template.
struct LabelConfigDTO {
    bool showLabel = false;
    OfferLabelStyle style;
    std::string text;
};

// An offer, as large as the screen. Its templates differ in where the price stands.
class SpecialOfferView final : public UIView {
public:
    static void Describe(Description<SpecialOfferView>& type);
    // Makes the view and fills it. The caller shows it.
    static SpecialOfferView& Create(const SpecialOffer& offer);

    Event<> OnAcceptButtonClicked, OnDismissButtonClicked;

protected:
    void ViewDidAppear() override { mayBuyFrom = Time::Now() + 1; }

private:
    // It comes by itself, perhaps under a finger that still taps on what stood there before.
    void AcceptButtonClicked() {
        if (Time::Now() >= mayBuyFrom) OnAcceptButtonClicked.Raise();
    }
    void DismissButtonClicked() { OnDismissButtonClicked.Raise(); }
    void Fill(const SpecialOffer& offer);

    Handle<UILabel> buyNow;
    Handle<SceneObject> priceNewIapPivot, priceNewCoinsPivot, priceOldIapPivot, priceOldCoinsPivot;
    Handle<UILabel> priceReductionLabel1, priceReductionLabel2;
    Handle<SceneObject> dismissButton, rewardLayoutPivot;
    Handle<UITextureQuad> texture;        // of the backend
    Handle<SceneObject> ownPicture;       // in its place where it sent none
    Handle<SceneObject> chest;            // part of that picture
    std::vector<Handle<UISprite>> items;  // that fly out of the chest: those of the offer
    Handle<UILabel> timeLeft;
    double mayBuyFrom = std::numeric_limits<double>::infinity();
};
