/*
 * Lets a label grow from nothing, drift up by a random 1 to 3.5 units and fade, all at once and
 * each by its own curve.
 */
#include "levelplay/effects/HotStreakEffect.h"

#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

void HotStreakEffect::Describe(Description<HotStreakEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("label", &HotStreakEffect::label)
        .Field("scale", &HotStreakEffect::scale)
        .Field("drift", &HotStreakEffect::drift)
        .Field("fade", &HotStreakEffect::fade);
}

Routine HotStreakEffect::AnimationLogic(EffectParameters) {
    const Handle<SceneObject> object = &label->Owner();
    // Holds its own copy of the handle, since this method returns the routine instead of being
    // one, and its locals are gone when that runs.
    const auto setAlpha = [object](float alpha) {
        for (UIWidget* widget : object->GetAllInTree<UIWidget>()) widget->SetAlpha(alpha);
    };
    return FiberHelper::RunParallel(
        {FiberAnimation::ScaleTransform(object, vec3(0), vec3(1), scale, 0),
         FiberAnimation::MoveLocalTransform(object, vec3(0), {0, GlobalRandom::Range(1.0f, 3.5f), 0}, drift, 0),
         FiberAnimation::Animate(0, fade, setAlpha)});
}
