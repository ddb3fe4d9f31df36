#pragma once

#include "levelplay/flow/LevelStartView.h"
#include "ui/UILabel.h"

// The least that a view before a level has to do. The game shows its own.
class LevelStartViewExample final : public LevelStartView {
public:
    static void Describe(auto& type) {
        type.template Extends<LevelStartView>()
            .Field("levelName", &LevelStartViewExample::levelName)
            .Message("PressedPlay", &LevelStartViewExample::PressedPlay)
            .Message("PressedClose", &LevelStartViewExample::PressedClose);
    }

    void Initialize(const LevelProxy&, bool, IPlayFlowContext& context) override {
        levelName->SetText(context.GetLevelDescriptionForEndUser());
    }

private:
    void PressedPlay() { PlayButtonClicked.Raise(); }
    void PressedClose() { DismissButtonClicked.Raise(); }
    Handle<UILabel> levelName;
};
