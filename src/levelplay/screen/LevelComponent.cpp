#include "levelplay/screen/LevelComponent.h"

void LevelComponent::Initialize(LevelSession& newSession) {
    Destroy();
    session = &newSession;
    LevelBegins();
}

void LevelComponent::Destroy() {
    if (!session) return;
    subscriptions.clear();
    for (const auto& fiber : fibers) fiber->Terminate();
    routines.Terminate();
    for (const auto& part : std::exchange(parts, {})) {
        if (part) part->Destroy();
    }
    LevelEnds();
    session = nullptr;
}

Fiber& LevelComponent::AddFiber() { return *fibers.emplace_back(std::make_unique<Fiber>(*this)); }

void LevelComponent::Begin(LevelComponent& part) {
    parts.emplace_back(&part);
    part.Initialize(*session);
}

void LevelComponent::Update() {
    for (const auto& fiber : fibers) fiber->Step();
    routines.Step();
}

// Other parts of the screen may be destroyed already, so no exit handler of a fiber is called here.
void LevelComponent::Destroyed() {
    subscriptions.clear();
    session = nullptr;
}
