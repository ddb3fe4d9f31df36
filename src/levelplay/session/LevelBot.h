#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "levelplay/session/LevelSession.h"

// Plays a level as a calm player does: looks at every tile that a ball can reach, with the ball in the cannon and with
// the next one, and takes the shot that does the most at once. It likes to feed the cats, and lets them loose, alone or
// together, where they do clearly more than a ball. It sees what is on the screen and nothing else. For tests, scripts
// and the tools of level authors.
class LevelBot {
public:
    struct Habits {
        bool usesCats = true;
        // Has ten more balls and the shield from the start, and lets all cats loose at once when half of the balls are
        // gone.
        bool usesBoosters = false;
        // Shoots at what matches the ball in the cannon, and is surprised by what falls.
        bool isBeginner = false;
        // The part of the shots that goes anywhere, though never knowingly into death. Cats are wasted like balls.
        float wastefulness = 0;
    };
    LevelBot(LevelSession& session, GameBoard& board, Habits habits) : session(session), board(board), habits(habits) {}
    virtual ~LevelBot() = default;

    void UseBoostersOfTheStart();
    // Chooses the next shot, in degrees counter-clockwise from the right. The bot first swaps the balls and lets cats
    // loose if that helps. Nothing when there is no shot.
    virtual std::optional<float> ChooseShot();
    int CatsUsed() const { return catsUsed; }
    // Whether the ball in the cannon or the next one can set anything off.
    bool HasBallThatFits();

protected:
    struct Aim {
        float degrees;
        Tile tile;  // where the ball would come to rest
    };
    std::vector<Aim> FindAims();  // one for each tile

    LevelSession& session;
    GameBoard& board;
    const Habits habits;

private:
    // What the board looks like; by tile index.
    struct Cell {
        MatchFlag color;
        bool isThere = false, isGoal = false, isHeldUp = false;  // held up: by the top row or as a cloud
        bool joins = false, passesOn = false;
        const Piece* piece = nullptr;
    };
    // A shot that might be taken.
    struct Choice {
        const Aim* aim = nullptr;
        float value = -std::numeric_limits<float>::infinity();
        std::vector<GamePowers::Power*> cats;  // that go with it
        bool isNext = false;                   // with the next ball
    };
    void Look();
    Choice ChooseBall(const std::vector<Aim>& aims) const;
    Choice ChooseCats(const std::vector<Aim>& aims, std::vector<GamePowers::Power*> cats) const;
    bool IsTimeForFinalPower() const;
    float Rate(const Aim& aim, const PieceId& ball) const;
    float RatePower(const Aim& aim, PowerCombination combination) const;
    float Judge(float value) const;  // what the player thinks of a shot with this value
    // The value of clearing these tiles, including everything that falls with them.
    float RateGone(const std::vector<int>& gone) const;
    Tile WhereItEnds(float degrees) const;
    std::vector<int> GroupAt(int tile, MatchFlag color) const;
    // This tile, and the group that the ball would join here. From three on it pops. A rainbow ball takes the groups of
    // all its neighbours.
    std::vector<int> FindMatch(int tile, const PieceId& ball) const;
    // Negative when one of these hits would end the level for the player.
    float RateDeaths(const std::vector<int>& hit) const;
    // The tiles that fall when these are gone.
    std::vector<int> FindFalling(const std::vector<int>& gone) const;
    float DistanceToGoal(int tile) const;  // in tiles
    template <class Action>
    void ForEachNeighbour(int tile, Action action) const;

    std::vector<Cell> cells;
    std::vector<int> there;
    std::vector<vec2> goals;
    std::vector<Aim> ways;  // of every direction that was looked at
    int catsUsed = 0;
    bool isWasting = false;  // with this shot
    bool hasUsedFinalPower = false;
};

// Shoots somewhere. What it wins is luck.
class CarelessLevelBot final : public LevelBot {
public:
    using LevelBot::LevelBot;
    std::optional<float> ChooseShot() override;
};
