#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/Color.h"
#include "base/Vectors.h"

// Triangles to draw, in painting order, in one list for each material. Whoever changes the lists calls Changed.
class Mesh {
public:
    std::vector<vec3> vertices;
    std::vector<vec2> uvs;      // empty: all 0
    std::vector<Color> colors;  // empty: opaque white
    std::vector<std::vector<std::uint32_t>> submeshes;

    void Clear();
    void Changed() { ++version; }
    unsigned Version() const { return version; }
    // The box around all vertices: center and size.
    struct Bounds {
        vec3 center{0}, size{0};
    };
    Bounds GetBounds() const;

private:
    unsigned version = 1;
};
