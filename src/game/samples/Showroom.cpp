#include "game/samples/Showroom.h"

#include "analytics/GameAnalytics.h"
#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventorySystemBuilder.h"
#include "platform/L.h"
#include "presentation/EffectPool.h"

Showroom::Showroom() {
    const auto texts = std::make_shared<LocalizationRuntime>();
    texts->StringFormatter().ApplyFormatOptions({.thousandSeparatorOverride = ' '});
    L::SetRuntime(texts);
    EffectPool::Instance().Preload();

    const auto timers = TimeTrackingSystemBuilder(std::make_shared<ApplicationLifeCycleEvents>(resumed)).Build();
    const auto [inventory, unlimitedItems] =
        InventorySystemBuilder(std::make_shared<UserSettingsManager>(0, nullptr, nullptr),
                               std::make_shared<AnalyticsMemory>(), std::make_shared<AnalyticsContext>(),
                               timers.timeTracker, std::make_shared<UnlimitedItemsProvider>())
            .Build();
    for (const InventoryItem& item : InventoryItem::All()) inventory->SetAmount(item, 2, {});
    inventory->SetAmount(InventoryItem::Coin, 1250, {});
    repository.Register(inventory);
    repository.Register(unlimitedItems);
}
