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
    for (auto first = static_cast<std::uint32_t>(verts.size() - 4 * static_cast<std::size_t>(amount));
         first < verts.size(); first += 4) {
        list.insert(list.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
    }
}

void MeshData::AddTrisAutomatically() {
    if (std::ranges::all_of(indices, &std::vector<std::uint32_t>::empty))
        AddTrianglesForQuads(static_cast<int>(verts.size() / 4), 0);
}

std::pair<vec2, vec2> MeshData::GetMinMax() const {
    if (verts.empty()) return {vec2(0), vec2(0)};
    vec2 low(verts[0]), high = low;
    for (const vec3& vertex : verts) low = glm::min(low, vec2(vertex)), high = glm::max(high, vec2(vertex));
    return {low, high};
}

void MeshData::TaperDownwards(float amount) {
    const auto [low, high] = GetMinMax();
    if (high.y <= low.y) return;
    const float slope = (high.x - low.x) * amount / 2 / (high.y - low.y), center = (low.x + high.x) / 2;
    for (vec3& vertex : verts) {
        const float inwards = slope * (high.y - vertex.y);
        vertex.x = vertex.x > center ? std::max(vertex.x - inwards, center) : std::min(vertex.x + inwards, center);
    }
}

void MeshData::AddEffects(const Effects& effects) {
    const std::size_t copies = effects.Copies(), count = verts.size();
    if (copies == 0 || count == 0) return;
    // The copies come first, so that what they lie under stays the last block, in front.
    verts.resize(count * (copies + 1));
    colors.resize(verts.size());
    uvs.resize(verts.size());
    for (std::size_t copy = 1; copy <= copies; ++copy) {
        const auto start = static_cast<std::ptrdiff_t>(copy * count);
        std::copy_n(verts.begin(), count, verts.begin() + start);
        std::copy_n(colors.begin(), count, colors.begin() + start);
        std::copy_n(uvs.begin(), count, uvs.begin() + start);
    }
    for (std::size_t submesh = 0; submesh < indices.size(); ++submesh) {
        auto& list = indices[submesh];
        const std::size_t own = list.size();
        if (submesh > 0 && !effects.isForAllSubmeshes) {
            for (auto& index : list) index += static_cast<std::uint32_t>(count * copies);
            continue;
        }
        list.resize(own * (copies + 1));
        for (std::size_t i = own; i < list.size(); ++i) list[i] = list[i - own] + static_cast<std::uint32_t>(count);
    }

    std::size_t next = 0;
    const auto place = [&](vec2 offset, Color color, float (*fade)(float)) {
        for (const std::size_t end = next + count; next < end; ++next) {
            verts[next] += vec3(offset, 0);
            colors[next] = color.WithAlpha(fade(colors[next].a) * color.a * color.a);
        }
    };
    if (effects.hasShadow) place(effects.shadow, effects.shadowColor, ShadowAlpha);
    if (!effects.hasOutline) return;
    constexpr vec2 directions[outlineCopies] = {{1, -1}, {-1, -1}, {1, 1}, {-1, 1}, {-1, 0}, {1, 0}, {0, -1}, {0, 1}};
    for (const vec2 direction : directions) place(direction * effects.outline, effects.outlineColor, OutlineAlpha);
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
