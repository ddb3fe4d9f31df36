#pragma once

#include <memory>

#include "accounts/SocialGraph.h"
#include "accounts/SocialNetwork.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelRequest.h"

struct FacebookSystem {
    std::shared_ptr<ISocialGraph> socialGraph;
};
struct FacebookSystemBuilder final
    : SystemBuilder<FacebookSystem, IVantrelRequest, ISocialNetwork, IConstantsProvider> {
    FacebookSystem Build();
};
