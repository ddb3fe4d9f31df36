#include "game/samples/Showroom.h"

#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "platform/L.h"
#include "presentation/EffectPool.h"

Showroom::Showroom() : settings(std::make_shared<UserSettingsManager>(0, nullptr, nullptr)) {
    const auto texts = std::make_shared<LocalizationRuntime>();
    texts->StringFormatter().ApplyFormatOptions({.thousandSeparatorOverride = ' '});
    L::SetRuntime(texts);
    inventory = std::make_shared<InventoryManager>(settings);
    for (const InventoryItem& item : InventoryItem::All()) inventory->SetAmount(item, 2, {});
    inventory->SetAmount(InventoryItem::Coin, 1250, {});
    EffectPool::Instance().Preload();
}
