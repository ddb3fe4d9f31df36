#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "liveops/eventmaps/OneLifeChallenge.h"
#include "liveops/features/IFeatureManager.h"
#include "map/MapFlow.h"
#include "platform/Configuration.h"
#include "platform/MapPopups.h"

struct OneLifeChallengeSystem {
    std::shared_ptr<OneLifeChallengeManager> Manager;
};
class OneLifeChallengeSystemBuilder final
    : public SystemBuilder<OneLifeChallengeSystem, IFeatureManager, IConfigurationManager, IInventoryManager,
                           IMapPopupManager, MapFacade, ISideMapButtonControllerProviderRegistry> {
public:
    using SystemBuilder::SystemBuilder;
    OneLifeChallengeSystem Build() override;
};
