// What the rest of the program gets of the screens.
#pragma once

#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"
#include "ui/Dialogs.h"
#include "ui/UIController.h"

// The one view manager, which exists before any module is built.
struct ZarfUISystem {
    std::shared_ptr<UIViewManager> viewManager;
    std::shared_ptr<IViewPresenter> viewPresenter;
};
struct ZarfUISystemBuilder final : SystemBuilder<ZarfUISystem> {
    ZarfUISystem Build();
};

struct ZarfUIViewsInitializationSystem {
    std::shared_ptr<IDialogViewProvider> dialogs;
    std::shared_ptr<IBasicDialogViewController> basicDialogViewController;
    std::shared_ptr<ISpinnerViewController> spinnerViewController;
};
struct ZarfUIViewsInitializationSystemBuilder final : SystemBuilder<ZarfUIViewsInitializationSystem, UIViewManager> {
    ZarfUIViewsInitializationSystem Build();
};

struct GlimvaleUISystem {
    std::shared_ptr<IUIController> uiController;
};
struct GlimvaleUISystemBuilder final : SystemBuilder<GlimvaleUISystem, UIViewManager, IFullScreenManager> {
    GlimvaleUISystem Build();
};
