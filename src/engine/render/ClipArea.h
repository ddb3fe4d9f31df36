#pragma once

#include "base/Vectors.h"
#include "engine/scene/Component.h"

class Camera;

// Hides what lies below its object but outside of a rectangle around it: the rows that stick out of a list. What can't
// be seen can't be touched either.
class ClipArea final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>().Field("size", &ClipArea::size); }

    // The visible part of the window as this camera sees it, from 0 to 1; within the areas further up.
    Rect InViewport(const Camera& camera) const;
    bool Shows(vec3 world) const;
    // The nearest one above an object. Null when nothing hides it.
    static const ClipArea* Above(const SceneObject& object);

    vec2 size{0};  // an element on the same object sets it

protected:
    void Enabled() override;
    void Disabled() override;
};
