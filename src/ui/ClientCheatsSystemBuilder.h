#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "ui/ClientCheats.h"
#include "ui/UIViewManager.h"

struct ClientCheatsSystem {
    std::shared_ptr<ICheatsEnabled> cheatsEnabled;
    std::shared_ptr<ShowViewCheatButtonController> buttons;  // null for players
};
struct ClientCheatsSystemBuilder final : SystemBuilder<ClientCheatsSystem, IViewPresenter> {
    ClientCheatsSystem Build();
};
