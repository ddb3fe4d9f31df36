#pragma once

#include <string>
#include <vector>

#include "levelplay/session/LevelRun.h"

// Plays a level as a calm player does: looks at every tile that a ball can reach, with the ball in the cannon and with
// the next one, and takes the shot that does the most at once. It sees what is on the screen and nothing else.
class Player {
public:
    explicit Player(LevelRun& run) : run(run) {}
    virtual ~Player() = default;

    // One shot, after a swap where that is better. False when there is none.
    virtual bool Play();

protected:
    struct Aim {
        float degrees;
        Tile tile;  // where the ball would come to rest
    };
    std::vector<Aim> FindAims() const;  // one for each tile

    LevelRun& run;

private:
    // What the board looks like; by tile index.
    struct Cell {
        MatchFlag color;
        bool isThere = false, isGoal = false, isHeldUp = false;  // held up: by the top row or as a cloud
        bool joins = false, passesOn = false;
        const Piece* piece = nullptr;
    };
    void Look();
    float Rate(const Aim& aim, MatchFlag color) const;
    std::vector<int> GroupAt(int tile, MatchFlag color) const;
    // What falls when these are gone.
    std::vector<int> FindFalling(const std::vector<int>& gone) const;
    float DistanceToGoal(int tile) const;  // in tiles
    template <class Action>
    void ForEachNeighbour(int tile, Action action) const;

    std::vector<Cell> cells;
    std::vector<int> there;
    std::vector<vec2> goals;
};

// Shoots somewhere. What it wins is luck.
class CarelessPlayer final : public Player {
public:
    using Player::Player;
    bool Play() override;
};
