#include "shop/ShopViewOfferItem.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "inventory/LivesConfig.h"
#include "platform/Configuration.h"
#include "platform/L.h"
#include "shop/ShopViewHelper.h"

void ShopViewOfferItem::Describe(Description<ShopViewOfferItem>& type) {
    using Item = ShopViewOfferItem;
    type.Extends<Component>().Field("purchaseButton", &Item::purchaseButton).Field("price", &Item::price);
    type.Field("unlimitedLivesBanner", &Item::unlimitedLivesBanner)
        .Field("unlimitedLivesDurationLabel", &Item::unlimitedLivesDurationLabel);
    type.Field("timeRemainingBanner", &Item::timeRemainingBanner)
        .Field("timeRemainingDurationLabel", &Item::timeRemainingDurationLabel);
    type.Field("rewardGrid", &Item::rewardGrid).Message("Clicked", &Item::Clicked);
}

void ShopViewOfferItem::Initialize(std::optional<ShopItem> offer, bool showRemainingDuration) {
    shopItem = std::move(offer);
    timeRemainingBanner->SetActive(showRemainingDuration);
    purchaseButton->SetActive(shopItem.has_value());
    price->Owner().SetActive(shopItem.has_value());
    unlimitedLivesBanner->SetActive(false);
    auto& grid = *rewardGrid->GetInstance<SagaRewardGrid>();
    grid.Clear();
    pricesChanged.End();
    if (!shopItem) return;
    RefreshPrice();
    pricesChanged =
        ManagerRepository::Get<ShopSystem>()->products->StoreProductsUpdated.Subscribe([this] { RefreshPrice(); });
    grid.Initialize(shopItem->Rewards, false);
    ShowUnlimitedLives();
}

void ShopViewOfferItem::RefreshPrice() {
    price->SetText(shopItem->FormattedPricePreferIAP(*ManagerRepository::Get<ShopSystem>()->products));
}

void ShopViewOfferItem::ShowUnlimitedLives() {
    const bool isOn = ManagerRepository::Get<ShopSystem>()->config->ShowInfiniteLifeRibbon;
    unlimitedLivesBanner->SetActive(isOn && shopItem->CustomTag.contains("unlimitedLives"));
    const auto lives = ManagerRepository::Get<IConfigurationManager>()->GetConfig<LivesConfig>();
    const bool isSpelledOut = unlimitedLivesDurationLabel->Text().contains("hours");
    unlimitedLivesDurationLabel->SetText(Text::Fill(L::Get(isSpelledOut ? "{0} hours" : "{0}h"),
                                                    {std::to_string(lives->InfiniteLivesDurationInSeconds / 3600)}));
}

Routine ShopViewOfferItem::AnimateRewards() {
    const Handle grid = rewardGrid->GetInstance<SagaRewardGrid>();
    co_yield grid->Animate(false, true);
    if (grid) grid->ShowRewards();
}
