#include "map/MapFlow.h"

#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "map/MapSystemBuilder.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"

namespace {

// Tells all plug-ins. If one fails, the map still comes or goes.
template <class Tell>
void TellPlugins(const MapFacade& facade, Tell tell) {
    for (const auto& plugin : std::vector(facade.mapPlugins)) {
        try {
            tell(*plugin);
        } catch (const std::exception& error) {
            Log::Error("a plugin of the map has failed: {}", error.what());
        }
    }
}

}  // namespace

MapSystem MapSystemBuilder::Build() {
    const auto& [fullScreenManager, flowStack, lifeCycle] = needed;
    return {std::make_shared<MapFacade>(
        MapFacade{.fullScreenManager = fullScreenManager, .flowStack = flowStack, .lifeCycle = lifeCycle})};
}
template BuilderInfo BuilderOf<MapSystemBuilder>();

MapFlow::MapFlow(MapIdentifier map, std::shared_ptr<MapFacade> newFacade)
    : facade(std::move(newFacade)), content(map, facade->streamerCollection) {
    dotClicked = content.DotClicked.Subscribe([this](MapDotBase& dot) { DotClicked(dot); });
}

Routine MapFlow::Run() {
    runningLoop = true;  // set first, because the flow may be ended while its screen still comes
    co_yield facade->fullScreenManager->Push(std::static_pointer_cast<MapFlow>(shared_from_this()));
    while (runningLoop) co_yield NextFrame{};
    co_yield facade->fullScreenManager->Pop();
}

// ---- The screen

Routine MapFlow::ScreenAcquired() {
    isScreenReady = false;
    content.CreateViews(*this, MaxAvailableLevel());
    content.JumpToDot(GetFarthestUnlockedDotIndex());
    TellPlugins(*facade, [this](IMapPlugin& plugin) { plugin.ViewsCreated(content, *this); });
    if (facade->lifeCycle)
        resumed =
            facade->lifeCycle->applicationWillEnterForeground.Subscribe([this] { OnApplicationWillEnterForeground(); });
    return AfterScreenAcquired();
}

void MapFlow::ScreenLost() {
    resumed = {};
    isScreenReady = false;
    popupSequenceFiber->Terminate();
    AfterScreenLost();
    TellPlugins(*facade, [this](IMapPlugin& plugin) { plugin.ViewsDestroyed(content); });
    content.DestroyViews();
}

// ---- Dots

void MapFlow::DotClicked(const MapDotBase& dot) {
    if (IsLevelDotPlayable(dot.LevelId()) && facade->flowStack->Top().get() == this) StartFlowForDot(dot.LevelId());
}

bool MapFlow::StartFlowForDot(int dotIndex) {
    const auto flow = CreateFlowForDot(dotIndex);
    if (flow) facade->flowStack->Push(flow);
    return flow != nullptr;
}

// ---- What waits for the player

void MapFlow::Enter(std::shared_ptr<IFlow> previousFlow) {
    const auto* previous = dynamic_cast<const INextMapDot*>(previousFlow.get());
    const int next = previous && previous->NextDotIndexToOpen() > 0 ? previous->NextDotIndexToOpen() : -1;
    // A gate lies over the map without taking its screen.
    if (next > 0 && facade->fullScreenManager->Top().get() == this) isScreenReady = true;
    if (!IsSequenceRunning()) popupSequenceFiber->Start(StartSequence(next));
}

Routine MapFlow::StartSequence(int dotToOpen) {
    co_yield ::OnExit{[this] { isWaitingForScreen = false; }};
    isWaitingForScreen = true;
    while (!isScreenReady) co_yield NextFrame{};
    isWaitingForScreen = false;
    co_yield PreAvatarProgression.InvokeAll(dotToOpen);
    co_yield PostPlayFlowSequence(dotToOpen);
    isScreenReady = false;  // if the view before a level is only closed again, no new sequence begins
}

bool MapFlow::IsMapIdle() const {
    return runningLoop && !IsSequenceRunning() && facade->flowStack->Top().get() == this &&
           facade->fullScreenManager->Top().get() == this;
}

void MapFlow::RunPostPlayFlowSequence() {
    if (!IsSequenceRunning()) popupSequenceFiber->Start(PostPlayFlowSequence(-1));
}

Routine MapFlow::AnimateAvatarProgressIfAny() {
    const HeldInput held;
    const int farthest = GetFarthestUnlockedDotIndex();
    co_yield FiberHelper::RunParallel({content.PanToDot(farthest, 0.2f), content.Avatars().AnimateProgressIfAny()});
    co_yield AvatarProgressedToDotIndex.InvokeAll(farthest);
}
