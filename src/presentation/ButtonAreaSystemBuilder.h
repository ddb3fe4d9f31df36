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
class ButtonAreaSystemBuilder final : public SystemBuilder<ButtonAreaSystem, IUIController, IConfigurationManager> {
public:
    using SystemBuilder::SystemBuilder;
    ButtonAreaSystem Build() override;
};
