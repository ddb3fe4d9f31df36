/*
 * Collects corners and triangle indices of quads and frames, and copies them into a Mesh at the
 * end. The vertices, uvs and colors run in parallel, one entry of each per corner, while the
 * triangles refer to them by index. So whoever adds geometry first notes how many vertices there
 * are, then appends corners, then adds that number to the indices of a fixed pattern.
 */
#include "runtime/MeshBuilder.h"

#include "engine/render/Mesh.h"

namespace {

// Lower left, lower right, upper right, upper left; the inner ones of a frame follow in the same order.
constexpr vec2 quadCorners[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
// Two triangles that share the diagonal from 0 to 2, clockwise seen from +z. The flipped lists run
// the other way round, to face the opposite side.
constexpr std::uint8_t quad[] = {0, 2, 1, 0, 3, 2};
constexpr std::uint8_t flippedQuad[] = {0, 1, 2, 0, 2, 3};
// Two triangles for each of the four sides between outer and inner corners, then two for the inner
// quad: 10 triangles, 30 indices.
constexpr std::uint8_t frame[] = {0, 4, 5, 0, 5, 1, 1, 5, 6, 1, 6, 2, 2, 6, 7,
                                  2, 7, 3, 3, 7, 4, 3, 4, 0, 4, 7, 6, 4, 6, 5};
constexpr std::uint8_t flippedFrame[] = {0, 5, 4, 0, 1, 5, 1, 6, 5, 1, 2, 6, 2, 7, 6,
                                         2, 3, 7, 3, 4, 7, 3, 0, 4, 4, 6, 7, 4, 5, 6};

// The division by w matters for matrices with perspective; for plain moves, turns and scales w is
// 1.
vec3 Transform(const mat4& world, vec3 point) {
    const vec4 moved = world * vec4(point, 1);
    return vec3(moved.x, moved.y, moved.z) / moved.w;
}

// Appends a list to another one, which may be the same.
template <class T>
void Append(std::vector<T>& list, const std::vector<T>& added, T offset = {}) {
    // Counted once before the loop: when both lists are the same, the size grows with each
    // push_back and the loop would not end.
    const std::size_t count = added.size();
    for (std::size_t i = 0; i < count; ++i) list.push_back(added[i] + offset);
}

}  // namespace

void MeshBuilder::Clear() {
    vertices.clear();
    uvs.clear();
    colors.clear();
    triangles.clear();
}

void MeshBuilder::AddCorners(const mat4& world, vec2 size, const Rect& uv, Color color) {
    for (const vec2 corner : quadCorners) {
        vertices.push_back(Transform(world, vec3(corner * size, 0)));
        uvs.emplace_back(corner.x < 0 ? uv.x : uv.Right(), corner.y < 0 ? uv.y : uv.Top());
        colors.push_back(color);
    }
}

void MeshBuilder::AddTriangles(std::uint32_t first, std::span<const std::uint8_t> corners) {
    for (const std::uint8_t corner : corners) triangles.push_back(first + corner);
}

void MeshBuilder::AddQuad(const mat4& world, vec2 size, const Rect& uv, Color color, bool isFlipped) {
    const auto first = static_cast<std::uint32_t>(vertices.size());
    AddCorners(world, size, uv, color);
    AddTriangles(first, isFlipped ? flippedQuad : quad);
}

void MeshBuilder::AddInsetQuad(const mat4& world, vec2 size, const Rect& uv, Color color, Color edgeColor, float inset,
                               bool isFlipped) {
    const auto first = static_cast<std::uint32_t>(vertices.size());
    AddCorners(world, size, uv, edgeColor);
    // Inner and outer corners get the same uv. The whole picture therefore lies on the inner quad,
    // and the border stretches its outermost edge.
    AddCorners(world, size * inset, uv, color);
    AddTriangles(first, isFlipped ? flippedFrame : frame);
}

void MeshBuilder::TransformVertices(const mat4& world) {
    for (vec3& vertex : vertices) vertex = Transform(world, vertex);
}

void MeshBuilder::Combine(const MeshBuilder& added) {
    // Must be read before the vertices are appended, or the added indices would point behind their
    // own corners.
    const auto first = static_cast<std::uint32_t>(vertices.size());
    Append(vertices, added.vertices, vec3(0));
    Append(uvs, added.uvs, vec2(0));
    Append(colors, added.colors);
    Append(triangles, added.triangles, first);
}

void MeshBuilder::Combine(std::span<const MeshBuilder> added) {
    for (const MeshBuilder& builder : added) Combine(builder);
}

void MeshBuilder::ApplyToMesh(Mesh& mesh) const {
    mesh.vertices = vertices;
    mesh.uvs = uvs;
    mesh.colors = colors;
    // Replaces whatever submeshes the mesh had by a single one.
    mesh.submeshes = {triangles};
    mesh.Changed();
}
