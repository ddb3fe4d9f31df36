#include "engine/render/ClipArea.h"

#include <algorithm>

#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

void ClipArea::Enabled() { MeshRenderer::ForgetOrder(); }
void ClipArea::Disabled() { MeshRenderer::ForgetOrder(); }

const ClipArea* ClipArea::Above(const SceneObject& object) {
    for (const SceneObject* above = object.Parent(); above; above = above->Parent()) {
        const ClipArea* area = above->Get<ClipArea>();
        if (area && area->IsEnabled()) return area;
    }
    return nullptr;
}

bool ClipArea::Shows(vec3 world) const {
    const vec3 point = glm::abs(Owner().PointToLocal(world));
    const ClipArea* outer = Above(Owner());
    return point.x <= size.x / 2 && point.y <= size.y / 2 && (!outer || outer->Shows(world));
}

Rect ClipArea::InViewport(const Camera& camera) const {
    const vec2 a(camera.WorldToViewport(Owner().PointToWorld(vec3(-size / 2.0f, 0))));
    const vec2 b(camera.WorldToViewport(Owner().PointToWorld(vec3(size / 2.0f, 0))));
    vec2 low = glm::min(a, b), high = glm::max(a, b);
    if (const ClipArea* outer = Above(Owner())) {
        const Rect limits = outer->InViewport(camera);
        low = glm::max(low, vec2(limits.x, limits.y));
        high = glm::min(high, vec2(limits.Right(), limits.Top()));
    }
    low = glm::clamp(low, vec2(0), vec2(1));
    high = glm::clamp(high, low, vec2(1));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}
