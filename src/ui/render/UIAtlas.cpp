#include "ui/UIAtlas.h"

#include <cmath>
#include <set>

#include "base/DidYouMean.h"
#include "base/Log.h"
#include "engine/assets/Resources.h"

void UIAtlas::Sprite::Describe(Description<Sprite>& type) {
    type.Field("name", &Sprite::name)
        .Field("outer", &Sprite::outer)
        .Field("inner", &Sprite::inner)
        .Field("pixelSizeFactor", &Sprite::pixelSizeFactor)
        .Field("halfSpriteX", &Sprite::halfSpriteX)
        .Field("halfSpriteY", &Sprite::halfSpriteY)
        .Field("paddingLeft", &Sprite::paddingLeft)
        .Field("paddingRight", &Sprite::paddingRight)
        .Field("paddingTop", &Sprite::paddingTop)
        .Field("paddingBottom", &Sprite::paddingBottom);
}

void UIAtlas::Describe(Description<UIAtlas>& type) {
    type.Extends<TextureAtlas>()
        .Field("materials", &UIAtlas::materials)
        .Field("sprites", &UIAtlas::sprites)
        .Field("mCoordinates", &UIAtlas::coordinates)
        .Field("mPixelSize", &UIAtlas::pixelSize)
        .Field("mReplacement", &UIAtlas::replacement);
}

void UIAtlas::Loaded() {
    for (std::size_t i = 0; i < sprites.size(); ++i) byName.try_emplace(sprites[i].name, i);
    if (!materials.empty() || replacement) return;
    auto texture = Resources::Load<Texture>(Path());
    if (!texture) Log::Error("the atlas '{}' has no picture", Path());
    materials = {std::make_shared<Material>("Unlit/Transparent Colored", texture ? texture : Texture::Missing())};
}

const UIAtlas& UIAtlas::Actual() const {
    const UIAtlas* atlas = this;
    for (int steps = 0; atlas->replacement && steps < 16; ++steps) atlas = atlas->replacement.get();
    return *atlas;
}

const UIAtlas::Sprite* UIAtlas::GetSprite(const std::string& name) const {
    const UIAtlas& atlas = Actual();
    const auto found = atlas.byName.find(name);
    return found == atlas.byName.end() || name.empty() ? nullptr : &atlas.sprites[found->second];
}

const UIAtlas::Sprite* UIAtlas::GetSpriteOrStandIn(const std::string& name) const {
    if (name.empty()) return nullptr;
    if (const Sprite* sprite = GetSprite(name)) return sprite;
    static std::set<std::string> known;
    if (known.insert(Path() + "/" + name).second) {
        std::vector<std::string_view> names;
        for (const Sprite& sprite : Actual().sprites) names.push_back(sprite.name);
        Log::Warning("the atlas '{}' has no sprite '{}'{}", Path(), name, DidYouMean(name, names));
    }
    return GetSprite("missing");
}

std::vector<std::string> UIAtlas::GetListOfSprites() const {
    std::vector<std::string> names;
    for (const Sprite& sprite : Actual().sprites) names.push_back(sprite.name);
    return names;
}

std::shared_ptr<Material> UIAtlas::GetMaterial() const {
    const UIAtlas& atlas = Actual();
    return atlas.materials.empty() ? nullptr : atlas.materials[0];
}

std::shared_ptr<Texture> UIAtlas::GetTexture() const {
    const auto material = GetMaterial();
    return material ? material->texture : nullptr;
}

std::optional<Rect> UIAtlas::FindRegion(const std::string& name) const {
    const Sprite* sprite = GetSpriteOrStandIn(name);
    return sprite ? std::optional(ToTexCoords(sprite->outer)) : std::nullopt;
}

Rect UIAtlas::ToTexCoords(Rect rect) const {
    const auto texture = GetTexture();
    if (Actual().coordinates == Coordinates::TexCoords || !texture) return rect;
    const vec2 size(texture->Width(), texture->Height());
    return {rect.x / size.x, 1 - (rect.y + rect.height) / size.y, rect.width / size.x, rect.height / size.y};
}

vec2 UIAtlas::SizeInPixels(Rect rect) const {
    const auto texture = GetTexture();
    if (Actual().coordinates == Coordinates::Pixels || !texture) return rect.Size();
    return {std::nearbyint(rect.width * static_cast<float>(texture->Width())),
            std::nearbyint(rect.height * static_cast<float>(texture->Height()))};
}
