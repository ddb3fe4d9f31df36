#include "liveops/offers/special/SpecialOfferView.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/IInventoryManager.h"
#include "liveops/offers/special/RewardLayout.h"
#include "platform/L.h"
#include "runtime/RunWhileAlive.h"

namespace {

void PutInto(SceneObject& parent, SceneObject& child) {
    child.SetParent(&parent);
    child.SetLocalPosition(vec3(0));
    child.SetLayerOfTree(parent.Layer());
}

// Changes the style of the label where the backend wants that. Otherwise it stays as in the template.
void ApplyStyle(UILabel& label, const OfferLabelStyle& wanted) {
    const auto add = [&](TextEffect effect) {
        label.Set(&UILabel::mEffectStyle,
                  static_cast<TextEffect>(static_cast<int>(label.mEffectStyle) | static_cast<int>(effect)));
    };
    label.Set(&UILabel::mGradient, false);
    label.Set(&UILabel::mApplyEffectsToEmbeddedSprites, false);  // the coin of a price has an edge already
    if (wanted.OverrideColor) label.SetColor(wanted.LabelColor);
    if (wanted.OverrideStrokeColor) {
        add(TextEffect::Outline);
        label.Set(&UILabel::mStrokeColor, wanted.StrokeColor);
        label.Set(&UILabel::strokeSize, vec2(4));
    }
    if (wanted.EnableShadow) {
        add(TextEffect::Shadow);
        label.Set(&UILabel::mEffectColor, Color::black);
        label.Set(&UILabel::effectSize, vec2(5));
    }
}

void SetupLabel(const Handle<UILabel>& label, const LabelConfigDTO& config) {
    if (!label) return;
    label->Owner().SetActive(config.showLabel);
    if (!config.showLabel) return;
    if (!config.text.empty()) label->SetText(config.text);
    ApplyStyle(*label, config.style);
}

// Shows the price in money or in coins, each at a place of its own. Free offers have no price.
void SetupPrice(SceneObject& iapPivot, SceneObject& coinsPivot, SpecialOfferTypeEnum type, LabelConfigDTO config) {
    const bool isMoney = type == SpecialOfferTypeEnum::IAP, isCoins = type == SpecialOfferTypeEnum::Coins;
    iapPivot.SetActive(config.showLabel && isMoney);
    coinsPivot.SetActive(config.showLabel && isCoins);
    if (isCoins) config.text = "[C] " + config.text;
    if (isMoney || isCoins) SetupLabel((isMoney ? iapPivot : coinsPivot).GetInTree<UILabel>(), config);
}

}  // namespace

void SpecialOfferView::Describe(Description<SpecialOfferView>& type) {
    using View = SpecialOfferView;
    type.Extends<UIView>().Field("buyNow", &View::buyNow);
    type.Field("priceNewIapPivot", &View::priceNewIapPivot)
        .Field("priceNewCoinsPivot", &View::priceNewCoinsPivot)
        .Field("priceOldIapPivot", &View::priceOldIapPivot)
        .Field("priceOldCoinsPivot", &View::priceOldCoinsPivot);
    type.Field("priceReductionLabel1", &View::priceReductionLabel1)
        .Field("priceReductionLabel2", &View::priceReductionLabel2);
    type.Field("dismissButton", &View::dismissButton).Field("rewardLayoutPivot", &View::rewardLayoutPivot);
    type.Field("texture", &View::texture)
        .Field("ownPicture", &View::ownPicture)
        .Field("chest", &View::chest)
        .Field("items", &View::items)
        .Field("timeLeft", &View::timeLeft);
    type.Message("AcceptButtonClicked", &View::AcceptButtonClicked)
        .Message("DismissButtonClicked", &View::DismissButtonClicked);
}

SpecialOfferView& SpecialOfferView::Create(const SpecialOffer& offer) {
    const bool isOnButton =
        offer.GetMetaData()->Overview.SpecialOfferTemplate == SpecialOfferTemplate::PricePositionOnBuyButton;
    auto& view = Resources::Clone(isOnButton ? "SpecialOffers/SpecialOfferPricePositionOnBuyButtonView"
                                             : "SpecialOffers/SpecialOfferPricePositionToTheRightView")
                     .Need<SpecialOfferView>();
    view.Owner().SetName("SpecialOfferView_" + offer.GetAnalyticsId());
    view.Fill(offer);
    return view;
}

void SpecialOfferView::Fill(const SpecialOffer& offer) {
    const auto settings = offer.GetMetaData();
    const auto& [overview, newPrice, oldPrice, discount, timer, buy, rewards] = *settings;
    // Offers that cost something always have a button to close them, since not everybody wants to pay.
    dismissButton->SetActive(overview.ShowDismissButton || !offer.IsFree());
    const auto picture = offer.LoadTexture();
    texture->Owner().SetActive(picture != nullptr);
    ownPicture->SetActive(!picture);
    if (picture) texture->SetTexture(picture);
    const InventoryDisplayHelper display(*ManagerRepository::Get<IInventoryManager>());
    for (std::size_t i = 0; i < items.size() && !rewards.Reward.empty(); ++i)
        display.SetSpriteForItem(*items[i], rewards.Reward[i % rewards.Reward.size()].ItemId);

    const std::string now = offer.GetPriceNow(), before = offer.GetPriceBefore();
    SetupPrice(*priceNewIapPivot, *priceNewCoinsPivot, overview.SpecialOfferType, {!now.empty(), newPrice, now});
    // An offer for coins may have cost money before.
    const bool wasForMoney =
        overview.SpecialOfferType == SpecialOfferTypeEnum::Coins && before != oldPrice.CoinPriceBefore;
    SetupPrice(*priceOldIapPivot, *priceOldCoinsPivot,
               wasForMoney ? SpecialOfferTypeEnum::IAP : overview.SpecialOfferType,
               {!before.empty(), oldPrice, before});
    SetupLabel(buyNow, {buy.ShowLabel, buy, L::Get(offer.IsFree() ? "FREE" : "Buy Now")});
    const bool isReduced = !discount.PriceReduction.empty();
    SetupLabel(priceReductionLabel1,
               {isReduced, discount, Text::Fill(L::Get("{0}%"), {std::string_view(discount.PriceReduction)})});
    SetupLabel(priceReductionLabel2, {isReduced, discount, {}});
    SetupLabel(timeLeft, {timer.ShowLabel, timer, offer.GetTimeLeft()});
    if (rewards.AutomaticRewardLayout) {
        RewardLayout& layout = RewardLayout::Create(rewards.Reward);
        PutInto(*rewardLayoutPivot, layout.Owner());
        if (layout.chest && !picture) PutInto(*layout.chest, *chest);
    }
    if (timer.ShowLabel)
        RunWhileAlive(&Owner(), 0.1f, [this, offer] {
            // After a purchase the offer has ended, and the time stays as it was.
            if (offer.IsActivated()) timeLeft->SetText(offer.GetTimeLeft());
        });
}
