#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/Color.h"
#include "base/Vectors.h"
#include "engine/render/Texture.h"

// How a mesh is painted: a named shader with its texture and values. Neighbours that share a material are drawn
// together.
class Material : public Asset {
public:
    static void Describe(Description<Material>& type);

    explicit Material(std::string shader = "Unlit/Transparent Colored", std::shared_ptr<Texture> texture = nullptr);
    std::shared_ptr<Material> Copy() const;

    std::string shader;
    std::shared_ptr<Texture> texture;
    vec2 textureOffset{0};
    // Lower queues are drawn first, whatever their depth.
    int queue = 3000;
    std::map<std::string, Color> colors;   // "_TintColor"
    std::map<std::string, float> numbers;  // "_TintAmount"
};
