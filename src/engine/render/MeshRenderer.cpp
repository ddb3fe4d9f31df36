#include "engine/render/MeshRenderer.h"

#include <algorithm>

#include "engine/render/ClipArea.h"
#include "engine/scene/Scene.h"

namespace {

std::vector<MeshRenderer*> active;
unsigned sortedFor = 0;  // the state of the hierarchy in which they were put in order; 0: never

}  // namespace

struct MeshRendererOrder {
    static void Collect(const SceneObject& object, const ClipArea* clip) {
        if (!object.IsActive()) return;
        const ClipArea* clipBelow = clip;
        for (const auto& component : object.Components()) {
            if (!component->IsEnabled()) continue;
            if (auto* renderer = dynamic_cast<MeshRenderer*>(component.get())) {
                renderer->clip = clip;
                active.push_back(renderer);
            } else if (&component->Type() == &TypeOf<ClipArea>()) {
                clipBelow = static_cast<const ClipArea*>(component.get());
            }
        }
        for (const auto& child : object.Children()) Collect(*child, clipBelow);
    }
};

void MeshRenderer::Describe(Description<MeshRenderer>& type) {
    type.Extends<Component>().Field("materials", &MeshRenderer::materials);
}

void MeshRenderer::Enabled() {
    active.push_back(this);
    sortedFor = 0;
}

void MeshRenderer::ForgetOrder() { sortedFor = 0; }

void MeshRenderer::Disabled() { std::erase(active, this); }

std::span<MeshRenderer* const> MeshRenderer::All() {
    const unsigned now = Scene::Current().HierarchyVersion();
    if (sortedFor != now) {
        active.clear();
        for (const auto& root : Scene::Current().Roots()) MeshRendererOrder::Collect(*root, nullptr);
        sortedFor = now;
    }
    return active;
}
