#include "engine/scene/BoxCollider.h"

#include <algorithm>

#include "engine/scene/Scene.h"

namespace {

std::vector<BoxCollider*> colliders;

// Where the ray enters the box, when it does: the box is the unit of its own space, in which the ray is straight too.
std::optional<float> Enter(const BoxCollider& collider, vec3 origin, vec3 direction, float length) {
    mat4 toWorld = collider.Owner().ToWorld();
    if (glm::determinant(toWorld) == 0) return std::nullopt;  // shrunk to nothing
    if (collider.restScale) toWorld = glm::scale(toWorld, *collider.restScale / collider.Owner().LocalScale());
    const mat4 toLocal = glm::inverse(toWorld);
    const vec3 start = vec3(toLocal * vec4(origin, 1)) - collider.center, way = vec3(toLocal * vec4(direction, 0));
    const vec3 half = glm::abs(collider.size) / 2.0f;
    float near = 0, far = length;
    for (int axis = 0; axis < 3; ++axis) {
        if (std::abs(way[axis]) < 1e-9f) {
            if (std::abs(start[axis]) > half[axis]) return std::nullopt;
            continue;
        }
        const float a = (-half[axis] - start[axis]) / way[axis], b = (half[axis] - start[axis]) / way[axis];
        near = std::max(near, std::min(a, b));
        far = std::min(far, std::max(a, b));
    }
    if (near > far) return std::nullopt;
    // Where two buttons overlap, the finger means the one whose middle is nearer.
    return collider.restScale ? near + 1e-5f * glm::length(vec2(start)) : near;
}

// Compares two places of the hierarchy as it is read from top to bottom.
bool IsLater(const SceneObject& a, const SceneObject& b) {
    const auto way = [](const SceneObject* object) {
        std::vector<const SceneObject*> above;
        for (; object; object = object->Parent()) above.insert(above.begin(), object);
        return above;
    };
    const auto first = way(&a), second = way(&b);
    for (std::size_t i = 0; i < std::min(first.size(), second.size()); ++i) {
        if (first[i] == second[i]) continue;
        const auto siblings = i == 0 ? Scene::Current().Roots() : first[i]->Parent()->Children();
        for (const auto& sibling : siblings) {
            if (sibling.get() == first[i]) return false;
            if (sibling.get() == second[i]) return true;
        }
    }
    return first.size() > second.size();
}

}  // namespace

void BoxCollider::Enabled() { colliders.push_back(this); }
void BoxCollider::Disabled() { std::erase(colliders, this); }

std::vector<Physics::Hit> Physics::RaycastAll(vec3 origin, vec3 direction, float length, std::uint64_t layerMask) {
    std::vector<Hit> hits;
    for (BoxCollider* collider : colliders) {
        if (!(layerMask >> collider->Owner().Layer() & 1)) continue;
        if (const auto distance = Enter(*collider, origin, direction, length)) hits.push_back({collider, *distance});
    }
    std::ranges::sort(hits, [](const Hit& a, const Hit& b) {
        return a.distance != b.distance ? a.distance < b.distance
                                        : a.collider != b.collider && IsLater(a.collider->Owner(), b.collider->Owner());
    });
    return hits;
}

std::optional<Physics::Hit> Physics::Raycast(vec3 origin, vec3 direction, float length, std::uint64_t layerMask) {
    const auto hits = RaycastAll(origin, direction, length, layerMask);
    return hits.empty() ? std::nullopt : std::optional(hits.front());
}
