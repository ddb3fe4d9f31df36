#include "engine/render/Mesh.h"

void Mesh::Clear() {
    vertices.clear();
    uvs.clear();
    colors.clear();
    submeshes.clear();
}

Mesh::Bounds Mesh::GetBounds() const {
    if (vertices.empty()) return {};
    vec3 low = vertices[0], high = vertices[0];
    for (const vec3& vertex : vertices) {
        low = glm::min(low, vertex);
        high = glm::max(high, vertex);
    }
    return {(low + high) / 2.0f, high - low};
}
