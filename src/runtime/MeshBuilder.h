#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/Color.h"
#include "base/Vectors.h"

class Mesh;

// Collects rectangles that stand anywhere in space, and makes a mesh of them. Cleared and filled again, it needs no new
// memory.
class MeshBuilder {
public:
    std::vector<vec3> vertices;
    std::vector<vec2> uvs;
    std::vector<Color> colors;
    std::vector<std::uint32_t> triangles;

    void Clear();

    // Adds a rectangle. It reaches `size` from its middle to every side, so it is twice as large. With `isFlipped` it
    // faces the other way.
    void AddQuad(const mat4& world, vec2 size, const Rect& uv, Color color, bool isFlipped = false);
    // Adds a rectangle with a frame, whose colour changes towards the outside. `inset` is the part of the size that
    // lies inside the frame.
    void AddInsetQuad(const mat4& world, vec2 size, const Rect& uv, Color color, Color edgeColor, float inset,
                      bool isFlipped = false);

    void TransformVertices(const mat4& world);
    void Combine(const MeshBuilder& added);
    void Combine(std::span<const MeshBuilder> added);

    void ApplyToMesh(Mesh& mesh) const;

private:
    void AddCorners(const mat4& world, vec2 size, const Rect& uv, Color color);
    void AddTriangles(std::uint32_t first, std::span<const std::uint8_t> corners);
};
