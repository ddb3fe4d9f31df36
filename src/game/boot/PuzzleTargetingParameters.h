#pragma once

#include <memory>

#include "ads/IInterstitialPresenter.h"
#include "analytics/MeasurementPartners.h"
#include "levels/IMainProgression.h"
#include "runtime/Json.h"
#include "shop/IPurchaseFlow.h"

// By what the backend chooses what it serves to a player.
struct PuzzleTargetingParameters {
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IPersistableAttributionCache> attribution;
    std::shared_ptr<InAppPurchase::IUser> user;
    std::shared_ptr<IInterstitialPresenter> interstitials;

    JsonTable operator()() const;
};
