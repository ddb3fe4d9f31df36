// For tests: lives that never run out.
#pragma once

#include <algorithm>

#include "inventory/ILivesManager.h"

struct PretendLives : ILivesManager {
    int maximum = 5, secondsOfUnlimited = 0, secondsToNext = 0;
    int LifeRegenerationMaxCount() const override { return maximum; }
    int GetTimeLeftForInfiniteLives() const override { return secondsOfUnlimited; }
    void ChangeMaxLives(int count) override { maximum = std::max(count, 5); }

    int GetRegenerationTimeLeft(InventoryItem) const override { return secondsToNext; }
    bool IsOutOfLives() const override { return false; }
    void UseLifeIfNotUnlimited(const std::string&) override {}
    void FillAllLives(std::optional<std::string>) override {}
    void SetLoggedIn(bool) override {}
};
