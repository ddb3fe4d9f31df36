#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "levelplay/board/ResolveState.h"

class LevelSession;

// What hangs on nothing falls down: it leaves the board at once, and is gone when it has arrived.
class Floaters {
public:
    // Where falling pieces land, in the world. The level screen sets it.
    static inline std::function<vec3()> FloorWorldPositionFunction;
    // Changes the place and the angle on the way: (progress, place, angle) to both.
    using TransformRule = std::function<vec4(float, vec3, float)>;

    static Routine Resolve(LevelSession* session, std::shared_ptr<ResolveState> state);
    // Lets these tiles fall without checking whether they hang on something.
    static Routine ResolveTileList(LevelSession* session, std::shared_ptr<ResolveState> state, std::vector<int> tiles);
    static Routine AnimateFallingPiece(TWPiece* piece, Handle<SceneObject> effectRoot, TransformRule rule = {});

private:
    static void LetFall(LevelSession& session, ResolveState& state, const std::vector<int>& tiles,
                        std::vector<TWPiece*>& detached);
};
