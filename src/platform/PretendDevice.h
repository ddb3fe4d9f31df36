// A device as a test describes it.
#pragma once

#include "platform/SystemInfo.h"

struct PretendDevice final : ISystemInfo {
    explicit PretendDevice(DeviceFacts facts = {}) : facts(std::move(facts)) {}

    DeviceFacts facts;
    const DeviceFacts& Facts() const override { return facts; }
};
