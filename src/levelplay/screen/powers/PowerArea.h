#pragma once

#include <vector>

#include "engine/particles/ParticleSystem.h"
#include "levelplay/screen/powers/PowerSlot.h"
#include "ui/Instantiator.h"
#include "ui/UISprite.h"

// The cats on the deck, and the show when one is let loose: it makes a ball of its power, which flies to the cannon and
// waits there as the next shot, while the board darkens and a plank tells what can be done. The rules are those of
// GamePowers.
class PowerArea : public LevelComponent {
public:
    static void Describe(Description<PowerArea>& type);

    // The cats of the colours that the level has.
    std::vector<PowerSlot*> GetEnabledPowers() const;
    std::vector<PowerSlot*> GetChargedPowers() const;

    Handle<GameCannon> gameCannon;
    Handle<SceneObject> chargeLocation, cannonOperatorLocation, piecePivot;
    Handle<ParticleSystem> chargeEffects;
    Handle<UISprite> vignette;
    Handle<UIElement> powerInstructionPlank;
    std::vector<Handle<InstantiatorBase>> slots;

protected:
    void LevelBegins() override;
    void LevelEnds() override { ClearSpecialPiece(); }

private:
    static constexpr float VIGNETTE_ALPHA_IN_AMOUNT = 1.0f / 3;

    void PowerActivated(GamePowers::Power& power);
    void OnShoot();
    bool CanAddCat() const;
    void FinishAnimation();
    void ClearSpecialPiece();
    void AwardPointsForFullCats();
    PowerSlot* GetPowerSlotFromPower(const GamePowers::Power& power) const;
    SceneObject* CreatePieceObject(const PieceId& id) const;

    Routine AnimatePowerActivated(GamePowers::Power* power);
    Routine MoveToOperator(Handle<SceneObject> piece) const;
    Routine FadeVignette(bool isIn);
    Routine MovePlank(bool isIn);

    vec3 plankOnScreen{0};  // where it is when it is shown
    Handle<SceneObject> specialPiece;
    bool isArmed = false;
    Fiber& animationFiber = AddFiber();
};
