#pragma once

#include "ui/UISpriteVariants.h"

// Shows a progress as the filled part of a sprite. Pictures of bars have ends that never empty: the fill runs over a
// part of the sprite.
class UIProgressBar final : public Component {
public:
    static void Describe(Description<UIProgressBar>& type);

    void SetSprite(UIFilledSprite& sprite) { progressSprite = &sprite; }
    float Progress() const { return progress; }  // from 0 to 1
    void SetProgress(float value);
    void SetStartFill(float value);
    void SetPointModifier(float value);
    vec2 FillSize() const { return progressSprite->Size(); }

protected:
    void Update() override { UpdateSprite(); }

private:
    void UpdateSprite();

    Handle<UIFilledSprite> progressSprite;
    float progress = 0;
    float startFill = 0.1f, pointModifier = 0.75f;  // the fill at 0, and what is added up to 1
};
