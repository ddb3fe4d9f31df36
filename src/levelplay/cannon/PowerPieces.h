// The balls that carry the powers of the cats. One is let loose by the shot that places it, by a shot that comes to
// rest beside it, and by other powers; bubbles that pop around it leave it alone.
#pragma once

#include "levelplay/board/TWPiece.h"
#include "levelplay/cannon/GamePowers.h"

class PowerPieceBase : public TWPiece {
public:
    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    void SpawnedByBoard(Board&) override;
    void Hit(IHitResolver& resolver) override;
    virtual PowerCombination Combination() const = 0;

protected:
    void ShowCombination() const;

private:
    bool hasTriggered = false;
};

// These carry one power each. Only levels place them.
class FirePiece final : public PowerPieceBase {
public:
    static void Describe(auto& type) { type.template Extends<PowerPieceBase>(); }
    PowerCombination Combination() const override { return PowerCombination::Of({PowerColor::Red}); }
};
class PowerPieceVertical final : public PowerPieceBase {
public:
    static void Describe(auto& type) { type.template Extends<PowerPieceBase>(); }
    PowerCombination Combination() const override { return PowerCombination::Of({PowerColor::Blue}); }
};
class PowerPieceHorizontal final : public PowerPieceBase {
public:
    static void Describe(auto& type) { type.template Extends<PowerPieceBase>(); }
    PowerCombination Combination() const override { return PowerCombination::Of({PowerColor::Green}); }
};
class PowerPieceTriple final : public PowerPieceBase {
public:
    static void Describe(auto& type) { type.template Extends<PowerPieceBase>(); }
    PowerCombination Combination() const override { return PowerCombination::Of({PowerColor::Yellow}); }
};

// The ball that carries the powers of all cats that were let loose for this shot.
class ComboPowerPiece final : public PowerPieceBase {
public:
    static void Describe(auto& type) { type.template Extends<PowerPieceBase>(); }
    void Initialize(LevelSession& session) override;
    void SetPowerCombination(PowerCombination combination);
    PowerCombination Combination() const override { return currentCombination; }
    // Three balls at once are carried by bees.
    void OnLaunch();

private:
    PowerCombination currentCombination;
};

// A mark for each power, and one of its own for all of them together.
class ComboPowerLook : public Component {
public:
    static void Describe(Description<ComboPowerLook>& type);
    void Show(PowerCombination combination);
    void ShowBee();

    Handle<SceneObject> yellowPivot, redPivot, bluePivot, greenPivot, finalPowerPivot, bee;
};
