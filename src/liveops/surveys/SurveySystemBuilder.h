#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/surveys/SurveyPopup.h"
#include "platform/MapPopups.h"

struct SurveySystem {
    std::shared_ptr<SurveyNormalFeatureTypeHandler> surveys;
};
class SurveySystemBuilder final
    : public SystemBuilder<SurveySystem, IFeatureManager, IAnalytics, IInventoryManager, IMapPopupManager> {
public:
    using SystemBuilder::SystemBuilder;
    SurveySystem Build() override;
};
