#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Component.h"

class ClipArea;

// Draws a mesh where its object is, for every camera that sees its layer. Cameras draw by queue, then from far to near;
// among equals the later one in the hierarchy lies on top.
class MeshRenderer : public Component {
public:
    static void Describe(Description<MeshRenderer>& type);

    std::shared_ptr<Mesh> mesh;
    std::vector<std::shared_ptr<Material>> materials;  // one for each submesh; the last one serves the rest

    // What hides a part of it, null when nothing does.
    const ClipArea* Clip() const { return clip; }

    // All active ones, in the order of the hierarchy.
    static std::span<MeshRenderer* const> All();
    static void ForgetOrder();  // something that matters to it has changed beside the hierarchy

protected:
    void Enabled() override;
    void Disabled() override;

private:
    friend struct MeshRendererOrder;
    const ClipArea* clip = nullptr;  // as the hierarchy stands
};
