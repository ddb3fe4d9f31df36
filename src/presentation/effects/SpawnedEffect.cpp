#include "presentation/SpawnedEffect.h"

#include "presentation/EffectPool.h"
#include "runtime/FiberCtrl.h"

void SpawnedEffect::StartEffect(bool despawnOnExit, EffectParameters parameters) {
    onFinished = nullptr;  // may have been set after the last run had ended
    logic = std::make_shared<Fiber>();
    const auto started = logic;  // keeps the fiber, since the effect may end in its first step
    started->Start(AnimateAndDespawn(despawnOnExit, std::move(parameters)));
}

Routine SpawnedEffect::AnimateAndDespawn(bool despawnOnExit, EffectParameters parameters) {
    if (despawnOnExit) co_yield OnExit{[this] { EffectPool::Instance().DespawnEffect(*this); }};
    EffectStarted(parameters);
    co_yield AnimationLogic(parameters);
    EffectEnded();
    if (const Callback finished = onFinished) finished();
}

Routine SpawnedEffect::WaitUntilFinished() {
    while (logic && !logic->IsTerminated()) co_yield NextFrame{};
}

void SpawnedEffect::Terminate() {
    onFinished = nullptr;
    if (const auto running = logic; running && !IsDestroyed()) running->Terminate();
}

void SpawnedEffect::Despawned() {
    onFinished = nullptr;
    Fiber::TerminateIfAble(std::exchange(logic, nullptr));
}
