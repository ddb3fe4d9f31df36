#pragma once

#include "liveops/mapevents/FindTheDifference.h"
#include "liveops/mapevents/difference/FindTheDifferenceGameView.h"

// Plays all puzzles of the running instance, one after the other. Whoever loses one begins with the first again.
class FindTheDifferenceMapFlow final : public virtual IFlow,
                                       public IFullScreenOwner,
                                       public std::enable_shared_from_this<FindTheDifferenceMapFlow> {
public:
    FindTheDifferenceMapFlow(std::shared_ptr<FindTheDifferenceManager> manager,
                             std::shared_ptr<IFullScreenManager> screen)
        : manager(std::move(manager)), screen(std::move(screen)) {}

    Routine Run() override;
    Routine ScreenAcquired() override;
    void ScreenLost() override;

private:
    std::shared_ptr<FindTheDifferenceManager> manager;
    std::shared_ptr<IFullScreenManager> screen;
    FindTheDifferenceGameView::FindTheDifferenceGameViewParams puzzle;
};
