#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "ui/UIViewManager.h"
#include "ui/ViewPresentation.h"

struct ViewFrameworkForZarfUISystem {
    std::shared_ptr<IViewPresentation> viewPresentation;
    std::shared_ptr<IViewLayerQuery> viewLayerQuery;
    std::shared_ptr<IViewPresentationEvents> viewPresentationEvents;
};
struct ViewFrameworkForZarfUISystemBuilder final : SystemBuilder<ViewFrameworkForZarfUISystem, UIViewManager> {
    ViewFrameworkForZarfUISystem Build();
};
