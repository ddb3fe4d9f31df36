#include "ui/UIQuads.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/scene/SourceLine.h"

void UITextureQuad::Describe(Description<UITextureQuad>& type) {
    type.Extends<UIWidget>()
        .Field("texture", &UITextureQuad::texture)
        .Field("material", &UITextureQuad::material)
        .Field("shader", &UITextureQuad::shader)
        .Field("mKeepAspect", &UITextureQuad::mKeepAspect)
        .Field("mMirrorX", &UITextureQuad::mMirrorX)
        .Field("mMirrorY", &UITextureQuad::mMirrorY)
        .Field("tiling", &UITextureQuad::tiling)
        .Field("mRepeatSize", &UITextureQuad::mRepeatSize)
        .Field("mRepeatOffset", &UITextureQuad::mRepeatOffset);
}

void UITextureQuad::Initialize() {
    if (texture || !material) SetTexture(texture);
}

void UITextureQuad::SetTexture(std::shared_ptr<Texture> newTexture) {
    if (!ownsMaterial) {
        material = material ? material->Copy() : std::make_shared<Material>(shader);
        ownsMaterial = true;
        MarkMaterialsDirty();
    }
    material->texture = std::move(newTexture);
    MarkAsChanged();
}

void UITextureQuad::SetMaterial(std::shared_ptr<Material> newMaterial) {
    material = std::move(newMaterial);
    ownsMaterial = false;
    MarkMaterialsDirty();
    MarkAsChanged();
}

void UITextureQuad::CorrectAspect(AspectCorrection correction) {
    const auto picture = MainTexture();
    if (picture)
        SetSize(CorrectSizeToAspect(
            Size(), static_cast<float>(picture->Width()) / static_cast<float>(picture->Height()), correction));
}

Rect UITextureQuad::PictureArea() const {
    const vec2 all = Size();
    const auto picture = MainTexture();
    if (!mKeepAspect || !picture) return {0, 0, all.x, all.y};
    const vec2 size = CorrectSizeToAspect(
        all, static_cast<float>(picture->Width()) / static_cast<float>(picture->Height()), AspectCorrection::Fit);
    return {(all.x - size.x) / 2, (size.y - all.y) / 2, size.x, size.y};
}

void UITextureQuad::OnFill(MeshData& data) {
    if (tiling == TileMode::Tile) {
        if (const auto picture = MainTexture()) picture->wrap = Texture::Wrap::Repeat;
        const vec2 size = Size();
        const vec2 times = size / glm::max(mRepeatSize, vec2(1e-3f));
        return data.AddQuad({0, -size.y}, {size.x, 0}, mRepeatOffset, mRepeatOffset + times, color);
    }
    const Rect area = PictureArea();
    data.AddQuad({area.x, area.y - area.height}, {area.x + area.width, area.y}, {0, 0}, {1, 1}, color);
    vec2* uvs = &data.uvs[data.uvs.size() - 4];  // upper right, lower right, lower left, upper left
    if (mMirrorX && mMirrorY)
        std::swap(uvs[1], uvs[3]);
    else if (mMirrorX)
        std::swap(uvs[0], uvs[3]), std::swap(uvs[1], uvs[2]);
    else if (mMirrorY)
        std::swap(uvs[0], uvs[1]), std::swap(uvs[2], uvs[3]);
}

bool UITextureQuad::UpdateGeometryColorsOnly(Mesh& mesh) {
    mesh.colors.assign(mesh.vertices.size(), color);
    return true;
}

// ---- With borders

void UISlicedTextureQuad::Describe(Description<UISlicedTextureQuad>& type) {
    type.Extends<UITextureQuad>()
        .Field("mBorderTop", &UISlicedTextureQuad::mBorderTop)
        .Field("mBorderBot", &UISlicedTextureQuad::mBorderBot)
        .Field("mBorderLeft", &UISlicedTextureQuad::mBorderLeft)
        .Field("mBorderRight", &UISlicedTextureQuad::mBorderRight)
        .Field("mUVBorderTop", &UISlicedTextureQuad::mUVBorderTop)
        .Field("mUVBorderBot", &UISlicedTextureQuad::mUVBorderBot)
        .Field("mUVBorderLeft", &UISlicedTextureQuad::mUVBorderLeft)
        .Field("mUVBorderRight", &UISlicedTextureQuad::mUVBorderRight)
        .Field("mAutoUV", &UISlicedTextureQuad::mAutoUV);
}

void UISlicedTextureQuad::OnFill(MeshData& data) {
    if (const auto picture = MainTexture(); mAutoUV && picture) {
        mUVBorderTop = mBorderTop / static_cast<float>(picture->Height()),
        mUVBorderBot = mBorderBot / static_cast<float>(picture->Height());
        mUVBorderLeft = mBorderLeft / static_cast<float>(picture->Width()),
        mUVBorderRight = mBorderRight / static_cast<float>(picture->Width());
    }
    const Rect area = PictureArea();
    const std::array x{area.x, area.x + mBorderLeft, area.x + area.width - mBorderRight, area.x + area.width};
    const std::array y{area.y - area.height, area.y - area.height + mBorderBot, area.y - mBorderTop, area.y};
    const std::array u{0.0f, mUVBorderLeft, 1 - mUVBorderRight, 1.0f}, v{0.0f, mUVBorderBot, 1 - mUVBorderTop, 1.0f};
    const std::array hasColumn{mBorderLeft > 0, true, mBorderRight > 0}, hasRow{mBorderBot > 0, true, mBorderTop > 0};
    for (std::size_t row = 0; row < 3; ++row) {
        for (std::size_t column = 0; column < 3; ++column) {
            if (!hasRow[row] || !hasColumn[column]) continue;
            data.AddQuad({x[column], y[row]}, {x[column + 1], y[row + 1]}, {u[column], v[row]},
                         {u[column + 1], v[row + 1]}, color);
        }
    }
}

