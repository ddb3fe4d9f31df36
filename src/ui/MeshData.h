#pragma once

#include <cstdint>
#include <vector>

#include "base/Color.h"
#include "base/Vectors.h"
#include "engine/render/Mesh.h"

// The buffer that widgets fill, one after another. Its origin is the widget's upper left corner: x runs to the width, y down to
// minus the height. Quads are written as four vertices: upper right, lower right, lower left, upper left.
class MeshData {
public:
    int numSubmeshes = 1;
    std::vector<vec3> verts;
    std::vector<vec2> uvs;
    std::vector<Color> colors;

    bool IsEmpty() const { return verts.empty(); }
    void Clear();
    std::vector<std::uint32_t>& GetIndices(std::size_t submesh = 0);

    // A quad between two corners, with the part of the picture that it shows.
    void AddQuad(vec2 low, vec2 high, vec2 uvLow, vec2 uvHigh, Color color);
    // Triangles for the last quads.
    void AddTrianglesForQuads(int amount, std::size_t submesh);
    // Triangles for all quads, unless there are some already.
    void AddTrisAutomatically();

    void ApplyToMesh(Mesh& mesh, vec2 offset);

private:
    std::vector<std::vector<std::uint32_t>> indices;
};
