#include "engine/render/MeshRenderer.h"

#include <algorithm>

#include "engine/scene/Scene.h"

namespace {

std::vector<MeshRenderer*> active;
unsigned sortedFor = 0;  // the state of the hierarchy in which they were put in order; 0: never

void Collect(const SceneObject& object, std::vector<MeshRenderer*>& found) {
    if (!object.IsActive()) return;
    for (const auto& component : object.Components()) {
        auto* renderer = dynamic_cast<MeshRenderer*>(component.get());
        if (renderer && renderer->IsEnabled()) found.push_back(renderer);
    }
    for (const auto& child : object.Children()) Collect(*child, found);
}

}  // namespace

void MeshRenderer::Describe(Description<MeshRenderer>& type) {
    type.Extends<Component>().Field("materials", &MeshRenderer::materials);
}

void MeshRenderer::Enabled() {
    active.push_back(this);
    sortedFor = 0;
}

void MeshRenderer::Disabled() { std::erase(active, this); }

std::span<MeshRenderer* const> MeshRenderer::All() {
    const unsigned now = Scene::Current().HierarchyVersion();
    if (sortedFor != now) {
        active.clear();
        for (const auto& root : Scene::Current().Roots()) Collect(*root, active);
        sortedFor = now;
    }
    return active;
}
