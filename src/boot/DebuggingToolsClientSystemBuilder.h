#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "runtime/DateHelper.h"

struct DebuggingToolsClientSystem {
    std::shared_ptr<IVantrelDateTime> vantrelDateTime;
};
class DebuggingToolsClientSystemBuilder final : public SystemBuilder<DebuggingToolsClientSystem> {
public:
    using SystemBuilder::SystemBuilder;
    DebuggingToolsClientSystem Build() override;
};
