#pragma once

#include "levelplay/screen/LevelComponent.h"
#include "ui/UIQuads.h"

// What the lens shows: a round picture.
class LensPicture final : public UITextureQuad {
public:
    static void Describe(auto& type) { type.template Extends<UITextureQuad>(); }

protected:
    void OnFill(MeshData& data) override;
};

// Helps a player who aims with the goggles on: bubbles of other colours are dimmed, and where the way of the ball
// leaves the top of the visible board, a lens shows how it goes on.
class SuperAimAids final : public LevelComponent {
public:
    static void Describe(Description<SuperAimAids>& type);

protected:
    void LevelBegins() override;
    void LevelEnds() override;
    void Update() override;

private:
    void AimingStarted();
    void AimingEnded();
    void SetAlpha(float alpha);

    Handle<SceneObject> ocular;
    Handle<Camera> camera;  // shows the place where the shot ends
    Handle<UIElement> visibleArea;
    std::vector<Handle<UIWidget>> quads;
    float shownAlpha = 0;
    bool usesMonocular = false, isAiming = false, isHighlighting = false;
};
