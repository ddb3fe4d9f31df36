#pragma once

#include <memory>

#include "boot/Flow.h"
#include "boot/FlowStack.h"
#include "boot/FullScreenManager.h"
#include "levelplay/session/LevelServices.h"
#include "levels/IMainProgression.h"

class MainMapFlow;

// Makes the home of the game anew.
class IMainMapFlowFactory {
public:
    virtual ~IMainMapFlowFactory() = default;
    virtual std::shared_ptr<MainMapFlow> CreateMainMapFlow() const = 0;
};

// The ways into the game, for its queue of flows. Whatever runs on the flow stack ends when one of them begins: there
// is one home only.
class IFlowFactory {
public:
    virtual ~IFlowFactory() = default;
    // To the title, and from there to the map; new players come to the story first.
    virtual std::shared_ptr<Flow> CreateBootFlow() const = 0;
    // The story, and then the map.
    virtual std::shared_ptr<Flow> CreateStoryFlow() const = 0;
};

// The services that these flows need.
struct StartServices {
    std::shared_ptr<IFlowStack> flowStack;
    std::shared_ptr<IFullScreenManager> fullScreenManager;
    std::shared_ptr<const IMainMapFlowFactory> mainMapFlowFactory;
    std::shared_ptr<IMainProgression> progression;
    LevelServices levels;

    Routine ClearScreen() const;  // hides the present screen, so that the next one can begin
};

class FlowFactory final : public IFlowFactory {
public:
    explicit FlowFactory(StartServices services) : services(std::move(services)) {}
    std::shared_ptr<Flow> CreateBootFlow() const override;
    std::shared_ptr<Flow> CreateStoryFlow() const override;

private:
    StartServices services;
};
