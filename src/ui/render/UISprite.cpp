#include "ui/UISprite.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "ui/UIProjectSettings.h"

namespace {

// A column or row of the picture: where it ends, and the place in the texture that belongs to it.
struct Slice {
    enum Stage { First, Center, Last };
    float position, texture;
    Stage stage;
};

struct Slices {
    std::array<Slice, 4> list;
    int count = 0;
    void Add(float position, float texture, Slice::Stage stage) {
        list[static_cast<std::size_t>(count++)] = {position, texture, stage};
    }
};

// Cuts one axis: the borders keep their size, and shrink together where the widget is smaller than both.
Slices Cut(float outerLow, float outerHigh, float innerLow, float innerHigh, float pixels, float texel, bool isHalf,
           float size) {
    const float first = (innerLow - outerLow) * pixels, last = (outerHigh - innerHigh) * pixels;
    const float borders = first + (isHalf ? first : last);
    const float factor = borders > 0 ? std::min(size / borders, 1.0f) : 1;
    Slices slices;
    if (innerLow != outerLow) slices.Add(first * factor, innerLow, Slice::First);
    if (isHalf) {
        slices.Add(size / 2, outerHigh - texel / 2, Slice::Center);
        if (innerLow != outerLow) slices.Add(size - first * factor, innerLow, Slice::Center);
        slices.Add(size, outerLow, innerLow != outerLow ? Slice::Last : Slice::Center);
    } else {
        if (innerHigh != outerHigh) slices.Add(size - last * factor, innerHigh, Slice::Center);
        slices.Add(size, outerHigh, innerHigh != outerHigh ? Slice::Last : Slice::Center);
    }
    return slices;
}

}  // namespace

void UISprite::Describe(Description<UISprite>& type) {
    type.Extends<UIWidget>()
        .Field("mAtlas", &UISprite::mAtlas)
        .Field("mSpriteName", &UISprite::mSpriteName)
        .Field("mFillCenter", &UISprite::mFillCenter)
        .Field("mFillBottom", &UISprite::mFillBottom)
        .Field("mFillSides", &UISprite::mFillSides)
        .Field("mFillTop", &UISprite::mFillTop)
        .Field("mFillLeft", &UISprite::mFillLeft)
        .Field("mFillRight", &UISprite::mFillRight)
        .Field("mMirrored", &UISprite::mMirrored)
        .Field("mMirroredVertically", &UISprite::mMirroredVertically)
        .Field("mKeepAspect", &UISprite::mKeepAspect)
        .Field("mPixelSize", &UISprite::mPixelSize)
        .Field("mMaterialIndex", &UISprite::mMaterialIndex);
}

void UISprite::Initialize() {
    if (mAtlas) return;
    const auto settings = UIProjectSettings::Get();
    mAtlas = settings ? settings->defaultAtlas : nullptr;
}

void UISprite::SetAtlas(std::shared_ptr<UIAtlas> atlas) {
    if (atlas == mAtlas) return;
    mAtlas = std::move(atlas);
    if (mSpriteName.empty() && mAtlas && !mAtlas->Actual().sprites.empty())
        mSpriteName = mAtlas->Actual().sprites.front().name;
    MarkMaterialsDirty();
    MarkAsChanged();
}

void UISprite::SetSpriteName(const std::string& name) {
    if (name == mSpriteName) return;
    mSpriteName = name;
    MarkAsChanged();
}

void UISprite::SetMaterialIndex(int index) {
    if (index == mMaterialIndex) return;
    mMaterialIndex = index;
    MarkMaterialsDirty();
    MarkAsChanged();
}

const UIAtlas::Sprite* UISprite::Sprite() const { return mAtlas ? mAtlas->GetSpriteOrStandIn(mSpriteName) : nullptr; }

std::shared_ptr<Material> UISprite::GetMaterial(std::size_t index) {
    if (index > 0 || !mAtlas) return nullptr;
    const auto& materials = mAtlas->Actual().materials;
    const auto wanted = static_cast<std::size_t>(std::max(mMaterialIndex, 0));
    return wanted < materials.size() ? materials[wanted] : nullptr;
}

