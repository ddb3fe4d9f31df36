#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "platform/ApplicationExit.h"
#include "platform/Configuration.h"
#include "platform/LegalPages.h"
#include "platform/SystemInfo.h"
#include "privacy/AgeInfoManager.h"
#include "privacy/PlayerConsents.h"

struct AgeInfoManagerSystem {
    std::shared_ptr<IAgeInfoManager> ageInfoManager;
    std::shared_ptr<LegalPages> legalPages;
};
struct AgeInfoManagerSystemBuilder final
    : SystemBuilder<AgeInfoManagerSystem, IAnalytics, IConfigurationManager, IConstantsProvider, ISystemInfo,
                    ApplicationExit, IPlayerConsentRegistry> {
    AgeInfoManagerSystem Build();
};
