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
class FacebookSystemBuilder final
    : public SystemBuilder<FacebookSystem, IVantrelRequest, ISocialNetwork, IConstantsProvider> {
public:
    using SystemBuilder::SystemBuilder;
    FacebookSystem Build() override;
};
