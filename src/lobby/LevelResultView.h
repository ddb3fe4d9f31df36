#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/animation/ClipAnimation.h"
#include "engine/particles/ParticleSystem.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/screen/PiggyBankCollector.h"
#include "levelplay/session/LevelSession.h"
#include "lobby/level/LevelResultPayoff.h"
#include "presentation/SmallAnimations.h"
#include "runtime/FiberRunner.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

class SoundDefinition;

// The victory: points are counted, stars fly in, a cat dances, and then the player says how it goes on. Shown with the
// session of the won level; closes with a PostLevelPlayedAction.
class LevelResultView final : public UIView {
public:
    // One of the three stars.
    struct AnimatedStar {
        static void Describe(Description<AnimatedStar>& type);
        Routine Animate(float delay, Callback starHit) const;

        Handle<UIWidget> star, glow;
        Handle<SceneObject> start;  // where it comes from
        Handle<ColorPulsator> colorPulsator;
        Handle<ParticleSystem> starGlitter, confetti;
        vec3 endPosition{0};
    };
    static void Describe(Description<LevelResultView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override;
    void ViewWillDisappear() override;
    Routine AnimateOut() override;
    void ScreenSizeChanged() override;
    void Update() override { routines.Step(); }

private:
    void SetDefaults();
    void LoadPayoff();
    void PlacePayoff(float way);  // from 0 to 1, where it stands beside the buttons
    void ShowHighscores();
    void FitHighscores();
    vec3 LowerEdge() const;
    Routine Animate();
    Routine AnimatePoints(int points, int starCount);
    Routine AnimateStars(int starCount);
    Routine StartPayoffAnimation();
    Routine FinalStep();
    void StarHit();

    void DismissClicked() { Close(static_cast<int>(PostLevelPlayedAction::Exit)); }
    void RetryButtonClicked() { Close(static_cast<int>(PostLevelPlayedAction::Retry)); }
    void NextButtonClicked() { Close(static_cast<int>(PostLevelPlayedAction::NextLevel)); }
    void SkipPressed();

    Handle<UILabel> scoreLabel;
    std::vector<AnimatedStar> stars;
    std::vector<Handle<SceneObject>> hideUntilAnimated;
    Handle<SceneObject> buttonMap, buttonRetry, buttonNext, centerButton, skipButton;
    Handle<ClipAnimation> appearAnimation, endUIAnimation;
    Handle<SceneObject> payoffPivot;
    Handle<PiggyBankCollector> piggyBankCollector;
    Handle<LevelResultPayoff> levelResultPayoff;
    // On wide and on tall screens, when it begins and when the buttons have come.
    vec3 payoffPivotPosStart4_3{0}, payoffPivotPosEnd4_3{0}, payoffPivotPosStart16_9{0}, payoffPivotPosEnd16_9{0};
    float payOffScaleStart4_3 = 1, payOffScaleEnd4_3 = 0.8f, payOffScaleStart16_9 = 1.2f, payOffScaleEnd16_9 = 1.1f;

    Handle<UIInstantiator> highscorePanel;
    Handle<SceneObject> aboveHighscores;  // moves up to make room for them

    std::shared_ptr<LevelSession> session;
    Handle<SkeletalAnimation> payoffSkeleton;
    std::map<std::string, SoundDefinition*> sounds;
    Subscription skeletonEvent, highscoresGone;
    Handle<SceneObject> shaken;  // the camera, which shakes with each star that lands
    vec3 placeOfShaken{0};
    bool skipPressed = false, hasHighscores = false;
    float finalStepDelay = 5, payoffWay = 0;
    FiberRunner routines{*this};
};
