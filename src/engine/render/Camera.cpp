#include "engine/render/Camera.h"

#include <algorithm>

#include "engine/app/Screen.h"
#include "engine/scene/SceneObject.h"

namespace {

std::vector<Camera*> cameras;

Rect TargetSize(const Camera& camera) {
    if (camera.target)
        return {0, 0, static_cast<float>(camera.target->Width()), static_cast<float>(camera.target->Height())};
    return {0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
}

}  // namespace

void Camera::Describe(Description<Camera>& type) {
    type.Extends<Component>()
        .Field("orthographicSize", &Camera::orthographicSize)
        .Field("nearPlane", &Camera::nearPlane)
        .Field("farPlane", &Camera::farPlane)
        .Field("cullingMask", &Camera::cullingMask)
        .Field("depth", &Camera::depth)
        .Field("clear", &Camera::clear)
        .Field("background", &Camera::background)
        .Field("viewport", &Camera::viewport);
}

void Camera::Enabled() { cameras.push_back(this); }
void Camera::Disabled() { std::erase(cameras, this); }

std::vector<Camera*> Camera::All() {
    auto all = cameras;
    std::ranges::stable_sort(all, {}, &Camera::depth);
    return all;
}

Camera* Camera::OfLayer(int layer) {
    for (Camera* camera : All()) {
        if (camera->cullingMask >> layer & 1) return camera;
    }
    return nullptr;
}

float Camera::Aspect() const {
    if (aspect) return *aspect;
    const Rect size = TargetSize(*this);
    const float height = size.height * viewport.height;
    return height > 0 ? size.width * viewport.width / height : 1;
}

mat4 Camera::View() const {
    return glm::translate(mat4(1), vec3(-shake, 0)) * glm::mat4_cast(glm::inverse(Owner().Rotation())) *
           glm::translate(mat4(1), -Owner().Position());
}

mat4 Camera::Projection() const {
    mat4 projection(1);
    projection[0][0] = 1 / (orthographicSize * Aspect());
    projection[1][1] = 1 / orthographicSize;
    projection[2][2] = 2 / (farPlane - nearPlane);
    projection[3][2] = -(farPlane + nearPlane) / (farPlane - nearPlane);
    return projection;
}

vec3 Camera::WorldToViewport(vec3 world) const {
    const vec3 seen(View() * vec4(world, 1));
    return {seen.x / (2 * orthographicSize * Aspect()) + 0.5f, seen.y / (2 * orthographicSize) + 0.5f, seen.z};
}

vec3 Camera::ViewportToWorld(vec3 point) const {
    const vec4 seen((point.x - 0.5f) * 2 * orthographicSize * Aspect(), (point.y - 0.5f) * 2 * orthographicSize,
                    point.z, 1);
    return vec3(glm::inverse(View()) * seen);
}

vec3 Camera::ScreenToWorld(vec2 pixels) const {
    const Rect size = TargetSize(*this);
    return ViewportToWorld({(pixels.x / size.width - viewport.x) / viewport.width,
                            (pixels.y / size.height - viewport.y) / viewport.height, 0});
}

vec2 Camera::WorldToScreen(vec3 world) const {
    const Rect size = TargetSize(*this);
    const vec3 point = WorldToViewport(world);
    return {(viewport.x + point.x * viewport.width) * size.width,
            (viewport.y + point.y * viewport.height) * size.height};
}

Ray Camera::ScreenToRay(vec2 pixels) const {
    const vec3 direction = Owner().Rotation() * vec3(0, 0, 1);
    return {ScreenToWorld(pixels) + direction * nearPlane, direction};
}
