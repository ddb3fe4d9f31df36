#pragma once

#include "platform/MapPopupManager.h"
#include "shop/DeferredPurchases.h"

// Tells the player on the map what late purchases have brought him, each once.
std::shared_ptr<IMapPopup> MakeDeferredPurchasesPopup(
    const std::shared_ptr<InAppPurchase::IPersistedCompletedDeferredPurchases>& purchases);
