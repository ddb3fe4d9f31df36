#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "base/Color.h"
#include "base/Event.h"
#include "base/Vectors.h"
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"

struct Ray {
    vec3 origin{0}, direction{0, 0, 1};
};

// An orthographic eye that looks along +z. Cameras draw in order of their depth, each into its part of the window or of
// a texture.
class Camera : public Component {
public:
    enum class Clear { Color, Depth, Nothing };

    static void Describe(Description<Camera>& type);

    // Half the visible height, in world units.
    float orthographicSize = 480;
    float nearPlane = -300, farPlane = 300;
    std::uint64_t cullingMask = ~std::uint64_t{0};
    float depth = 0;
    Clear clear = Clear::Depth;
    Color background = Color::black;
    Rect viewport{0, 0, 1, 1};        // of the target, from its lower left corner
    std::shared_ptr<Texture> target;  // null: the window
    std::optional<float> aspect;      // width by height; by itself that of the viewport
    vec2 shake{0};                    // how far it looks past its place for a moment

    Event<> drawn;  // right after it has drawn

    // All active ones, by depth.
    static std::vector<Camera*> All();
    // The first that sees this layer, null when there is none.
    static Camera* OfLayer(int layer);

    float Aspect() const;
    mat4 View() const;        // world to camera
    mat4 Projection() const;  // camera to clip space
    vec3 WorldToViewport(vec3 world) const;
    vec3 ViewportToWorld(vec3 viewport) const;
    vec3 ScreenToWorld(vec2 pixels) const;  // at the camera's own depth
    vec2 WorldToScreen(vec3 world) const;
    Ray ScreenToRay(vec2 pixels) const;

protected:
    void Enabled() override;
    void Disabled() override;
};