bool UISprite::FindPicture(Picture& picture) const {
    picture.sprite = Sprite();
    if (!picture.sprite) return false;
    picture.outer = mAtlas->ToTexCoords(picture.sprite->outer);
    picture.inner = mAtlas->ToTexCoords(picture.sprite->inner);
    const auto texture = mAtlas->GetTexture();
    const vec2 size = texture ? vec2(texture->Width(), texture->Height()) : vec2(1);
    picture.pixels = size * mPixelSize * mAtlas->Actual().pixelSize * picture.sprite->pixelSizeFactor;
    return true;
}

void UISprite::OnFill(MeshData& data) {
    Picture picture;
    if (!FindPicture(picture)) return;
    const auto& [outer, inner, pixels, sprite] = picture;
    vec2 size = Size();
    if (size.x <= 0 || size.y <= 0) return;
    vec2 offset(0);
    if (mKeepAspect && outer == inner) {
        const vec2 own =
            mAtlas->SizeInPixels(sprite->outer) * vec2(sprite->halfSpriteX ? 2 : 1, sprite->halfSpriteY ? 2 : 1);
        if (own.x > 0 && own.y > 0) {
            size = CorrectSizeToAspect(size, own.x / own.y, AspectCorrection::Fit);
            offset = (Size() - size) / 2.0f;
        }
    }
    const auto texture = mAtlas->GetTexture();
    const vec2 texel = texture ? 1.0f / vec2(texture->Width(), texture->Height()) : vec2(0);
    const Slices columns =
        Cut(outer.x, outer.Right(), inner.x, inner.Right(), pixels.x, texel.x, sprite->halfSpriteX, size.x);
    const Slices rows = Cut(outer.y, outer.Top(), inner.y, inner.Top(), pixels.y, texel.y, sprite->halfSpriteY, size.y);

    const auto isHidden = [this](Slice::Stage x, Slice::Stage y) {
        if (y == Slice::Last) return !mFillTop;
        if (y == Slice::First) return !mFillBottom;
        if (x == Slice::Center) return !mFillCenter;
        return !mFillSides && !(x == Slice::First ? mFillLeft : mFillRight);
    };
    vec2 low(0), uvLow(outer.x, outer.y);
    for (int y = 0; y < rows.count; ++y) {
        const Slice& row = rows.list[static_cast<std::size_t>(y)];
        low.x = 0, uvLow.x = outer.x;
        for (int x = 0; x < columns.count; ++x) {
            const Slice& column = columns.list[static_cast<std::size_t>(x)];
            if (!isHidden(column.stage, row.stage)) {
                const vec2 origin(offset.x, -offset.y - size.y);
                AddQuad(data, origin + low, origin + vec2(column.position, row.position), uvLow,
                        {column.texture, row.texture});
            }
            low.x = column.position, uvLow.x = column.texture;
        }
        low.y = row.position, uvLow.y = row.texture;
    }
}

void UISprite::AddQuad(MeshData& data, vec2 low, vec2 high, vec2 uvLow, vec2 uvHigh) const {
    const vec2 size = Size();
    if (mMirrored) {
        std::tie(low.x, high.x) = std::pair(size.x - high.x, size.x - low.x);
        std::swap(uvLow.x, uvHigh.x);
    }
    if (mMirroredVertically) {
        std::tie(low.y, high.y) = std::pair(-size.y - high.y, -size.y - low.y);
        std::swap(uvLow.y, uvHigh.y);
    }
    data.AddQuad(low, high, uvLow, uvHigh, color);
}

bool UISprite::UpdateGeometryColorsOnly(Mesh& mesh) {
    mesh.colors.assign(mesh.vertices.size(), color);
    return true;
}

void UISprite::CorrectAspect(AspectCorrection correction) {
    const UIAtlas::Sprite* sprite = Sprite();
    if (!sprite) return;
    const vec2 own = mAtlas->SizeInPixels(sprite->outer);
    if (own.y > 0) SetSize(CorrectSizeToAspect(Size(), own.x / own.y, correction));
}

vec2 UISprite::PivotOffset() const {
    const UIAtlas::Sprite* sprite = Sprite();
    if (!sprite) return vec2(0);
    const float x[] = {sprite->paddingLeft, (-1 - sprite->paddingRight + sprite->paddingLeft) / 2,
                       -1 - sprite->paddingRight};
    const float y[] = {-sprite->paddingTop, (sprite->paddingBottom + 1 - sprite->paddingTop) / 2,
                       sprite->paddingBottom + 1};
    return {x[static_cast<int>(pivot) % 3], y[static_cast<int>(pivot) / 3]};
}
