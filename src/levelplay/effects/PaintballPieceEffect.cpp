/*
 * Grows a splat at a random angle, reports through introComplete that it has full size, and half a
 * second later swaps it for the burst of the base class.
 */
#include "levelplay/effects/PaintballPieceEffect.h"

#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

void PaintballPieceEffect::Describe(Description<PaintballPieceEffect>& type) {
    type.Extends<SpriteBurst>()
        .Field("splat", &PaintballPieceEffect::splat)
        .Field("splatScale", &PaintballPieceEffect::splatScale);
}

Routine PaintballPieceEffect::AnimationLogic(EffectParameters parameters) {
    // EffectEnded leaves this true, so another run has to clear it before anyone asks IntroDone.
    introComplete = false;
    SoundDatabase::Instance().boosterEffectRainbowSpread.PlaySequential();
    SceneObject& object = splat->Owner();
    object.SetActive(true);
    object.SetLocalAngle(GlobalRandom::Range(0.0f, 360.0f));
    if (!colors.empty()) splat->SetColor(PickRandom(colors));
    co_yield FiberAnimation::ScaleTransform(&object, vec3(0), vec3(1), splatScale, 0);
    introComplete = true;
    co_yield FiberHelper::Wait(0.5f);
    // The splat goes first, so the burst isn't hidden behind it.
    object.SetActive(false);
    SoundDatabase::Instance().boosterEffectRainbowBurst.PlaySequential();
    co_yield SpriteBurst::AnimationLogic(std::move(parameters));
}
