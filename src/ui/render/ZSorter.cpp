/*
 * Gives objects the depth of their layer and keeps x and y; LateUpdate steps in when z strays by
 * more than 0.01.
 */
#include "ui/ZSorter.h"

#include <cmath>

void ZLayerExtension::AdjustTransform(ZLayer layer, SceneObject& object) {
    const vec3 position = object.Position();
    object.SetPosition({position.x, position.y, Z(layer)});
}

void ZSorter::LateUpdate() {
    const float base = ZLayerExtension::Z(layer);
    const vec3 position = Owner().Position();
    if (std::abs(position.z - base) > 0.01f) Owner().SetPosition({position.x, position.y, base + position.y / 10000});
}
