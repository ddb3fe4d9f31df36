#pragma once

#include <memory>

#include "engine/particles/ParticleSystem.h"
#include "runtime/Fiber.h"
#include "ui/UIWidget.h"

// Shows what a touch does, beyond the paw itself: a cannon that aims.
class IShownTouch {
public:
    virtual ~IShownTouch() = default;
    virtual void Begin(vec2 place) = 0;
    virtual void Move(vec2 place) = 0;  // in each frame
    virtual void End() = 0;             // not called when the player goes on with a touch of his own
};

// The paw that shows what to touch. It stops while the player touches the screen, and begins anew afterwards. Where
// more is shown than the touch it sways, so that this is seen. Where the screen ends below it, it comes from above.
class TutorialFinger final : public Component {
public:
    enum class FingerState : int { Disabled = 0, Up = 1, Down = 2 };

    static void Describe(Description<TutorialFinger>& type);

    // Points at a place in the world. If there is a routine to wait for, it begins after that.
    void Begin(vec3 place, std::shared_ptr<IShownTouch> shownTouch = nullptr, bool isSlow = false,
               Routine waitFirst = {});
    void End();
    void UpdateFingerSprites(FingerState state);

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override { fiber.Terminate(); }

private:
    Routine Point(Routine waitFirst);
    void EndTouch();

    Handle<UIWidget> fingerSpriteUp, fingerSpriteDown;
    Handle<ParticleSystem> fingerPing;
    Handle<UIElement> screen;
    Curve wiggleCurve, bigWiggleCurve;  // how far it goes to the side, by the seconds

    vec3 worldPos{0};
    std::shared_ptr<IShownTouch> touch;
    bool isTouching = false, isSlow = false;
    Fiber fiber{FiberBucket::Manual};
};
