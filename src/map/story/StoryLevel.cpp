#include "map/story/StoryLevel.h"

#include "engine/render/Camera.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelVisuals.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

namespace {

constexpr float closeUp = 0.25f;  // the part of the usual height that the camera sees

// Points the camera at a place. It uses the size of the view, so it stays right when the window changes.
void Look(GameView& level, vec2 place, float zoom) {
    Camera& camera = *level.ViewCamera();
    camera.orthographicSize = zoom * level.Element().Size().y / 2;
    camera.Owner().SetPosition({place.x, place.y, camera.Owner().Position().z});
}

Routine MoveLook(Handle<GameView> level, vec2 from, vec2 to, float zoomFrom, float zoomTo, float duration) {
    return FiberAnimation::Animate(duration, Curve::EaseInOut(0, 0, 1, 1), [=](float t) {
        if (level) Look(*level, from + (to - from) * t, zoomFrom + (zoomTo - zoomFrom) * t);
    });
}

// Invalid on a board without a cat.
Tile KittenTile(const GameView& level) {
    const auto cats = level.Board().FindAllWithPieceClass<GoalPiece>();
    return cats.empty() ? Tile::Invalid : cats.front();
}

Routine Rise(Handle<SceneObject> piece, float distance, float delay, float duration) {
    const vec3 end = piece->Position(), start = end - vec3(0, distance, 0);
    const float angle = GlobalRandom::Range(0.0f, 90.0f);
    piece->SetPosition(start);
    if (delay > 0) co_yield FiberHelper::Wait(delay);
    co_yield FiberHelper::RunParallel(
        {FiberAnimation::MoveTransform(piece, start, end, Curve::Linear(0, 0, 1, 1), duration),
         FiberAnimation::RotateTransform(piece, vec3(0, 0, angle), vec3(0), Curve::Linear(0, 0, 1, 1), duration)});
}

// Lets the bubbles above and beside the cat sway for a moment.
void Wobble(GameView& level, Tile cat) {
    const float area = LevelVisuals::Instance().piecesSpringArea;
    for (const Tile tile : level.Board().GetOccupiedTiles()) {
        if (tile.GetCoord().y > cat.GetCoord().y || !tile.MainPiece()) continue;
        const float distance = glm::distance(tile.WorldPosition(), cat.WorldPosition());
        if (distance >= 1 && distance < area)
            tile.MainPiece()->ActivateSpring(cat.WorldPosition(), (area - distance) / area * 10);
    }
}

}  // namespace

void StoryLevel::LookAtKitten(GameView& level) {
    if (const Tile cat = KittenTile(level); cat.IsValid()) Look(level, vec2(cat.WorldPosition()), closeUp);
}

Routine StoryLevel::BubblesRise(Handle<GameView> level) {
    const Tile cat = KittenTile(*level);
    if (!cat.IsValid()) co_return;
    const vec2 place(cat.WorldPosition());
    std::vector<Routine> moves{Rise(&cat.MainPiece()->Owner(), 150, 0, 1), FiberHelper::RunDelayed(1, [level, cat] {
                                   if (level) Wobble(*level, cat);
                               })};
    float delay = 1;
    for (const Tile tile : level->Board().GetOccupiedTiles()) {
        if (tile.GetCoord().y <= cat.GetCoord().y || !tile.MainPiece()) continue;
        moves.push_back(Rise(&tile.MainPiece()->Owner(), 200, delay, 0.5f));
        delay += 0.01f;
    }
    co_yield FiberHelper::RunParallel(std::move(moves));
    co_yield FiberHelper::Wait(0.3f);
    co_yield MoveLook(level, place, vec2(0), closeUp, 1, 2);
    co_yield FiberHelper::Wait(0.3f);
}

Routine StoryLevel::WaitForRescue(Handle<GameView> level) {
    bool isFree = false;
    const auto session = level->SharedSession();
    const Subscription freed = level->savedKittens->KittenSpawned.Subscribe([&isFree](SavedKitten& kitten) {
        if (!isFree) kitten.fallingDuration += 1;  // the first cat falls more slowly, so that the player can watch her
        isFree = true;
    });
    while (!isFree && session->SessionState() == LevelSessionState::Playing) co_yield NextFrame{};
}

Routine StoryLevel::LookAtCaptain(Handle<GameView> level) { return MoveLook(level, vec2(0), {0, -180}, 1, 0.6f, 3); }
