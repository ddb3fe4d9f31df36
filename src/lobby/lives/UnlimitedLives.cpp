#include "lobby/lives/UnlimitedLives.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "inventory/ILivesManager.h"
#include "inventory/LivesConfig.h"
#include "platform/Configuration.h"
#include "platform/L.h"
#include "shop/IShopManager.h"
#include "shop/ShopConfig.h"
#include "ui/UIViewManager.h"

// ---- The rule

bool UnlimitedLivesPopup::IsDue() const {
    const auto config = configuration->GetConfig<LivesConfig>();
    const double passed = DateTime::UtcNow().ToUnixSeconds() - lastShown->time;
    const bool isTooSoon = passed >= 0 && passed < config->InfiniteLivesPopupInterval;  // or the clock was set back
    return config->InfiniteLivesDurationInSeconds > 0 && lives->GetTimeLeftForInfiniteLives() < 1 && !isTooSoon &&
           news->MayAdvertise() &&
           progression->GetFarthestUnlockedLevelHumanNumber() >= config->LevelRequiredForInfiniteLivesPopup;
}

std::optional<ShopItem> UnlimitedLivesPopup::FindCheapestPack() const {
    const int duration = configuration->GetConfig<LivesConfig>()->InfiniteLivesDurationInSeconds;
    std::optional<ShopItem> cheapest;
    for (const ShopItem& item : configuration->GetConfig<ShopConfig>()->ShopItems) {
        const int coins = item.Amount(InventoryItem::Coin);
        if (item.IAPIdentifier.empty() || coins < 1 || item.Amount(InventoryItem::UnlimitedLives) != duration) continue;
        if (!cheapest || coins < cheapest->Amount(InventoryItem::Coin)) cheapest = item;
    }
    return cheapest;
}

void UnlimitedLivesPopup::TryShowPopup(int, MapPopupFlow& flow) {
    const auto pack = IsDue() ? FindCheapestPack() : std::nullopt;
    if (pack)
        flow.AddAdvert(
            ShowPopup(pack->Amount(InventoryItem::Coin), pack->Amount(InventoryItem::UnlimitedLives) / (60 * 60)));
}

Routine UnlimitedLivesPopup::ShowPopup(int coins, int hours) {
    lastShown.Set({DateTime::UtcNow().ToUnixSeconds()});
    const auto offer = UIViewManager::Instance().ShowView<UnlimitedLivesView>(coins, hours);
    co_yield offer.WaitForClose();
    // What comes next on the map waits until he has left the shop, too.
    const auto shop = ManagerRepository::Find<IShopViewHelper>();
    if (offer.ClosingNumber() == 1 && shop) co_yield shop->ShowShopViewAndWait(0);
}

// ---- The view

void UnlimitedLivesView::Describe(Description<UnlimitedLivesView>& type) {
    type.Extends<UIView>()
        .Field("descriptionLabel", &UnlimitedLivesView::descriptionLabel)
        .Message("ContinueClicked", &UIView::CloseWith<1>);
}

void UnlimitedLivesView::ViewLoad(const ViewParameters&) {
    const int *coins = Parameter<int>(0), *hours = Parameter<int>(1);
    if (!coins || !hours) return;
    descriptionLabel->SetText(Text::Fill(L::Get("Buy {0} or more coins and receive {1} hours of Unlimited Lives!"),
                                         {L::FormatNumber(*coins), std::to_string(*hours)}));
}
