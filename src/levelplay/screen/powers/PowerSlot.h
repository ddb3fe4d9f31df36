#pragma once

#include "base/Curve.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/screen/LevelComponent.h"
#include "levelplay/screen/powers/PowerCat.h"
#include "presentation/SoundDatabase.h"
#include "ui/UILabel.h"
#include "ui/UISpriteVariants.h"

// One cat on the deck, with all that shows how full it is. Each bubble of its colour sends it a cookie. A tap lets a
// full cat loose; one that isn't full can be fed for coins.
class PowerSlot : public LevelComponent {
public:
    enum class State : int {
        Default = 0,
        Filling = 1,
        DrawAttention = 2,
        DrawAttentionCharged = 3,
        Charged = 4,
        Active = 5,
        Aftermath = 6
    };

    // The way of one cookie. Others can subscribe to the event below and change where a cookie starts and ends.
    struct CookieMovementPositions {
        vec3 startWorldPosition, startPos, endPos;
    };
    static inline Event<CookieMovementPositions&> CustomMovementPositions;

    static void Describe(Description<PowerSlot>& type);

    GamePowers::Power* Power() const { return power; }
    MatchFlag Color() const { return matchFlag; }
    State CurrentState() const { return currentState; }

    // PowerStarted is called when any cat is let loose, and PowerEnded when the shot with its power is fired.
    void PowerStarted();
    void PowerEnded();

    MatchFlag matchFlag;
    Handle<PowerCat> catSkeleton;
    Handle<SceneObject> activateButton, cookieCollectTarget, shimmer;
    Handle<UISprite> port;        // in the colour of the cat, like the next two
    Handle<UIFilledSprite> fill;  // the ring that shows how full it is
    Handle<UISprite> sign;        // what its power does
    Curve cookieBounce;           // scale of the port as a cookie arrives

protected:
    void LevelBegins() override;
    void LevelEnds() override { effects.Terminate(); }
    void Update() override;

private:
    void ChargerClicked();
    void ChangeState(State next);
    void ShowButton(const char* text);
    void SetChargedEffects(bool areOn);
    void UpdateProgress(float progress);
    void BecomeActive();

    Routine AnimateCollectedCookie(vec3 start, float progress);
    Routine BouncePort();
    Routine CookieArrived(float progress);
    Routine AnnounceReady();
    Routine ScaleShimmer();
    Routine BuyRefill();
    Routine ShowHunger();
    SoundDatabase::PowerSounds& Sounds() const { return *SoundDatabase::Instance().GetPowerSounds(matchFlag.Text()); }

    State currentState = State::Default;
    GamePowers::Power* power = nullptr;
    bool gotCookiesThisTurn = false, isBuying = false;
    FiberRunner effects{*this};  // cookies on their way, and the shimmer
};
