#pragma once

#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/flow/PlayLevelImplementationFactory.h"

class ILivesManager;

// Makes the road of each level, and tells everybody of it before its creator gets it.
class PlayFlowFactory final : public IPlayFlowFactory {
public:
    // If `lives` is null, nobody ever runs out of them.
    PlayFlowFactory(std::shared_ptr<IFullScreenManager> fullScreenManager,
                    std::shared_ptr<IPlayLevelImplementationFactory> games, std::shared_ptr<ILivesManager> lives,
                    std::shared_ptr<IPlayFlowEvents> events)
        : fullScreenManager(std::move(fullScreenManager)),
          games(std::move(games)),
          lives(std::move(lives)),
          events(std::move(events)) {}

    std::shared_ptr<ICorePlayFlow> CreateCorePlayFlow(LevelProxy level,
                                                      std::shared_ptr<IPlayFlowContext> context) override;

private:
    std::shared_ptr<IFullScreenManager> fullScreenManager;
    std::shared_ptr<IPlayLevelImplementationFactory> games;
    std::shared_ptr<ILivesManager> lives;
    std::shared_ptr<IPlayFlowEvents> events;
};
