#pragma once

#include "engine/particles/ParticleSystem.h"
#include "levelplay/cannon/GameCannon.h"
#include "runtime/Fiber.h"
#include "ui/UIWidget.h"

// The paw that shows what to touch. It stops while the player touches the screen, and begins anew afterwards. Where a
// shot is taught it aims the cannon, so that the line of the shot is seen. Where the screen ends below it, it comes
// from above.
class TutorialFinger final : public Component {
public:
    enum class FingerState : int { Disabled = 0, Up = 1, Down = 2 };

    static void Describe(Description<TutorialFinger>& type);

    // Points at a place in the world, with a cannon or without, once the first routine has ended.
    void Begin(vec3 place, GameCannon* aimed = nullptr, bool isSlow = false, Routine waitFirst = {});
    void End();
    void UpdateFingerSprites(FingerState state);

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override { fiber.Terminate(); }

private:
    Routine Point(Routine waitFirst);
    void Aim();
    void EndAim();

    Handle<UIWidget> fingerSpriteUp, fingerSpriteDown;
    Handle<ParticleSystem> fingerPing;
    Handle<UIElement> screen;
    Curve wiggleCurve, bigWiggleCurve;  // how far it goes to the side, by the seconds

    vec3 worldPos{0};
    Handle<GameCannon> cannon;
    bool enableTracer = false, slowAiming = false;
    Fiber fiber{FiberBucket::Manual};
};
