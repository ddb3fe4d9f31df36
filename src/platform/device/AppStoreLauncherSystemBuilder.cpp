#include "platform/AppStoreLauncherSystemBuilder.h"

#include "boot/BuilderOf.h"

AppStoreLauncherSystem AppStoreLauncherSystemBuilder::Build() {
    const auto& [constants] = needed;
    return {std::make_shared<StorePage>(constants->GetConstantValue("STORE_PAGE"),
                                        constants->GetConstantValue("STORE_GAMES"))};
}
template BuilderInfo BuilderOf<AppStoreLauncherSystemBuilder>();
