#include "ui/UIProgressBar.h"

#include <algorithm>

void UIProgressBar::Describe(Description<UIProgressBar>& type) {
    type.Extends<Component>()
        .Field("progressSprite", &UIProgressBar::progressSprite)
        .Field("progress", &UIProgressBar::progress)
        .Field("startFill", &UIProgressBar::startFill)
        .Field("pointModifier", &UIProgressBar::pointModifier)
        .Property("Progress", &UIProgressBar::SetProgress, &UIProgressBar::Progress);
}

void UIProgressBar::SetProgress(float value) {
    progress = value > 0 ? std::min(value, 1.0f) : 0;  // the progress may be NaN, when it is a share of nothing
    UpdateSprite();
}

void UIProgressBar::SetStartFill(float value) {
    startFill = value;
    UpdateSprite();
}

void UIProgressBar::SetPointModifier(float value) {
    pointModifier = value;
    UpdateSprite();
}

void UIProgressBar::UpdateSprite() {
    if (progressSprite) progressSprite->SetFillAmount(std::clamp(startFill + progress * pointModifier, 0.0f, 1.0f));
}
