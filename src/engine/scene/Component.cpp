#include "engine/scene/Component.h"

#include "engine/scene/Scene.h"
#include "engine/scene/SourceLine.h"

template const TypeInfo& TypeOf<Component>();

Component::~Component() = default;

void Component::SetEnabled(bool enabled) {
    if (isEnabled == enabled) return;
    isEnabled = enabled;
    if (owner) owner->Run(*this);
}

bool Component::IsActive() const { return isEnabled && owner && owner->IsActive(); }

void Component::End() {
    if (isCreated) GuardMoment(*this, "Destroyed", [this] { Destroyed(); });
    for (const auto& farewell : farewells) farewell();
    isRunning = false;
    if (isCreated) Scene::Current().hasEnded = true;
    life->name = fmt::format("{} ({})", owner ? owner->Name() : "", type->name);
    life->isOver = true;
}
