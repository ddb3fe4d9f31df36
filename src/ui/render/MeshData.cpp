#include "ui/MeshData.h"

#include <algorithm>

void MeshData::Clear() {
    numSubmeshes = 1;
    verts.clear();
    uvs.clear();
    colors.clear();
    for (auto& list : indices) list.clear();
}

std::vector<std::uint32_t>& MeshData::GetIndices(std::size_t submesh) {
    if (indices.size() <= submesh) indices.resize(submesh + 1);
    return indices[submesh];
}

void MeshData::AddQuad(vec2 low, vec2 high, vec2 uvLow, vec2 uvHigh, Color color) {
    verts.insert(verts.end(), {{high.x, high.y, 0}, {high.x, low.y, 0}, {low.x, low.y, 0}, {low.x, high.y, 0}});
    uvs.insert(uvs.end(), {{uvHigh.x, uvHigh.y}, {uvHigh.x, uvLow.y}, {uvLow.x, uvLow.y}, {uvLow.x, uvHigh.y}});
    colors.insert(colors.end(), 4, color);
}

void MeshData::AddTrianglesForQuads(int amount, std::size_t submesh) {
    auto& list = GetIndices(submesh);
    for (auto first = static_cast<std::uint32_t>(verts.size() - 4 * static_cast<std::size_t>(amount)); first < verts.size(); first += 4) {
        list.insert(list.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
    }
}

void MeshData::AddTrisAutomatically() {
    if (std::ranges::all_of(indices, &std::vector<std::uint32_t>::empty)) AddTrianglesForQuads(static_cast<int>(verts.size() / 4), 0);
}

void MeshData::ApplyToMesh(Mesh& mesh, vec2 offset) {
    AddTrisAutomatically();
    for (vec3& vertex : verts) vertex += vec3(offset, 0);
    mesh.vertices = verts;
    mesh.uvs = uvs;
    mesh.colors = colors;
    mesh.submeshes.resize(static_cast<std::size_t>(numSubmeshes));
    for (std::size_t i = 0; i < mesh.submeshes.size(); ++i) mesh.submeshes[i] = GetIndices(i);
    mesh.Changed();
}
