#include "levelplay/screen/scenery/Sea.h"

#include "levelplay/board/TWPiece.h"
#include "presentation/EffectPool.h"

void Sea::Describe(Description<Sea>& type) {
    type.Extends<LevelComponent>().Field("surface", &Sea::surface).Field("splash", &Sea::splash);
}

void Sea::LevelBegins() {
    TurnLogic& turn = session->Turn();
    On(turn.ShotFired, [this](const auto&, ResolveState&) { splash.ResetSequential(); });
    On(turn.PieceCleared, [this](TWPiece& piece, int, const HitMark&) {
        const vec3 place = piece.Owner().Position(), water = surface->Position();
        if (place.y > water.y) return;
        if (SpawnedEffect* effect = EffectPool::Instance().SpawnEffect("SeaSplash", place, Owner().Layer()))
            effect->Owner().SetPosition({vec2(place), water.z});  // behind the captain and the cats
        splash.PlaySequential();
    });
}
