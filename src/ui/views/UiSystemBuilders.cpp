#include "ui/UiSystemBuilders.h"

ZarfUISystem ZarfUISystemBuilder::Build() {
    return {std::static_pointer_cast<UIViewManager>(UIViewManager::Instance().shared_from_this())};
}

ZarfUIViewsInitializationSystem ZarfUIViewsInitializationSystemBuilder::Build() {
    return {std::make_shared<DialogViewProvider>()};
}

GlimvaleUISystem GlimvaleUISystemBuilder::Build() {
    auto& [viewManager, fullScreenManager] = needed;
    return {std::make_shared<UIController>(*viewManager, *fullScreenManager)};
}
