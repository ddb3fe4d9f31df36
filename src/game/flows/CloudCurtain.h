#pragma once

#include <string>
#include <vector>

#include "base/Curve.h"
#include "boot/FullScreenManager.h"
#include "runtime/Routine.h"
#include "ui/UICamera.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

// Clouds that close over the screen from both sides, and open again when what is behind them has changed. They are in
// the bottom zone of the views, for only those stay when all others are closed.
class CloudCurtain final : public UIView {
public:
    static void Describe(Description<CloudCurtain>& type);
    bool ShowBackfillQuad() const override { return false; }
    static Routine Draw();  // ends when nothing else can be seen any more
    // Moves the curtain in front of views that have opened since; does nothing without a curtain.
    static Routine DrawBack();
    static void Remove();

    struct Bank {
        Handle<SceneObject> left, right;
        float delay = 0;  // comes from so much farther, as share of the way
        static void Describe(Description<Bank>& type);
    };
    struct Sky {
        std::vector<std::string> worlds;
        std::vector<Color> colors;  // of the banks
        static void Describe(Description<Sky>& type);
    };
    std::vector<Bank> banks;  // the farthest first
    std::vector<Sky> skies;
    Handle<UISprite> paw;    // in the middle of the closed ones
    Curve closing, opening;  // how far each half is off the middle, as share of its way

protected:
    // Nobody can aim at what they cover.
    void Enabled() override { UICamera::DisableInput(); }
    void Disabled() override { UICamera::EnableInput(); }

private:
    void Paint();
    Routine Move(Curve way);
};

// Every change of screen happens behind them.
class CloudTransition final : public IFullScreenTransition {
public:
    Routine TransitionOut() override;
    Routine TransitionIn() override { return CloudCurtain::DrawBack(); }
    void FullyOut() override;
};
