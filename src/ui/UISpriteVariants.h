// Sprites of other shapes than a rectangle, and sprites that move.
#pragma once

#include <string>
#include <vector>

#include "ui/UISprite.h"

// Shows as much of the picture as a share says: from one side, or as a clock hand sweeps.
class UIFilledSprite final : public UISprite {
public:
    enum class FillDirection : int { Horizontal = 0, Vertical = 1, Radial90 = 2, Radial180 = 3, Radial360 = 4 };

    static void Describe(Description<UIFilledSprite>& type);

    float FillAmount() const { return mFillAmount; }
    void SetFillAmount(float amount);

    // For `Set`.
    FillDirection mFillDirection = FillDirection::Radial360;
    bool mInvert = false;  // from the other side; clockwise

protected:
    void OnFill(MeshData& data) override;

private:
    float mFillAmount = 1;
};

// Becomes narrower towards its bottom; at 1 it ends in a point.
class UITaperedSprite final : public UISprite {
public:
    static void Describe(Description<UITaperedSprite>& type);
    float taperAmount = 0;  // for `Set`

protected:
    void OnFill(MeshData& data) override;
};

// A triangle that stands on its tip.
class UITriangleSprite final : public UISprite {
public:
    static void Describe(auto& type) { type.template Extends<UISprite>(); }

protected:
    void OnFill(MeshData& data) override;
};

// Repeats the middle of the picture over its rectangle, from the upper left corner.
class UITiledSprite final : public UISprite {
public:
    static void Describe(auto& type) { type.template Extends<UISprite>(); }

protected:
    void OnFill(MeshData& data) override;
};

// Leads the sprite on its object through all pictures of the atlas whose names begin alike, in the order of their
// names.
class UISpriteAnimation final : public Component {
public:
    static void Describe(Description<UISpriteAnimation>& type);

    void SetNamePrefix(std::string prefix);
    int mFPS = 30;

protected:
    void Created() override { RebuildSpriteList(); }
    void Update() override;

private:
    void RebuildSpriteList();

    std::string mPrefix;
    std::vector<std::string> names;
    std::size_t index = 0;
    float waited = 0;
};
