// For tests of what follows levels: an attempt that says how it went, and a flow that plays nothing.
#pragma once

#include "levelplay/flow/ICorePlayFlow.h"

struct PretendAttempt : ILevelAttempt {
    explicit PretendAttempt(LevelProxy level, LevelEndState end = LevelEndState::Undetermined, int moves = 0,
                            bool wasWonBefore = false)
        : level(std::move(level)), end(end), wasWonBefore(wasWonBefore) {
        stats.MovesUsed = moves;
    }
    std::shared_ptr<ILevelSessionRunner> LevelSession() const override { return nullptr; }
    const LevelProxy& Level() const override { return level; }
    std::shared_ptr<IPlayLevel> GameImplementation() const override { return game; }
    const PlayedLevelResult& Stats() const override { return stats; }
    double SecondsPlayed() const override { return 1; }
    int NumberOfContinuesUsed() const override { return 0; }
    int LevelSeed() const override { return 0; }
    LevelEndState FinalEndState() const override { return end; }
    bool WasCompletedBefore() const override { return wasWonBefore; }

    LevelProxy level;
    LevelEndState end;
    bool wasWonBefore;
    PlayedLevelResult stats;
    std::shared_ptr<IPlayLevel> game;  // null where nobody asks for it
};

struct PretendPlayFlow final : ICorePlayFlow {
    explicit PretendPlayFlow(LevelProxy level = LevelProxy::Invalid) : level(std::move(level)) {}
    Routine Run() override { return {}; }
    Routine ScreenAcquired() override { return {}; }
    void ScreenLost() override {}
    const LevelProxy& Level() const override { return level; }
    std::shared_ptr<IPlayLevel> GameImplementation() const override { return nullptr; }
    std::shared_ptr<IPlayFlowContext> PlayFlowContext() const override { return nullptr; }
    Routine EnsureGameScreen() override { return {}; }
    PostLevelPlayedAction FinalPostLevelAction() const override { return PostLevelPlayedAction::Exit; }
    std::shared_ptr<ILevelAttempt> FinalLevelAttempt() const override { return last; }

    LevelProxy level;
    std::shared_ptr<ILevelAttempt> last;
};
