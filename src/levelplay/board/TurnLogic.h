#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Event.h"
#include "levelplay/board/GameBoard.h"
#include "levelplay/board/LogicModule.h"
#include "runtime/FiberRunner.h"

class LevelSession;
class ResolveState;

// A straight way of a ball over the board.
struct AimRay {
    vec2 origin, direction;
};

// Runs a turn: from the shot until the board is quiet again. It sets the order of everything in between, and tells the
// rest of the game about it. Whether the level goes on is the session's affair.
class TurnLogic {
public:
    // The flight of one ball.
    struct Shot {
        void Calculate(GameBoard& board, AimRay ray);
        float Length() const;

        vec2 origin{0};
        std::vector<vec2> collisionPoints;  // the points where the ball turns, and the one where it ends
        std::vector<Tile> bounces;          // the bumper that turned it there, or Invalid
        Tile hitTile;                       // where it ended; Invalid when it touched nothing
    };
    struct PointsSummary {
        void Add(int points, vec2 place);

        int totalPoints = 0;  // before they are multiplied
        int multiplier = 1;
        vec2 min{0}, max{0};  // around the pieces that gave them; both zero without any
    };

    explicit TurnLogic(LevelSession& session);
    ~TurnLogic();

    void SetBoard(GameBoard& value) { board = &value; }
    GameBoard& Board() const { return *board; }
    int StreakMultiplier = 1;  // multiplies the points of the next shot, and of what falls after the last one
    PointsSummary PointsThisTurn;

    void Initialize();  // once the board is built
    void Shoot(std::vector<AimRay> rays, Callback finished);
    void Destroy();
    // The turn can be over while loose pieces still fall and squids are still in the air.
    bool FloatersAreAnimating() const { return !floatersLogic.IsDone(); }
    bool PiecesAreMoving() const;
    int PointsToCome() const;  // of what is still falling
    std::shared_ptr<ResolveState> CreateResolveStateForAftermath();

    // The events of a turn, in their order. PieceCleared comes when a piece has gone, with its points before they are
    // multiplied.
    Event<const std::vector<Shot>&, ResolveState&> ShotFired;
    Event<TWPiece&, Callback> ShotMovementStarted;  // calling the callback takes the ball out of the air
    Event<TWPiece&> ShotMovementEnded, PieceDiscarded;
    Event<> HitsMarked;
    Event<TWPiece&, int, const HitMark&> PieceCleared;
    Event<TWPiece&> PieceReplaced;  // by another one in its place, like ice that cracks
    Event<TurnLogic&> ResolveCompleted;
    Event<> TurnCompleted;

    // Lets others move a ball from point to point. Without a routine it flies straight on.
    using MovementFunction = std::function<Routine(int segment, TWPiece& piece, vec3 from, vec3 to, float speed)>;
    MovementFunction CustomPieceMovement;
    // Runs after the board has panned to its lowest row; the turn waits for it.
    std::function<Routine()> PanningToBottomCompleted;

private:
    Routine ResolveShoot(std::vector<AimRay> rays, Callback finished);
    Routine AnimateShots(PieceId id, std::vector<Shot> shots, std::shared_ptr<ResolveState> state);
    Routine AnimateShot(Shot shot, PieceId id, std::shared_ptr<ResolveState> state, float speed);
    void OptimizedAddForcesToBubbleWobble(Tile tile, const SceneObject* pushing);
    int HitClusters(ResolveState& state);
    std::shared_ptr<ResolveState> MakeResolveState();
    void HandlePieceRemovedByResolver(const ResolveState& state, TWPiece& piece, int points, const HitMark& hit);

    LevelSession& session;
    GameBoard* board = nullptr;
    std::vector<std::unique_ptr<LogicModule>> logicModules;
    std::vector<std::weak_ptr<ResolveState>> states;  // also of turns whose pieces still fall
    const ResolveState* turn = nullptr;               // the state whose points count for PointsThisTurn
    std::shared_ptr<Fiber> resolveFiber = std::make_shared<Fiber>();
    FiberRunner floatersLogic;
};
