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
class ZarfUISystemBuilder final : public SystemBuilder<ZarfUISystem> {
public:
    using SystemBuilder::SystemBuilder;
    ZarfUISystem Build() override;
};

struct ZarfUIViewsInitializationSystem {
    std::shared_ptr<IDialogViewProvider> dialogs;
    std::shared_ptr<IBasicDialogViewController> basicDialogViewController;
    std::shared_ptr<ISpinnerViewController> spinnerViewController;
};
class ZarfUIViewsInitializationSystemBuilder final
    : public SystemBuilder<ZarfUIViewsInitializationSystem, UIViewManager> {
public:
    using SystemBuilder::SystemBuilder;
    ZarfUIViewsInitializationSystem Build() override;
};

struct GlimvaleUISystem {
    std::shared_ptr<IUIController> uiController;
};
class GlimvaleUISystemBuilder final : public SystemBuilder<GlimvaleUISystem, UIViewManager, IFullScreenManager> {
public:
    using SystemBuilder::SystemBuilder;
    GlimvaleUISystem Build() override;
};
