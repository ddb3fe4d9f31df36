#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/surveys/SurveyPopup.h"
#include "platform/MapPopupManager.h"

struct SurveySystem {
    std::shared_ptr<SurveyNormalFeatureTypeHandler> surveys;
};
struct SurveySystemBuilder final
    : SystemBuilder<SurveySystem, IFeatureManager, IAnalytics, IInventoryManager, IMapPopupManager> {
    SurveySystem Build();
};
