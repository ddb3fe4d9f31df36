#include "runtime/FiberAnimation.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"

namespace {

bool isNextFastForwarded = false;

// News from elsewhere may replace an object while it moves. Its tween runs on without it.
Routine Tween(Handle<SceneObject> object, Curve curve, float duration, std::function<void(SceneObject&, float)> set) {
    return FiberAnimation::Animate(duration, std::move(curve), [=](float t) {
        if (object) set(*object, t);
    });
}

}  // namespace

void FiberAnimation::FastForwardNextAnimation() { isNextFastForwarded = true; }

Routine FiberAnimation::Animate(float duration, Curve curve, std::function<void(float)> lerp,
                                bool shouldClampDeltaTime) {
    const bool isFast = std::exchange(isNextFastForwarded, false);
    const float span = curve.IsEmpty() ? 1 : curve.Length();
    if (duration <= 0) duration = curve.IsEmpty() ? 0.25f : span;
    const auto valueAt = [&](float time) {
        const float value = duration > 0 ? std::clamp(time / duration, 0.0f, 1.0f) * span : span;
        return curve.IsEmpty() ? value : curve.Evaluate(value);
    };
    if (isFast) {
        lerp(valueAt(duration));
        co_return;
    }
    for (float timer = 0;;) {
        lerp(valueAt(timer));
        if (timer > duration) break;
        timer += shouldClampDeltaTime ? std::clamp(Time::Delta(), 0.0f, 0.0333f) : Time::Delta();
        co_yield NextFrame{};
    }
}

Routine FiberAnimation::Animate(float duration, std::function<void(float)> lerp) {
    return Animate(duration, Curve(), std::move(lerp));
}

Routine FiberAnimation::ScaleTransform(Handle<SceneObject> object, vec3 source, vec3 destination, Curve curve,
                                       float duration) {
    return Tween(object, std::move(curve), duration,
                 [=](SceneObject& it, float t) { it.SetLocalScale(LerpNoClamp(source, destination, t)); });
}
Routine FiberAnimation::MoveTransform(Handle<SceneObject> object, vec3 source, vec3 destination, Curve curve,
                                      float duration) {
    return Tween(object, std::move(curve), duration,
                 [=](SceneObject& it, float t) { it.SetPosition(LerpNoClamp(source, destination, t)); });
}
Routine FiberAnimation::MoveLocalTransform(Handle<SceneObject> object, vec3 source, vec3 destination, Curve curve,
                                           float duration) {
    return Tween(object, std::move(curve), duration,
                 [=](SceneObject& it, float t) { it.SetLocalPosition(LerpNoClamp(source, destination, t)); });
}
Routine FiberAnimation::RotateTransform(Handle<SceneObject> object, vec3 source, vec3 destination, Curve curve,
                                        float duration) {
    return Tween(object, std::move(curve), duration, [=](SceneObject& it, float t) {
        it.SetLocalRotation(RotationFromEuler(LerpNoClamp(source, destination, t)));
    });
}
Routine FiberAnimation::RotateTransform(Handle<SceneObject> object, quat source, quat destination, Curve curve,
                                        float duration) {
    return Tween(object, std::move(curve), duration, [=](SceneObject& it, float t) {
        it.SetLocalRotation(glm::slerp(source, destination, std::clamp(t, 0.0f, 1.0f)));
    });
}

Routine FiberAnimation::ShakeLocalPosition(Handle<SceneObject> object, vec3 rest, Curve curve, float duration,
                                           float amount, float tremor, float phase) {
    co_yield OnExit{[=] {
        if (object) object->SetLocalPosition(rest);
    }};
    co_yield Tween(object, std::move(curve), duration, [=](SceneObject& it, float t) {
        const float width = t * amount;
        it.SetLocalPosition(rest +
                            vec3(std::sin(phase + tremor * t) * width, std::cos(phase + tremor * t * 0.6f) * width, 0));
    });
}

Routine FiberAnimation::ShakeDecreasingLocalPosition(Handle<SceneObject> object, float duration, float amount,
                                                     float tremor, float phase) {
    co_yield ShakeLocalPosition(object, object->LocalPosition(), Curve::Linear(0, 1, 1, 0), duration, amount, tremor,
                                phase);
}
