#pragma once

#include "base/Vectors.h"
#include "runtime/Routine.h"

class LevelSession;

// What the aftermath needs of the picture of the ball queue.
class IBallQueueView {
public:
    virtual ~IBallQueueView() = default;
    virtual vec3 QueueSlotPosition() const = 0;
    virtual int Layer() const = 0;
    virtual void UpdateLabel() = 0;
    virtual Routine HighlightBoxAnimation(bool good) = 0;
};

// Pays out what is left when a level is won. Both run side by side; the view may be null.
namespace AfterMath {

int Worth(LevelSession& session);  // the points that both will bring
// Run sends up every remaining ball, which pops for points. If the last move has touched death, the balls only splash.
Routine Run(LevelSession* session, IBallQueueView* view);
// Every piece falls off the board.
Routine DetachRemainingPieces(LevelSession* session);

}  // namespace AfterMath
