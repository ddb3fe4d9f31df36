#pragma once

#include "base/Event.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "ui/UIView.h"

// The view before a level. Whoever shows it decides what its buttons mean, and closes it; what the player takes along
// is asked for elsewhere. The template LevelPlaying/LevelStartView holds the game's own.
class LevelStartView : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }

    Event<> PlayButtonClicked, DismissButtonClicked;

    // Called before the view is shown.
    virtual void Initialize(const LevelProxy& level, bool isRetrying, IPlayFlowContext& context) = 0;
};
