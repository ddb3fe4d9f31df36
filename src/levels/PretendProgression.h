// How far the player has come, as a test tells.
#pragma once

#include "levels/IMainProgression.h"

struct PretendProgression final : IMainProgression {
    int level = 12;
    int GetFarthestUnlockedLevelHumanNumber() const override { return level; }
    int GetFarthestUnlockedLevelIndex() const override { return level - 1; }

    int MaxAvailableLevel() const override { return 99; }
    int GetHumanNumberFromLevelIndex(int index) const override { return index + 1; }
    int MaxAvailableLevelHumanNumber() const override { return 100; }
    LevelProxy GetFarthestCompletedLevelProxy() const override { return LevelProxy::Invalid; }
    int GetFarthestCompletedLevelIndex() const override { return level - 2; }
    int GetFarthestCompletedLevelHumanNumber() const override { return level - 1; }
    LevelProxy GetFarthestUnlockedLevelProxy() const override { return LevelProxy::Invalid; }
    std::shared_ptr<MainLevelDatabase> GetDatabase() const override { return nullptr; }
    int GetNumberOfStarsInLevel(int) const override { return 0; }
    bool AreAllWon() const override { return false; }
    int GetFarthestLevelWithoutAllStars() const override { return level - 1; }
    std::shared_ptr<ILevelAccomplishment> GetLevelData(bool, const LevelProxy&) override { return nullptr; }
    void SaveLevelAccomplishments(const LevelProxy&, int) override {}
    void Save() override {}
    void SetGateManager(std::weak_ptr<IGateManager>) override {}
    void Developer_CompleteLevels(int, int, bool) override {}
};
