#include "presentation/CameraShaker.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/app/Screen.h"
#include "runtime/FiberAnimation.h"
#include "ui/UICamera.h"

namespace {

// Where a camera stood before it was shaken. Shakes at the same time share this, and the last one to end forgets it,
// since the cameras move when the window changes its shape.
struct Rest {
    Handle<UICamera> camera;
    vec2 position;
};
std::vector<Rest> rests;
int shakes = 0;

vec2 RestOf(UICamera& camera) {
    const auto found = std::ranges::find(rests, &camera, [](const Rest& rest) { return rest.camera.Get(); });
    if (found != rests.end()) return found->position;
    return rests.emplace_back(&camera, vec2(camera.Owner().LocalPosition())).position;
}

void Move(UICamera& camera, vec2 offset) {
    camera.Owner().SetLocalPosition({RestOf(camera) + offset, camera.Owner().LocalPosition().z});
}

void PutBack() {
    std::erase_if(rests, [](const Rest& rest) { return !rest.camera; });
    for (const Rest& rest : rests) Move(*rest.camera, vec2(0));
    if (--shakes == 0) rests.clear();
}

void Shake(vec2 offset) {
    for (UICamera* camera : UICamera::AllCameras()) {
        const float pixel =
            2 * camera->CachedCamera().orthographicSize / static_cast<float>(std::max(Screen::Width(), 1));
        Move(*camera, vec2(std::nearbyint(offset.x / pixel), std::nearbyint(offset.y / pixel)) * pixel);
    }
}

}  // namespace

Routine CameraShaker::ShakeDecreasing(float duration, float amount, float tremor, float phase, bool reverse) {
    for (UICamera* camera : UICamera::AllCameras()) RestOf(*camera);
    ++shakes;
    co_yield OnExit{&PutBack};
    const Curve strength = reverse ? Curve::Linear(0, 0, 1, 1) : Curve::Linear(0, 1, 1, 0);
    co_yield FiberAnimation::Animate(duration, strength, [=](float t) {
        Shake(vec2(std::sin(phase + tremor * t), std::cos(phase + 0.6f * tremor * t)) * t * amount);
    });
}
