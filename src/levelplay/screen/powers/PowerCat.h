#pragma once

#include <string>
#include <vector>

#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/cannon/GamePowers.h"
#include "runtime/Fiber.h"

// A cat behind its bowl of cookies. It waits, enjoys each cookie, and once the bowl is full it eats all and glows with
// power, until it makes a ball of that.
class PowerCat : public Component {
public:
    enum class State : int { Idle = 0, Happy = 1, Charged = 2 };

    static void Describe(Description<PowerCat>& type);
    void Initialize(MatchFlag color);

    State CurrentState() const { return currentState; }
    void SetState(State state);
    void SetBowlFill(float fill);  // 0 to 1
    void BegForCookies();          // somebody asked for its help too early

    // The ball appears below the target, which owns it from then on. `bubbleSpawned` is called at that moment.
    Routine AnimatePowerPiece(Handle<SceneObject> target, Callback bubbleSpawned);

    Handle<SkeletalAnimation> catAnimation;
    std::string idleAnim = "idle", happyAnim = "happy", eatingAnim = "Eating";
    std::string powerUpStartAnim = "PowerUp_Start", powerUpIdleAnim = "PowerUp_Loop",
                powerUpReleaseAnim = "PowerUp_Release";
    std::string cookiesBowlSlotName = "bowl";
    std::vector<std::string> cookiesBowlImages, boredAnims;  // from empty to full; now and then
    bool ChargedAnimIsLooping = false;                       // whether the cat has been shown full

protected:
    void Update() override { animationFiber.Step(); }

private:
    Routine Idle();
    Routine BeHappy();
    Routine BeCharged();
    Routine Beg();
    Routine PlayOnce(std::string animation, float endEarlier = 0);
    void ShowBowl();

    State currentState = State::Idle;
    MatchFlag color;
    int overrideBowlIndex = -1;  // -1: as the animation has it
    Fiber animationFiber{*this};
    Subscription bowlUpdate;
};
