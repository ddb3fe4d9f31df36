#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "presentation/ViewTutorials.h"
#include "ui/UIViewManager.h"

struct ViewTutorialsSystem {
    std::shared_ptr<ITutorialConditionRegistry> tutorialConditionRegistry;
    std::shared_ptr<ITutorialModelRegistry> tutorialModelRegistry;
    std::shared_ptr<ITutorials> tutorials;
    std::shared_ptr<ITutorialPersistence> tutorialPersistence;
};
struct ViewTutorialsSystemBuilder final : SystemBuilder<ViewTutorialsSystem, UIViewManager, IUserSettings, IAnalytics> {
    ViewTutorialsSystem Build();
};
