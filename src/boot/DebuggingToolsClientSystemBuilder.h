#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "runtime/DateHelper.h"

struct DebuggingToolsClientSystem {
    std::shared_ptr<IVantrelDateTime> vantrelDateTime;
};
struct DebuggingToolsClientSystemBuilder final : SystemBuilder<DebuggingToolsClientSystem> {
    DebuggingToolsClientSystem Build();
};
