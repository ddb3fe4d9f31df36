#pragma once

#include <string>

#include "ui/UIAtlas.h"
#include "ui/UILayouts.h"
#include "ui/UIWidget.h"

// Draws one picture of an atlas into its rectangle: stretched, or with its borders kept as they are and only the middle
// stretched.
class UISprite : public UIWidget {
public:
    static void Describe(Description<UISprite>& type);

    const std::shared_ptr<UIAtlas>& Atlas() const { return mAtlas; }
    void SetAtlas(std::shared_ptr<UIAtlas> atlas);
    const std::string& SpriteName() const { return mSpriteName; }
    void SetSpriteName(const std::string& name);
    const UIAtlas::Sprite* Sprite() const;

    // For `Set`.
    bool mFillCenter = true, mFillBottom = true, mFillSides = true, mFillTop = true;  // which parts are drawn
    bool mFillLeft = false, mFillRight = false;  // sides that are drawn although mFillSides is off
    bool mMirrored = false, mMirroredVertically = false;
    bool mKeepAspect = false;  // for a picture without borders
    float mPixelSize = 1;

    void SetMaterialIndex(int index);
    // Resizes the widget to the proportions of the picture.
    void CorrectAspect(AspectCorrection correction = AspectCorrection::Fit);

    vec2 PivotOffset() const override;
    std::shared_ptr<Material> GetMaterial(std::size_t index = 0) override;

protected:
    void Initialize() override;
    void OnFill(MeshData& data) override;
    bool UpdateGeometryColorsOnly(Mesh& mesh) override;

    // What the fills of this class and its subclasses start from.
    struct Picture {
        Rect outer, inner;  // in texture coordinates
        vec2 pixels;        // the size of the texture on screen
        const UIAtlas::Sprite* sprite = nullptr;
    };
    // Without a sprite there is nothing to fill.
    bool FindPicture(Picture& picture) const;
    // Adds a quad between two corners, mirrored like the widget. y runs down from 0.
    void AddQuad(MeshData& data, vec2 low, vec2 high, vec2 uvLow, vec2 uvHigh) const;

private:
    std::shared_ptr<UIAtlas> mAtlas;  // by itself that of the project's settings
    std::string mSpriteName;
    int mMaterialIndex = 0;
};
