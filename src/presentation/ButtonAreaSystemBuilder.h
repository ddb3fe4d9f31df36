#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"
#include "presentation/ButtonArea.h"
#include "ui/UIController.h"

struct ButtonAreaSystem {
    std::shared_ptr<IButtonAreaModel> model;
    std::shared_ptr<IButtonAreaController> controller;
};
struct ButtonAreaSystemBuilder final : SystemBuilder<ButtonAreaSystem, IUIController, IConfigurationManager> {
    ButtonAreaSystem Build();
};
