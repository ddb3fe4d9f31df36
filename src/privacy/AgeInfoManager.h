// Where the law wants it, players accept the terms before they play, and say how old they are. AgeInfoConfig names the
// countries. Who has accepted isn't asked again on this device.
#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "base/Event.h"
#include "boot/SystemBuilder.h"
#include "platform/ApplicationExit.h"
#include "platform/LegalPages.h"
#include "platform/SystemInfo.h"
#include "privacy/PlayerConsents.h"

class IAgeInfoManager {
public:
    virtual ~IAgeInfoManager() = default;
    Event<> onConsentViewShown, onConsentViewClosed;  // the latter once he has accepted
};

struct AgeInfoManagerSystem {
    std::shared_ptr<IAgeInfoManager> ageInfoManager;
    std::shared_ptr<LegalPages> legalPages;
};
class AgeInfoManagerSystemBuilder final
    : public SystemBuilder<AgeInfoManagerSystem, IAnalytics, IConfigurationManager, IConstantsProvider, ISystemInfo,
                           ApplicationExit, IPlayerConsentRegistry> {
public:
    using SystemBuilder::SystemBuilder;
    AgeInfoManagerSystem Build() override;
};
