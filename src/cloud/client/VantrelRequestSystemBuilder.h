#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelRequest.h"

struct VantrelRequestSystem {
    std::shared_ptr<IVantrelRequest> vantrelRequest;
    std::shared_ptr<IRequestEvents> requestEvents;
};
class VantrelRequestSystemBuilder final : public SystemBuilder<VantrelRequestSystem, VantrelRequestConfiguration> {
public:
    using SystemBuilder::SystemBuilder;
    VantrelRequestSystem Build() override;
};
