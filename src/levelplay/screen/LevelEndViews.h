#pragma once

#include "engine/particles/ParticleSystem.h"
#include "levelplay/screen/PiggyBankCollector.h"
#include "levelplay/session/LevelSteps.h"
#include "runtime/Fiber.h"
#include "ui/UIView.h"

// A cheer for a victory, over the board. It goes by itself, or with a tap.
class LevelCompleteSlideInView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>().Field("particles", &LevelCompleteSlideInView::particles);
    }

    static Routine Show(Handle<GameView> screen);  // the celebration among the LevelSteps

protected:
    void ViewWillAppear() override;
    void ViewDidAppear() override { fiber->Start(Animate()); }
    void Update() override;
    void ViewWillDisappear() override { fiber->Terminate(); }

private:
    Routine Animate();

    Handle<ParticleSystem> particles;  // end before the view goes
    bool wasTapped = false;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};

// A level was lost. Closes with a PostLevelPlayedAction: to leave, or to try again.
class LevelFailedView final : public UIView {
public:
    static void Describe(Description<LevelFailedView>& type);

protected:
    void ViewLoad(const ViewParameters&) override;

private:
    void DismissClicked();
    void RetryButtonClicked();

    Handle<PiggyBankCollector> piggyBankCollector;
};
