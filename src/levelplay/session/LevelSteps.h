#pragma once

#include <functional>
#include <string>

#include "engine/scene/Handle.h"
#include "runtime/Routine.h"

class GameView;

// How the player left the view that tells the goal of a level, and offers a gift for it.
enum class ObjectiveResult : int { FreebieBought = 0, FreebieFromAd = 1, NoFreeBeeObtained = 2 };

// What others add to the course of a level: the screen runs each of these to its end, in this order. Whoever brings
// such a thing to the game sets its step; a step that nobody has set is passed over.
struct LevelSteps {
    using Step = std::function<Routine(Handle<GameView> screen)>;

    // These come between the look at the whole board and the first shot. The player can do nothing until the boosters
    // are done. `useBooster` runs for each booster that a run of wins brings or that was chosen before the level, and
    // for each that is chosen while it is played.
    std::function<Routine(std::string item, Handle<GameView> screen)> useBooster;
    // These two are left out in a level with a lesson.
    std::function<Routine(Handle<GameView> screen, EnumeratorResult<ObjectiveResult> result)> objective;
    std::function<Routine(Handle<GameView> screen, bool wasBought)> gift;

    // The celebration comes when all cats have landed and everything is paid out, before the result.
    Step celebration;
};
