#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/scene/Component.h"
#include "levelplay/session/LevelSession.h"
#include "runtime/FiberRunner.h"

// A part of a level's screen. What it listens to, and what it does by itself, ends with the level: when the screen
// goes, when the next level begins, or when the part itself is destroyed.
class LevelComponent : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    void Initialize(LevelSession& newSession);
    void Destroy();  // may be called again

protected:
    virtual void LevelBegins() {}
    // Everything has stopped; the session is still there.
    virtual void LevelEnds() {}

    template <class E, class Handler>
    void On(E& event, Handler handler) {
        subscriptions.push_back(event.Subscribe(std::move(handler)));
    }
    // Adds a fiber that does one thing at a time, and is stepped once a frame: `Fiber& fiber = AddFiber();`
    Fiber& AddFiber();
    // Runs a routine beside all others.
    void Run(Routine routine, Place place = Place::current()) { routines.Run(std::move(routine), false, place); }
    // A part of this one, which shares its level.
    void Begin(LevelComponent& part);

    void Update() override;
    void Destroyed() override;

    LevelSession* session = nullptr;  // null between levels

private:
    std::vector<std::unique_ptr<Fiber>> fibers;
    FiberRunner routines{*this};
    std::vector<Subscription> subscriptions;
    std::vector<Handle<LevelComponent>> parts;
};
