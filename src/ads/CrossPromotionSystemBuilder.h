#pragma once

#include <memory>

#include "ads/CrossPromotion.h"
#include "ads/IInterstitialPresenter.h"
#include "ads/IRewardedVideoProvider.h"
#include "analytics/Analytics.h"
#include "analytics/MeasurementPartners.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelRequest.h"
#include "content/DeviceTier.h"
#include "content/UrlCaching.h"
#include "levels/IMainProgression.h"
#include "platform/DeviceAccess.h"
#include "platform/GameSessions.h"
#include "platform/StoreLauncher.h"
#include "platform/SystemInfo.h"

struct CrossPromotionProviderSystem {
    std::shared_ptr<IUserProgressProvider> userProgressProvider;
    std::shared_ptr<ICrossPromotionAdAvailabilityProvider> adAvailabilityProvider;
};
struct CrossPromotionProviderSystemBuidler final : SystemBuilder<CrossPromotionProviderSystem, IMainProgression> {
    CrossPromotionProviderSystem Build();
};

struct CrossPromotionSystem {
    std::shared_ptr<IHubGames> hubGames;
};
struct CrossPromotionSystemBuilder final
    : SystemBuilder<CrossPromotionSystem, IConstantsProvider, IInterstitialPresenter, IRewardedVideoRegistry,
                    IGameSessionManager, IAnalytics, IUserProgressProvider, ICrossPromotionAdAvailabilityProvider,
                    IVantrelRequest, ISystemInfo, IStoreLauncher, IDeviceAccess, IDeviceTier,
                    IMobileMeasurementPartnerRegistry, IUrlCacherFactory> {
    CrossPromotionSystem Build();
};
