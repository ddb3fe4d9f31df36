#pragma once

#include <optional>
#include <vector>

#include "base/Curve.h"
#include "levelplay/screen/PiggyBankCollector.h"
#include "levelplay/session/LevelSteps.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

class ParticleSystem;
struct UIEvent;

// A cheer over the board when a level was won, before its result. It goes by itself, or with a tap.
class LevelCompleteSlideInView final : public UIView {
public:
    static void Describe(Description<LevelCompleteSlideInView>& type);

    static Routine Show(Handle<GameView> screen);  // the celebration among the LevelSteps

protected:
    void ViewWillAppear() override;
    void ViewDidAppear() override { fiber->Start(Animate()); }
    void Update() override;
    void ViewWillDisappear() override { fiber->Terminate(); }
    void Destroyed() override { fiber->Forget(); }

private:
    Routine Animate();

    Handle<ParticleSystem> particles;  // may be missing
    float duration = 2;
    bool wasTapped = false;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

// The moment after a level was lost: how many cats are still up there, and the heart that it has cost. It goes by
// itself, or with a tap.
class LevelLostView final : public UIView {
public:
    struct Loss {
        int catsLeft = 0;
        std::optional<int> heartsLeft;  // nothing where it costs none
    };
    static void Describe(Description<LevelLostView>& type);

    static Routine Show(Loss loss);

protected:
    void ViewLoad(const ViewParameters&) override;
    void ViewDidAppear() override { fiber->Start(Animate()); }
    void Update() override;
    void ViewWillDisappear() override { fiber->Terminate(); }
    void Destroyed() override { fiber->Forget(); }

private:
    Routine Animate();

    Handle<UILabel> message;
    Handle<SceneObject> row;
    std::vector<Handle<SceneObject>> hearts;
    Curve fall;  // of the lost heart, in units
    float duration = 1.6f;
    std::size_t heartsLeft = 0;
    bool wasTapped = false;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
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
