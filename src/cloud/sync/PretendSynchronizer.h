// Takes the entries of the modules, for tests that run them themselves.
#pragma once

#include "cloud/sync/CloudSynchronizable.h"

struct PretendSynchronizer final : ICloudSynchronizer {
    std::vector<std::shared_ptr<ICloudSynchronizable>> entries;

    void RegisterCloudSynchronizable(std::shared_ptr<ICloudSynchronizable> added, int) override {
        entries.push_back(std::move(added));
    }
    Routine Synchronize(EnumeratorResult<bool>, bool) override { co_return; }
};
