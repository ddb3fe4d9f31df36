#pragma once

#include <vector>

#include "levelplay/cannon/GamePowers.h"
#include "levels/TutorialStep.h"
#include "presentation/TutorialFinger.h"
#include "presentation/TutorialSpeechBubble.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

class GameView;
class LevelSession;
class PowerSlot;

// Shows the current step of a lesson over the level, which stays within reach: (the session). The screen darkens but
// for what matters, a paw points at it, and the captain says a sentence where it hides none of that.
class TutorialHintArrowView final : public UIView {
public:
    static void Describe(Description<TutorialHintArrowView>& type);

    vec2 CalculateViewSizeForScreen(vec2 screenSize) const override;

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ViewDidAppear() override { hasAppeared = true; }
    void ViewWillDisappear() override;
    void ScreenSizeChanged() override { framesUntilArranged = 2; }
    void Update() override;

private:
    void ButtonClicked();
    void PowerActivated(GamePowers::Power& power);

    // Arranges everything whose place depends on the layout of the level.
    void Arrange();
    void PointAtTile();
    void PointAtPowers();
    void PointAtBooster();
    void HighlightOthers();
    void FingerAndHighlight(bool isHighlighted, vec3 place, float size, Routine waitFirst = {});
    void Highlight(vec3 place, float size);
    void KeepFree(vec3 place, float size);
    void PlaceBubble();
    static Routine WaitForPower(PowerSlot* slot);

    TutorialSpeechBubble& Bubble() const { return *frame->GetInstance<TutorialSpeechBubble>(); }

    Handle<UIInstantiator> frame;
    Handle<SceneObject> button;
    Handle<TutorialFinger> finger;

    LevelSession* session = nullptr;  // null once the view goes
    const TutorialStep* step = nullptr;
    Handle<GameView> gameView;
    std::vector<PowerSlot*> activePowerSlots;
    bool powerActivated = false, hasAppeared = false;
    int framesUntilArranged = 0;
    std::vector<Rect> keptFree;  // in the world
    std::vector<Subscription> subscriptions;
};
