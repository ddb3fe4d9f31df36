#pragma once

#include <optional>
#include <vector>

#include "base/Vectors.h"
#include "engine/scene/Component.h"

// The part of space in which an object is touched: a box around a point of the object, turned and scaled with it.
class BoxCollider : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>().Field("center", &BoxCollider::center).Field("size", &BoxCollider::size);
    }

    vec3 center{0};
    vec3 size{0, 0, 1};
    std::optional<vec3> restScale;  // of a button, which counts also while it gives way to the finger

protected:
    void Enabled() override;
    void Disabled() override;
};

// Which boxes a ray meets.
namespace Physics {

struct Hit {
    BoxCollider* collider = nullptr;
    float distance = 0;
};

// Boxes that a ray meets, the nearest first. Among equally near ones the later in the hierarchy comes first, since it
// lies on top.
std::vector<Hit> RaycastAll(vec3 origin, vec3 direction, float length, std::uint64_t layerMask = ~std::uint64_t{0});
std::optional<Hit> Raycast(vec3 origin, vec3 direction, float length, std::uint64_t layerMask = ~std::uint64_t{0});

}  // namespace Physics
