#include "ui/UiSystemBuilders.h"

ZarfUISystem ZarfUISystemBuilder::Build() {
    return {std::static_pointer_cast<UIViewManager>(UIViewManager::Instance().shared_from_this())};
}

ZarfUIViewsInitializationSystem ZarfUIViewsInitializationSystemBuilder::Build() {
    const auto dialogs = std::make_shared<DialogViewProvider>();
    return {dialogs, dialogs, dialogs};
}

GlimvaleUISystem GlimvaleUISystemBuilder::Build() {
    auto& [viewManager, fullScreenManager] = needed;
    return {std::make_shared<UIController>(*viewManager, *fullScreenManager)};
}
