#pragma once

#include <memory>
#include <string>

#include "engine/scene/Scene.h"
#include "levelplay/session/LevelSession.h"

// Plays a level without a window: for tests and for the tools of level authors. It is the session that the game plays
// with, aimed and shot from code. It makes a scene where there is none.
class LevelRun {
public:
    // Begins a run with a level of a map, or with one that stands by itself.
    explicit LevelRun(const LevelProxy& level, LevelServices services = {});
    explicit LevelRun(std::shared_ptr<LevelAsset> level, LevelServices services = {},
                      LevelDifficulty difficulty = LevelDifficulty::Normal);
    ~LevelRun();

    LevelSession& Session() const { return *session; }
    GameBoard& Board() const { return *board; }
    GameCannon& Cannon() const { return *cannon; }

    // Shoots at this angle, counter-clockwise from the right, and runs until everything lies still. False when such a
    // shot isn't allowed.
    bool Shoot(float degrees);
    void Aim(float degrees);
    void FinishTurn();
    // When the level is won: pays out what is left.
    void PlayAftermath();
    // Gives the board the room that it has on a phone, where the cannon is farther away and a short board hangs lower.
    // Call it before the first shot.
    void HangAsOnAPhone();

    // The usual room: the size of the part of the screen in which the board is seen, and how far the cannon lies below
    // its upper edge.
    static constexpr vec2 boundsSize{600, 460};
    static constexpr float muzzleDepth = 600;
    float frameTime = 1.0f / 60;

private:
    void Prepare(const LevelProxy& level, LevelServices services);

    std::unique_ptr<Scene> scene = Scene::Exists() ? nullptr : std::make_unique<Scene>();
    Handle<SceneObject> root;
    std::unique_ptr<GameBoard> board;
    std::unique_ptr<LevelSession> session;
    Handle<GameCannon> cannon;
    Handle<UIElement> bounds;
};
