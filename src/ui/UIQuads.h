// Widgets that draw a whole texture, or a plain shape, instead of a sprite.
#pragma once

#include <memory>
#include <string>

#include "ui/UILayouts.h"
#include "ui/UIWidget.h"

// A texture on one quad: stretched, at its own proportions, mirrored, or repeated.
class UITextureQuad : public UIWidget {
public:
    enum class TileMode : int { None = 0, Tile = 1 };

    static void Describe(Description<UITextureQuad>& type);

    std::shared_ptr<Texture> MainTexture() const { return material ? material->texture : nullptr; }
    // Both can also be called while the game runs. The quad then has a material of its own.
    void SetTexture(std::shared_ptr<Texture> texture);
    void SetMaterial(std::shared_ptr<Material> material);
    std::shared_ptr<Material> GetMaterial(std::size_t index = 0) override { return index == 0 ? material : nullptr; }
    // Resizes the widget to the proportions of the texture.
    void CorrectAspect(AspectCorrection correction = AspectCorrection::Fit);

    // For `Set`.
    bool mKeepAspect = false;
    bool mMirrorX = false, mMirrorY = false;  // both: along the diagonal
    TileMode tiling = TileMode::None;
    vec2 mRepeatSize{1}, mRepeatOffset{0};  // of one repetition, in widget units; where it begins, in repetitions

protected:
    void Initialize() override;
    void OnFill(MeshData& data) override;
    bool UpdateGeometryColorsOnly(Mesh& mesh) override;
    // The rectangle that the texture fills, measured from the upper left corner.
    Rect PictureArea() const;

    std::string shader = "Unlit/Transparent Colored";

private:
    std::shared_ptr<Texture> texture;  // as authored
    std::shared_ptr<Material> material;
    bool ownsMaterial = false;
};

// A texture whose borders keep their size.
class UISlicedTextureQuad final : public UITextureQuad {
public:
    static void Describe(Description<UISlicedTextureQuad>& type);

    // For `Set`. In widget units, and as shares of the texture; these follow from those with mAutoUV.
    float mBorderTop = 110, mBorderBot = 110, mBorderLeft = 110, mBorderRight = 110;
    float mUVBorderTop = 0.15f, mUVBorderBot = 0.15f, mUVBorderLeft = 0.15f, mUVBorderRight = 0.15f;
    bool mAutoUV = true;

protected:
    void OnFill(MeshData& data) override;
};

// Shows a texture that is named by its path. All quads with the same path share it, and it is unloaded when the last of
// them has gone.
class UIResourceQuad : public UITextureQuad {
public:
    static void Describe(Description<UIResourceQuad>& type);

    bool loadsAhead = false;  // no frame waits for the texture: it appears when it is there

    const std::string& TextureResource() const { return textureResourcePath; }
    void SetTextureResource(std::string path);

protected:
    void Initialize() override;
    void Destroyed() override { Unload(); }
    virtual std::shared_ptr<Texture> Load(const std::string& path) const;
    virtual void Unload();

private:
    std::string textureResourcePath;
};

// A picture file, with its extension, that this quad decodes for itself alone.
class UIBytesQuad final : public UIResourceQuad {
public:
    static void Describe(Description<UIBytesQuad>& type);

    Texture::Wrap textureWrapMode = Texture::Wrap::Clamp;  // counts when the picture is loaded

protected:
    std::shared_ptr<Texture> Load(const std::string& path) const override;
    void Unload() override { SetTexture(nullptr); }
};

// A plain rectangle with round corners, which reach beyond the widget's edges.
class UIRoundedRect final : public UIWidget {
public:
    static void Describe(Description<UIRoundedRect>& type);

    std::shared_ptr<Material> GetMaterial(std::size_t index = 0) override;

    // For `Set`.
    float cornerSize = 0;
    int cornerSegments = 1;

protected:
    void OnFill(MeshData& data) override;
    bool UpdateGeometryColorsOnly(Mesh& mesh) override;

private:
    std::shared_ptr<Material> material;
};

// Scrolls the texture of the renderer on the same object. All others who use the same material scroll, too.
class ScrollingResourceQuad final : public Component {
public:
    static void Describe(Description<ScrollingResourceQuad>& type);

    vec2 scrollSpeed{0};  // in textures a second

protected:
    void Update() override;
};
