#include "levelplay/cannon/PowerPrimitives.h"

#include <algorithm>
#include <cmath>

#include "levelplay/effects/FinalPowerHitEffect.h"
#include "levelplay/effects/SingleBeeEffect.h"
#include "presentation/EffectPool.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberHelper.h"

namespace {

// Spawns an effect at a tile. The offset is in the space of the board, in which the effects move, too.
SpawnedEffect* SpawnOnBoard(const std::string& effect, Tile tile, vec3 offset = vec3(0),
                            EffectParameters parameters = {}) {
    SceneObject& root = tile.board->Root();
    return EffectPool::Instance().SpawnEffect(effect, root.PointToWorld(tile.LocalPosition() + offset), root.Layer(),
                                              std::move(parameters));
}

Routine ShowEffect(std::string effect, Tile tile) {
    SpawnOnBoard(effect, tile);
    co_return;
}

Routine PlaySound(SoundDefinition* sound, float delay) {
    if (delay > 0) co_yield FiberHelper::Wait(delay);
    sound->Play();
}

float DistanceToTime(float distance) { return distance / 100 * 0.2f; }

// One ladybird flies up the middle of a narrow column. For a wide band a whole flight of them comes.
Routine FlyLadybirds(Tile origin, float height, int width) {
    if (width < 4) {
        SpawnOnBoard("LadyBirdVerticalEffect", origin, vec3(0), {height});
        co_return;
    }
    for (int i = 1; i < std::min(width / 2, 6); ++i) {
        const float step = 110 * static_cast<float>(i);
        for (const float x : {150 - step, 50 + step})
            SpawnOnBoard("LadyBirdVerticalEffect", origin, {x, 0, 0}, {height});
    }
}

}  // namespace

namespace PowerPrimitives {

float CalculateTime(float startSpeed, float acceleration, float distance) {
    return (std::sqrt(2 * acceleration * distance + startSpeed * startSpeed) - startSpeed) / acceleration;
}
float MouseRun::CalculateTimeToReachPosition(float startX, float endX) {
    const bool turnsBefore = startX <= endX && startX > leftEdge;
    const float distance = turnsBefore ? startX - leftEdge + endX - leftEdge : startX - endX;
    return delayBeforeMovement + CalculateTime(startSpeed, acceleration, distance);
}
float LadyBirdFlight::CalculateTimeToReachPosition(float startY, float endY) {
    return delayBeforeMovement + CalculateTime(startSpeed, acceleration, std::abs(startY - endY));
}

void QueueEffect(IHitResolver& resolver, const std::string& effect, Tile tile, float delay) {
    resolver.QueueEffect(ShowEffect(effect, tile), delay);
}

void DoPower(Tile origin, IHitResolver& resolver, const TopologyHelper& shape, const std::string& effect, float delay,
             float effectDelay) {
    for (const auto& [tile, distance] : shape.GetDistanceTiles(origin)) {
        const float time = DistanceToTime(distance);
        resolver.MarkHit(tile, HitCause::Power, delay + time);
        QueueEffect(resolver, effect, tile, effectDelay + time);
    }
}

void DoExplosion(Tile origin, IHitResolver& resolver, int radius) {
    TopologyHelper circle;
    circle.AddCircle(origin, radius);
    resolver.QueueEffect(PlaySound(&SoundDatabase::Instance().burn, 0));
    QueueEffect(resolver, "ShockWaveEffect", origin, 0);
    DoPower(origin, resolver, circle, "ButterflyPopEffect", 0.3f, 0);
}

void DoFrogLine(Tile origin, IHitResolver& resolver, int height, int distance) {
    TopologyHelper rows;
    rows.AddRow(origin, height, distance);
    resolver.QueueEffect(PlaySound(&SoundDatabase::Instance().frog, 0.5f));
    QueueEffect(resolver, "WindUpMouseEffect", origin, 0);
    const float start = origin.LocalPosition().x;
    for (const Tile tile : rows.GetTiles())
        resolver.MarkHit(tile, HitCause::Power, MouseRun::CalculateTimeToReachPosition(start, tile.LocalPosition().x));
}

void DoLadyBirdColumn(Tile origin, IHitResolver& resolver, int width, int height, bool hitTiles, float delay) {
    TopologyHelper columns;
    columns.AddColumn(origin, width, height);
    const float start = origin.LocalPosition().y;
    resolver.QueueEffect(FlyLadybirds(origin, std::abs(columns.GetTopMostTile().LocalPosition().y - start), width),
                         delay);
    if (!hitTiles) return;
    for (const Tile tile : columns.GetTiles())
        resolver.MarkHit(tile, HitCause::Power,
                         delay + LadyBirdFlight::CalculateTimeToReachPosition(start, tile.LocalPosition().y));
}

void DoNinjaStarCircle(Tile origin, IHitResolver& resolver, int radius) {
    TopologyHelper circle;
    circle.AddCircle(origin, radius);
    QueueEffect(resolver, "BeeHitEffect", origin, 0);
    for (const auto& [tile, distance] : circle.GetDistanceTiles(origin))
        resolver.MarkHit(tile, HitCause::Power, DistanceToTime(distance));
}

// Bees fly up from the tiles, one after another from left to right.
void DoBees(const TopologyHelper& shape) {
    const auto tiles = shape.GetSortedTiles([](Tile a, Tile b) { return a.GetCoord().x < b.GetCoord().x; });
    if (tiles.empty()) return;
    float previousX = tiles.front().LocalPosition().x, delay = 0;
    for (std::size_t i = 0; i < tiles.size(); i += 3) {
        const float x = tiles[i].LocalPosition().x;
        if (std::abs(x - previousX) > 10) delay += 0.015f;
        if (auto* bee = dynamic_cast<SingleBeeEffect*>(SpawnOnBoard("SingleBeeEffect", tiles[i])))
            bee->startDelay = delay;
        previousX = x;
    }
}

// The shark bites its way through the rows. Its animation sets when each tile is hit.
void DoFinalPower(Tile origin, IHitResolver& resolver, int height) {
    TopologyHelper rows;
    rows.AddRow(origin, height, 0);
    auto* shark = resolver.IsOnlyAsking()
                      ? nullptr
                      : dynamic_cast<FinalPowerHitEffect*>(SpawnOnBoard("FinalPowerHitEffect", origin));
    if (shark) shark->SetCenter(origin.board->Root().PointToWorld({0, origin.LocalPosition().y, 0}));
    for (const Tile tile : rows.GetTiles()) {
        const float delay =
            shark ? shark->GetDelayFromWorldPos(tile.WorldPosition()) : FinalPowerHitEffect::delayWithoutPicture;
        resolver.MarkHit(tile, HitCause::Power, delay);
        if (tile.GetPiece()) resolver.QueueAnimation(ShowEffect("SharkEatBubbleEffect", tile), delay);
    }
}

}  // namespace PowerPrimitives
