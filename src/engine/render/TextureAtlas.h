#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/Vectors.h"
#include "engine/render/Material.h"

// Named pictures that share a texture, as puppets and particles need them.
class TextureAtlas : public Asset {
public:
    static void Describe(auto& type) { type.template Extends<Asset>(); }

    // Where a picture lies in the texture, in texture coordinates; a visible stand-in when there is none of this name.
    // Nothing when there is not even that.
    virtual std::optional<Rect> FindRegion(const std::string& name) const = 0;
    virtual std::shared_ptr<Material> GetMaterial() const = 0;
};
