/*
 * Turns each Emit into one GameEvent raised on onGameEvent, and builds the system around a new
 * manager.
 */
#include "boot/GameEventManager.h"

#include "boot/BuilderOf.h"
#include "boot/GameEventsSystemBuilder.h"

namespace {

class GameEventManager final : public IGameEventManager {
public:
    void Emit(GameEventType type, AnyReference context, int value) override {
        // GameEvent takes value before context, unlike the parameters.
        onGameEvent.Raise(GameEvent{type, value, context});
    }
};

}  // namespace

GameEventsSystem GameEventsSystemBuilder::Build() { return {std::make_shared<GameEventManager>()}; }
template BuilderInfo BuilderOf<GameEventsSystemBuilder>();
