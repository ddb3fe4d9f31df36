#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Vectors.h"
#include "engine/render/TextureAtlas.h"

// Named pictures that share a texture. The baker makes the picture and this asset from a folder of drawings.
class UIAtlas : public TextureAtlas {
public:
    enum class Coordinates : int { Pixels = 0, TexCoords = 1 };

    struct Sprite {
        static void Describe(Description<Sprite>& type);

        std::string name;
        Rect outer{0, 0, 1, 1};  // in pixels from the upper left corner, or in texture coordinates
        Rect inner{0, 0, 1, 1};  // the part that is stretched; the same as outer when no border keeps its size
        float pixelSizeFactor = 1;
        bool halfSpriteX = false, halfSpriteY = false;                               // the other half is drawn mirrored
        float paddingLeft = 0, paddingRight = 0, paddingTop = 0, paddingBottom = 0;  // as fractions of its size
    };

    static void Describe(Description<UIAtlas>& type);

    // Null when there is none; names are exact.
    const Sprite* GetSprite(const std::string& name) const;
    // The sprite with this name, or a visible stand-in if there is none. That is reported once for each name.
    const Sprite* GetSpriteOrStandIn(const std::string& name) const;
    std::vector<std::string> GetListOfSprites() const;

    std::shared_ptr<Texture> GetTexture() const;
    std::shared_ptr<Material> GetMaterial() const override;
    std::optional<Rect> FindRegion(const std::string& name) const override;
    // A rectangle of a sprite in texture coordinates, and in pixels.
    Rect ToTexCoords(Rect rect) const;
    vec2 SizeInPixels(Rect rect) const;

    // The atlas that answers in place of this one, through all replacements.
    const UIAtlas& Actual() const;

    // if none are named, there is one that draws the atlas's own texture
    std::vector<std::shared_ptr<Material>> materials;
    std::vector<Sprite> sprites;
    Coordinates coordinates = Coordinates::Pixels;
    float pixelSize = 1;  // of an atlas pixel on screen
    std::shared_ptr<UIAtlas> replacement;

    void Loaded() override;

private:
    std::map<std::string, std::size_t, std::less<>> byName;
};