// ---- By path

void UIResourceQuad::Describe(Description<UIResourceQuad>& type) {
    type.Extends<UITextureQuad>()
        .Field("textureResourcePath", &UIResourceQuad::textureResourcePath)
        .Field("loadsAhead", &UIResourceQuad::loadsAhead);
}

void UIResourceQuad::Initialize() { SetTexture(Load(textureResourcePath)); }

void UIResourceQuad::SetTextureResource(std::string path) {
    if (path == textureResourcePath) return;
    Unload();
    textureResourcePath = std::move(path);
    SetTexture(Load(textureResourcePath));
}

std::shared_ptr<Texture> UIResourceQuad::Load(const std::string& path) const {
    if (path.empty()) return nullptr;
    if (auto found = loadsAhead ? Resources::LoadAhead<Texture>(path) : Resources::Load<Texture>(path)) return found;
    Log::Warning("{} shows the texture '{}', which is missing", Whereabouts(Owner()), path);
    return Texture::Missing();
}

void UIResourceQuad::Unload() {
    const auto shown = MainTexture();
    SetTexture(nullptr);
    if (shown && shown.use_count() == 2) Resources::Unload(*shown);  // only the store and this object hold it
}

void UIBytesQuad::Describe(Description<UIBytesQuad>& type) {
    type.Extends<UIResourceQuad>().Field("textureWrapMode", &UIBytesQuad::textureWrapMode);
}

std::shared_ptr<Texture> UIBytesQuad::Load(const std::string& path) const {
    if (path.empty()) return nullptr;
    const auto bytes = Resources::LoadBytes(path);
    auto decoded = std::make_shared<Texture>();
    decoded->wrap = textureWrapMode;
    if (bytes && decoded->Decode(*bytes)) return decoded;
    Log::Warning("{} shows the picture '{}', which {}", Whereabouts(Owner()), path,
                 bytes ? "cannot be read" : "is missing");
    return Texture::Missing();
}

// ---- Round corners

void UIRoundedRect::Describe(Description<UIRoundedRect>& type) {
    type.Extends<UIWidget>()
        .Field("material", &UIRoundedRect::material)
        .Field("cornerSize", &UIRoundedRect::cornerSize)
        .Field("cornerSegments", &UIRoundedRect::cornerSegments);
}

std::shared_ptr<Material> UIRoundedRect::GetMaterial(std::size_t index) {
    static const auto plain = std::make_shared<Material>();
    if (index > 0) return nullptr;
    return material ? material : plain;
}

// The outline runs clockwise from the upper left corner: for each corner an arc around it, then the next one.
void UIRoundedRect::OnFill(MeshData& data) {
    const vec2 size = Size();
    const vec2 corners[] = {{0, 0}, {size.x, 0}, size * vec2(1, -1), {0, -size.y}};
    const int segments = std::max(cornerSegments, 1);
    data.verts.push_back(vec3(size * vec2(0.5f, -0.5f), 0));
    for (int corner = 0; corner < 4; ++corner) {
        for (int step = 0; step <= segments; ++step) {
            const float angle = glm::radians(
                180 - 90 * (static_cast<float>(corner) + static_cast<float>(step) / static_cast<float>(segments)));
            data.verts.emplace_back(corners[corner] + cornerSize * vec2(std::cos(angle), std::sin(angle)), 0);
        }
    }
    const auto count = static_cast<std::uint32_t>(data.verts.size() - 1);
    for (std::uint32_t i = 0; i < count; ++i)
        data.GetIndices().insert(data.GetIndices().end(), {0, 1 + i, 1 + (i + 1) % count});
    data.uvs.resize(data.verts.size(), vec2(0.5f));
    data.colors.resize(data.verts.size(), color);
}

bool UIRoundedRect::UpdateGeometryColorsOnly(Mesh& mesh) {
    mesh.colors.assign(mesh.vertices.size(), color);
    return true;
}

// ---- Running past

void ScrollingResourceQuad::Describe(Description<ScrollingResourceQuad>& type) {
    type.Extends<Component>().Field("scrollSpeed", &ScrollingResourceQuad::scrollSpeed);
}

void ScrollingResourceQuad::Update() {
    const auto* renderer = Get<MeshRenderer>();
    if (!renderer || renderer->materials.empty() || !renderer->materials[0]) return;
    vec2& offset = renderer->materials[0]->textureOffset;
    offset = glm::fract(offset + Time::Delta() * scrollSpeed);
}
