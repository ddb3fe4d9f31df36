#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelRequest.h"

struct VantrelRequestSystem {
    std::shared_ptr<IVantrelRequest> vantrelRequest;
    std::shared_ptr<IRequestEvents> requestEvents;
};
struct VantrelRequestSystemBuilder final : SystemBuilder<VantrelRequestSystem, VantrelRequestConfiguration> {
    VantrelRequestSystem Build();
};
