#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "ui/ClientCheats.h"
#include "ui/UIViewManager.h"

struct ClientCheatsSystem {
    std::shared_ptr<ICheatsEnabled> cheatsEnabled;
    std::shared_ptr<ShowViewCheatButtonController> buttons;  // null for players
};
class ClientCheatsSystemBuilder final : public SystemBuilder<ClientCheatsSystem, IViewPresenter> {
public:
    using SystemBuilder::SystemBuilder;
    ClientCheatsSystem Build() override;
};
