#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "base/Color.h"
#include "base/Vectors.h"
#include "engine/render/Mesh.h"

// The buffer that widgets fill, one after another. Its origin is the widget's upper left corner: x runs to the width, y
// down to minus the height. Quads are written as four vertices: upper right, lower right, lower left, upper left.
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
    // Adds the triangles for the last quads.
    void AddTrianglesForQuads(int amount, std::size_t submesh);
    // Triangles for all quads, unless there are some already.
    void AddTrisAutomatically();

    // The corners of the box around everything; both 0 when there is nothing.
    std::pair<vec2, vec2> GetMinMax() const;
    // Narrows the mesh towards its bottom. With 1 it ends in a point.
    void TaperDownwards(float amount);

    // Adds shifted copies of the mesh in one colour below it: one for a shadow, and eight around it for an outline.
    static constexpr int outlineCopies = 8;
    struct Effects {
        bool hasShadow = false, hasOutline = false;
        vec2 shadow{0}, outline{0};
        Color shadowColor, outlineColor;
        bool isForAllSubmeshes = true;  // if false, only the first submesh gets them
        std::size_t Copies() const { return (hasShadow ? 1 : 0) + (hasOutline ? outlineCopies : 0); }
    };
    // How opaque the copies are below something that fades. They fade before it, or they would show through; those of
    // an outline also lie on one another.
    static float ShadowAlpha(float alpha) { return alpha * alpha; }
    static float OutlineAlpha(float alpha) { return alpha * alpha * alpha * alpha; }
    void AddEffects(const Effects& effects);

    void ApplyToMesh(Mesh& mesh, vec2 offset);

private:
    std::vector<std::vector<std::uint32_t>> indices;
};
