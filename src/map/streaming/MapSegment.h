#pragma once

#include <memory>
#include <string>

#include "engine/render/Texture.h"
#include "runtime/Fiber.h"
#include "ui/UIQuads.h"
#include "ui/UIScrollablePanel.h"

// A picture of the map. It is drawn a little beyond its place on both sides, in the colours of its edges, because a
// narrow window has no pictures beside it and the camera may shake.
class MapPicture final : public UITextureQuad {
public:
    static void Describe(auto& type) { type.template Extends<UITextureQuad>(); }

protected:
    void OnFill(MeshData& data) override;
};

// A picture beside the map. Its outer part is repeated as mirror images as far as the widest windows reach, so that
// the waves go on without a break.
class MapSide final : public UITextureQuad {
public:
    static void Describe(auto& type) { type.template Extends<UITextureQuad>(); }
    void RepeatOuterPart(bool isOnTheLeft, float width) { isLeft = isOnTheLeft, repeated = width; }

protected:
    void OnFill(MeshData& data) override;

private:
    bool isLeft = false;
    float repeated = 0;
};

// A picture of the map's background, which holds its textures only while it is seen: at once a small one, and the large
// one as soon as it is read.
class MapSegment final : public Component, public IScrollVisibility {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    void Initialize(std::string folder, std::string name, bool canBeReplaced);
    bool ElementIsVisible() const override { return Owner().IsActiveSelf(); }
    void SetElementIsVisible(bool isVisible) override;

protected:
    void Disabled() override { loading->Terminate(); }
    void Destroyed() override { Unload(); }

private:
    Routine Load();
    Routine ShowBig();
    void Show(const std::shared_ptr<Texture>& texture);
    void Unload();

    std::string imagePath, imageName;
    bool isReplaceable = false;  // whether a downloaded picture may replace it
    std::shared_ptr<Texture> small, big;
    std::shared_ptr<Fiber> loading = std::make_shared<Fiber>();
};
