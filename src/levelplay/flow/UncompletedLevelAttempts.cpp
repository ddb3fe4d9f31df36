#include "levelplay/flow/UncompletedLevelAttempts.h"

#include <algorithm>

UncompletedLevelAttempts::UncompletedLevelAttempts(IPlayFlowEvents& playFlows, IApplicationLifeCycleEvents& lifeCycle,
                                                   std::shared_ptr<ICrashReporter> crashes)
    : crashes(std::move(crashes)) {
    playFlowCreated =
        playFlows.PlayFlowCreated.Subscribe([this](std::shared_ptr<ICorePlayFlow> flow) { Follow(*flow); });
    bootCompleted = lifeCycle.bootCompleted.Subscribe([this] { BootCompleted(); });
    if (data.IsInitialized) return;
    data.IsInitialized = data.LevelAttemptEnded = true;
    storage.Save(data);
}

void UncompletedLevelAttempts::Register(std::shared_ptr<IUncompletedLevelAttemptsObserver> observer) {
    if (std::ranges::find(observers, observer) == observers.end()) observers.push_back(std::move(observer));
}

void UncompletedLevelAttempts::Follow(ICorePlayFlow& flow) {
    flow.LevelStartedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) -> Routine {
        hasShot = false;
        movesUsed =
            attempt->GameImplementation()->MovesUsed.Subscribe([this, attempt = std::weak_ptr(attempt)](int moves) {
                const auto played = attempt.lock();
                if (moves > 0 && played && !std::exchange(hasShot, true)) Open(*played);
            });
        return {};
    });
    flow.LevelWon.SubscribeForever([this](const std::shared_ptr<ILevelAttempt>&) { Close(true); });
    flow.LevelEndedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) -> Routine {
        if (!attempt->Completed()) Close(false);
        return {};
    });
}

void UncompletedLevelAttempts::Open(const ILevelAttempt& attempt) {
    const auto session = attempt.LevelSession();
    data.LevelAttemptEnded = false;
    data.ConsumesNormalLives = session->PlayFlow()->PlayFlowContext()->ConsumesNormalLives();
    data.LevelSessionId = session->SessionId();
    data.LevelHumanNumber = attempt.Level().HumanNumber();
    data.LevelAttemptTimeStamp = DateTime::UtcNow();
    ++data.LevelAttemptCount;
    storage.Save(data);
}

void UncompletedLevelAttempts::Close(bool wasCompleted) {
    movesUsed = {};
    data.LevelAttemptEnded = true;
    if (wasCompleted && !hasShot) ++data.LevelAttemptCount;
    LevelAttemptEnded.Raise(data.LevelAttemptCount);
    if (wasCompleted) data.LevelAttemptCount = 0;
    storage.Save(data);
}

// An attempt that a crash has interrupted doesn't count as abandoned.
void UncompletedLevelAttempts::BootCompleted() {
    if (data.LevelAttemptEnded || crashes->DidCrashInLastSession()) return;
    for (const auto& observer : std::vector(observers)) observer->HandleUncompletedLevelAttempt(data);
    Close(false);
}
