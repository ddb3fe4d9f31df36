// For tests: what live events know of the game, with a player of the level that they set.
#pragma once

#include "base/Errors.h"
#include "liveops/features/PuzzleGame.h"

struct PretendPlayer final : PuzzleGame::IPuzzleGame, PuzzleGame::IPlayerState {
    const IPlayerState& PlayerState() const override { return *this; }
    IDialogViewProvider& DialogViews() override { Fail("nobody is asked"); }
    PuzzleGame::IUserSettings& UserSettings() override { Fail("the settings aren't asked for"); }
    int FarthestUnlockedLevelIndex() const override { return level - 1; }
    int FarthestUnlockedLevelHumanNumber() const override { return level; }
    int FarthestCompletedLevelHumanNumber() const override { return isAtGate ? level : level - 1; }
    bool IsPayingUser() const override { return false; }
    bool IsVIP() const override { return false; }
    int Lives() const override { return 5; }

    int level = 20;
    bool isAtGate = false;  // behind that level
};
