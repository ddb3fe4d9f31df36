#pragma once

#include <algorithm>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "runtime/FiberHelper.h"

// Plays the animators of a view side by side: those of its active objects, and those that say that they are there for
// the others too.
template <class Animator>
Routine RunAnimators(Handle<SceneObject> view, Routine (Animator::*animate)()) {
    std::vector<Routine> routines;
    std::vector<const TypeInfo*> played;
    for (Animator* animator : view->GetAllInTree<Animator>(true)) {
        const auto& component = dynamic_cast<const Component&>(*animator);
        if (!component.Owner().IsActive() && !animator->PlaysWhileSwitchedOff()) continue;
        if (!animator->SupportsMultiplePerView()) {
            if (std::ranges::find(played, &component.Type()) != played.end()) continue;
            played.push_back(&component.Type());
        }
        routines.push_back((animator->*animate)());
    }
    if (!routines.empty()) co_yield FiberHelper::RunParallel(std::move(routines));
}
