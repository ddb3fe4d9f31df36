#pragma once

#include <memory>
#include <vector>

#include "boot/FlowStack.h"
#include "boot/FullScreenManager.h"
#include "map/MapContentController.h"

class IApplicationLifeCycleEvents;
class MapFlow;

// A flow that the map started, and that may want another dot to open when it has ended.
class INextMapDot {
public:
    virtual ~INextMapDot() = default;
    virtual int NextDotIndexToOpen() const = 0;  // above 0; other values mean that no dot opens
};

// Adds something to maps: hears when their views are there, and before they go.
class IMapPlugin {
public:
    virtual ~IMapPlugin() = default;
    virtual void ViewsCreated(MapContentController& content, MapFlow& flow) = 0;
    virtual void ViewsDestroyed(MapContentController& content) = 0;
};

// Others whom the player competes with on the main map, each with the dot where he stands.
class IMapRivals {
public:
    virtual ~IMapRivals() = default;
    virtual std::vector<std::pair<CloudUser, int>> GetRivals() const = 0;
};

// What all maps share.
struct MapFacade {
    std::shared_ptr<IFullScreenManager> fullScreenManager;
    std::shared_ptr<IFlowStack> flowStack;
    std::shared_ptr<IApplicationLifeCycleEvents> lifeCycle;  // may be null
    std::shared_ptr<IMapStreamerCollection> streamerCollection =
        std::make_shared<MapStreamerCollection>();  // and themes
    std::vector<std::shared_ptr<IMapPlugin>> mapPlugins;
    std::vector<std::shared_ptr<IMapRivals>> rivals;
};

// A map on the screen. It lies on the flow stack, starts the flow of a dot that is tapped, and when that has ended, or
// the map has just come, runs what waits for the player there. Views exist only while it has the screen.
class MapFlow : public INotifiedFlow,
                public IFullScreenOwner,
                public SagaAvatarController::IAvatarInfoProvider,
                public std::enable_shared_from_this<MapFlow> {
public:
    MapFlow(MapIdentifier map, std::shared_ptr<MapFacade> facade);

    MapContentController& MapContent() { return content; }
    HookList<int> AvatarProgressedToDotIndex;  // run when the faces have reached their places, with the farthest dot
    HookList<int> PreAvatarProgression;        // run before everything else, with the dot to open or -1

    virtual bool IsLevelDotPlayable(int dotIndex) const { return GetFarthestUnlockedDotIndex() >= dotIndex; }
    virtual int GetFarthestUnlockedDotIndex() const = 0;
    bool StartFlowForDot(int dotIndex);  // false when there is nothing behind the dot
    void EndThisFlow() { runningLoop = false; }

    // Whether no sequence runs on this map, nothing lies above it, and it isn't closing. A sequence that only waits for
    // the screen doesn't count.
    bool IsMapIdle() const;
    bool IsSequenceRunning() const { return !popupSequenceFiber->IsTerminated() && !isWaitingForScreen; }
    void RunPostPlayFlowSequence();  // does nothing while it is running already
    Routine AnimateAvatarProgressIfAny();

    Routine Run() override;
    // Ended here, since its routines would keep this object alive.
    void OnExit() override { popupSequenceFiber->Terminate(); }
    void Enter(std::shared_ptr<IFlow> previousFlow) override;
    void Leave(std::shared_ptr<IFlow>) override {}
    Routine ScreenAcquired() override;
    void ScreenLost() override;
    void ScreenReady() override { isScreenReady = true; }

    int GetProgressMarkerDotIndex() const override { return GetFarthestUnlockedDotIndex(); }

protected:
    virtual std::optional<int> MaxAvailableLevel() const { return {}; }  // set when the map ends before its last level
    virtual std::shared_ptr<IFlow> CreateFlowForDot(int dotIndex) = 0;   // or null
    virtual Routine PostPlayFlowSequence(int dotToOpen) = 0;             // or -1
    virtual Routine AfterScreenAcquired() = 0;
    virtual void AfterScreenLost() = 0;
    virtual void OnApplicationWillEnterForeground() {}

    std::shared_ptr<MapFacade> facade;

private:
    void DotClicked(const MapDotBase& dot);
    Routine StartSequence(int dotToOpen);

    MapContentController content;
    std::shared_ptr<Fiber> popupSequenceFiber = std::make_shared<Fiber>();
    bool runningLoop = false, isScreenReady = false, isWaitingForScreen = false;
    Subscription dotClicked, resumed;
};
