#pragma once

#include "levelplay/board/TurnLogic.h"

class GameView;

// What is seen and heard of each shot: the bubbles that pop, their points, and the praise for them.
class ShotFeedback {
public:
    explicit ShotFeedback(GameView& screen);

    bool showsPoints = true;

private:
    void PieceCleared(TWPiece& piece, int points, const HitMark& hit) const;
    void ShowTurnSummary(const TurnLogic& turn) const;
    vec3 WithinSides(vec3 place, float halfWidth) const;

    GameView& screen;
    std::vector<Subscription> subscriptions;
};
