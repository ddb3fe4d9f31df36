#include "presentation/CameraShaker.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Screen.h"
#include "runtime/FiberAnimation.h"
#include "ui/UICamera.h"

namespace {

// Moves all screens by whole pixels. Of two shakes at the same time the later one counts.
void Shake(vec2 offset) {
    for (const UICamera* camera : UICamera::AllCameras()) {
        Camera& seen = camera->CachedCamera();
        const float pixel = 2 * seen.orthographicSize / static_cast<float>(std::max(Screen::Height(), 1));
        seen.shake = glm::roundEven(offset / pixel) * pixel;
    }
}

}  // namespace

Routine CameraShaker::ShakeDecreasing(float duration, float amount, float tremor, float phase, bool reverse) {
    co_yield OnExit{[] { Shake(vec2(0)); }};
    const Curve strength = reverse ? Curve::Linear(0, 0, 1, 1) : Curve::Linear(0, 1, 1, 0);
    co_yield FiberAnimation::Animate(duration, strength, [=](float t) {
        Shake(vec2(std::sin(phase + tremor * t), std::cos(phase + 0.6f * tremor * t)) * t * amount);
    });
}
