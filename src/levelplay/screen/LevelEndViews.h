#pragma once

#include <optional>
#include <vector>

#include "base/Curve.h"
#include "levelplay/screen/PiggyBankCollector.h"
#include "levelplay/session/LevelSteps.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

struct UIEvent;

// A moment over the board when the level has ended, before its result. It goes by itself, or with a tap.
class LevelEndMoment : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>().Field("duration", &LevelEndMoment::duration); }

protected:
    void ViewDidAppear() override { fiber->Start(Pass()); }
    void Update() override;
    void ViewWillDisappear() override { fiber->Terminate(); }
    void Destroyed() override { fiber->Forget(); }
    virtual void Move(float /*time*/) {}  // called in each frame, with the seconds since the view has come in

private:
    Routine Pass();

    float duration = 2;
    bool wasTapped = false;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

// A cheer for a victory.
class LevelCompleteSlideInView final : public LevelEndMoment {
public:
    static void Describe(auto& type) { type.template Extends<LevelEndMoment>(); }

    static Routine Show(Handle<GameView> screen);  // the celebration among the LevelSteps

protected:
    void ViewWillAppear() override;
};

// After a loss: how many cats are still up there, and the heart that it has cost.
class LevelLostView final : public LevelEndMoment {
public:
    struct Loss {
        int catsLeft = 0;
        std::optional<int> heartsLeft;  // nothing when the loss costs no heart
    };
    static void Describe(Description<LevelLostView>& type);

    static Routine Show(Loss loss);

protected:
    void ViewLoad(const ViewParameters&) override;
    void Move(float time) override;

private:
    Handle<UILabel> message;
    Handle<SceneObject> row;
    std::vector<Handle<SceneObject>> hearts;
    Curve fall;  // of the lost heart, in units
    Handle<SceneObject> lostHeart;
    vec3 place{0};  // where it was
};

// A level was lost. Closes with a PostLevelPlayedAction: to leave, or to try again.
class LevelFailedView final : public UIView {
public:
    static void Describe(Description<LevelFailedView>& type);

protected:
    void ViewLoad(const ViewParameters&) override;

private:
    void DismissClicked(UIEvent&);
    void RetryButtonClicked(UIEvent&);

    Handle<PiggyBankCollector> piggyBankCollector;
};
