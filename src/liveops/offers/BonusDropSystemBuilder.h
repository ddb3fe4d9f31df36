#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/offers/BonusDropManager.h"
#include "platform/Configuration.h"
#include "platform/MapPopups.h"

struct BonusDropSystem {
    std::shared_ptr<BonusDropManager> bonusDrops;
};
class BonusDropSystemBuilder final
    : public SystemBuilder<BonusDropSystem, IInventoryManager, IBoostersForSaga, IMainProgression, IUserSettings,
                           IConfigurationManager, IMapPopupManager> {
public:
    using SystemBuilder::SystemBuilder;
    BonusDropSystem Build() override;
};
