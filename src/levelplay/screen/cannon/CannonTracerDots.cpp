#include "levelplay/screen/cannon/CannonTracerDots.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"
#include "levelplay/cannon/PowerCombinationLogic.h"
#include "levelplay/session/LevelVisuals.h"
#include "ui/UISprite.h"
#include "ui/ZSorter.h"

namespace {

constexpr float landingRadius = 32, ballRadius = 28;  // no dot is drawn into the ring, nor onto the ball

}  // namespace

void CannonTracerDots::LevelBegins() {
    if (!dots) {
        SceneObject& pool = SceneObject::Create("DotsPool", &Owner());
        pool.SetLocalPosition({0, 0, -1});
        dots = std::make_unique<ObjectPool>(pool);
    }
    On(cannon->AimingStarted, [this](GameCannon::AimingState&) { updateDots = true; });
    On(cannon->AimingEnded, [this](GameCannon::AimingState&) { LevelEnds(); });
}

void CannonTracerDots::LevelEnds() {
    updateDots = false;
    dots->DespawnAll();
}

void CannonTracerDots::Update() {
    if (!updateDots || !LevelVisuals::Instance().aimDot) return;
    dots->DespawnAll();
    const auto phase = static_cast<float>(Time::Now() - std::floor(Time::Now()));
    for (const auto& ray : cannon->CurrentAimingState().Aims) {
        if (ray.IsValidForShot()) DrawRay(ray, phase);
    }
}

void CannonTracerDots::DrawRay(const GameCannon::AimInfo& ray, float phase) {
    const auto& visuals = LevelVisuals::Instance();
    vec2 start = ray.aimOriginInBoardSpace;
    float wayBefore = 0;
    const Tile landing = FindLanding(ray);
    GameBoard& board = session->Turn().Board();
    for (const vec2 end : ray.collisionPoints) {
        const float length = glm::distance(start, end);
        const int count = static_cast<int>(length / visuals.unitsPerDot);
        for (int i = 0; i < count; ++i) {
            const float way = length / static_cast<float>(count) * (phase + static_cast<float>(i));
            if (wayBefore > 0 && !cannon->HasSuperAim && way > visuals.tracerBounceLength) return;
            if (wayBefore + way < ballRadius) continue;
            const vec2 place = start + (end - start) * (way / length);
            if (landing.IsValid() && glm::distance(place, vec2(board.GetTilePosition(landing.Index))) < landingRadius)
                continue;
            const float shrunk = std::min((wayBefore + way) / 1600, 0.45f);
            Draw(*visuals.aimDot, place, ColorAt(way)).SetLocalScale(1 - shrunk);
        }
        wayBefore += length;
        start = end;
    }
    if (landing.IsValid()) DrawLanding(landing, wayBefore);
}

void CannonTracerDots::DrawLanding(Tile tile, float way) {
    const auto& visuals = LevelVisuals::Instance();
    GameBoard& board = session->Turn().Board();
    const GamePowers& powers = session->Powers();
    if (visuals.aimHit && powers.AnyActive()) {
        const float glow = static_cast<float>(0.55 + 0.2 * std::sin(Time::Now() * 9));
        for (const Tile hit : PowerCombinationLogic::FindHits(powers.CurrentCombination(), tile))
            ZLayerExtension::AdjustTransform(
                ZLayer::BoardPieceEffect,
                Draw(*visuals.aimHit, vec2(board.GetTilePosition(hit.Index)), Color::white.WithAlpha(glow)));
    }
    if (visuals.aimLanding) Draw(*visuals.aimLanding, vec2(board.GetTilePosition(tile.Index)), ColorAt(way));
}

Tile CannonTracerDots::FindLanding(const GameCannon::AimInfo& ray) const {
    if (!ray.hitTile.IsValid()) return Tile::Invalid;
    GameBoard& board = session->Turn().Board();
    return board.GetClosest(ray.collisionPoints.back(), board.TileSize, [](Tile free) { return !free.GetPiece(); });
}

SceneObject& CannonTracerDots::Draw(SceneObject& picture, vec2 place, Color color) {
    SceneObject& drawn = dots->Spawn(picture);
    drawn.SetLayerOfTree(Owner().Layer());
    drawn.SetPosition({vec2(session->Turn().Board().Root().PointToWorld({place, 0})), Owner().Position().z});
    if (auto* sprite = drawn.Get<UISprite>()) sprite->SetColor(color);
    return drawn;
}
