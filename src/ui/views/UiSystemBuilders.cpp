#include "ui/UiSystemBuilders.h"

#include "boot/BuilderOf.h"
#include "ui/ClientCheatsSystemBuilder.h"

ZarfUISystem ZarfUISystemBuilder::Build() {
    const auto manager = std::static_pointer_cast<UIViewManager>(UIViewManager::Instance().shared_from_this());
    return {manager, manager};
}
template BuilderInfo BuilderOf<ZarfUISystemBuilder>();

ZarfUIViewsInitializationSystem ZarfUIViewsInitializationSystemBuilder::Build() {
    const auto dialogs = std::make_shared<DialogViewProvider>();
    return {dialogs, dialogs, dialogs};
}
template BuilderInfo BuilderOf<ZarfUIViewsInitializationSystemBuilder>();

GlimvaleUISystem GlimvaleUISystemBuilder::Build() {
    auto& [viewManager, fullScreenManager] = needed;
    return {std::make_shared<UIController>(*viewManager, *fullScreenManager)};
}
template BuilderInfo BuilderOf<GlimvaleUISystemBuilder>();

ClientCheatsSystem ClientCheatsSystemBuilder::Build() {
    const auto& [views] = needed;
    const auto cheats = std::make_shared<CheatsEnabled>();
    return {cheats, cheats->AreCheatsEnabled() ? std::make_shared<ShowViewCheatButtonController>(views) : nullptr};
}
template BuilderInfo BuilderOf<ClientCheatsSystemBuilder>();
