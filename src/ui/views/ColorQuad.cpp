#include "ui/ColorQuad.h"

#include "engine/scene/NeedsComponent.h"
#include "engine/scene/SceneObject.h"

void ColorQuad::Describe(Description<ColorQuad>& type) {
    type.Extends<Component>().With(NeedsComponent{&TypeOf<MeshRenderer>()});
}

void ColorQuad::Created() {
    static const auto material = [] {
        auto made = std::make_shared<Material>();
        made->queue = 0;
        return made;
    }();
    mesh = std::make_shared<Mesh>();
    mesh->submeshes = {{0, 1, 2, 2, 3, 0}};
    auto& renderer = Owner().Need<MeshRenderer>();
    renderer.mesh = mesh;
    renderer.materials = {material};
    Apply();
}

void ColorQuad::SetSize(vec2 newSize) {
    size = newSize;
    Apply();
}

void ColorQuad::SetColor(Color newColor) {
    color = newColor;
    Apply();
}

void ColorQuad::Apply() {
    if (!mesh) return;
    const vec2 half = size / 2.0f;
    mesh->vertices = {{half.x, half.y, 0}, {half.x, -half.y, 0}, {-half.x, -half.y, 0}, {-half.x, half.y, 0}};
    mesh->colors.assign(4, color);
    mesh->Changed();
}
