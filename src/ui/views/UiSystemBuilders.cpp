#include "ui/UiSystemBuilders.h"

ZarfUISystem ZarfUISystemBuilder::Build() {
    const auto manager = std::static_pointer_cast<UIViewManager>(UIViewManager::Instance().shared_from_this());
    return {manager, manager};
}

ZarfUIViewsInitializationSystem ZarfUIViewsInitializationSystemBuilder::Build() {
    const auto dialogs = std::make_shared<DialogViewProvider>();
    return {dialogs, dialogs, dialogs};
}

GlimvaleUISystem GlimvaleUISystemBuilder::Build() {
    auto& [viewManager, fullScreenManager] = needed;
    return {std::make_shared<UIController>(*viewManager, *fullScreenManager)};
}
