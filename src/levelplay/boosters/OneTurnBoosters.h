#pragma once

#include <memory>
#include <vector>

#include "base/Event.h"
#include "inventory/InventoryItem.h"
#include "levelplay/board/LogicModule.h"
#include "levelplay/board/PieceTypes.h"
#include "presentation/SpawnedEffect.h"
#include "runtime/Fiber.h"

// Bubbles that give a booster for the next turn when they are cleared. The class says which. They are no plain ones,
// whose place a present or another booster may take.
class BoosterPiece : public ColoredPiece {
public:
    static void Describe(auto& type) { type.template Extends<ColoredPiece>(); }
    virtual InventoryItem Booster() const = 0;
};
class ShieldBoosterPiece final : public BoosterPiece {
public:
    static void Describe(auto& type) { type.template Extends<BoosterPiece>(); }
    InventoryItem Booster() const override { return InventoryItem::BoosterShield; }
};
class SuperaimBoosterPiece final : public BoosterPiece {
public:
    static void Describe(auto& type) { type.template Extends<BoosterPiece>(); }
    InventoryItem Booster() const override { return InventoryItem::BoosterSuperAim; }
};
class SuperqueueBoosterPiece final : public BoosterPiece {
public:
    static void Describe(auto& type) { type.template Extends<BoosterPiece>(); }
    InventoryItem Booster() const override { return InventoryItem::BoosterSuperQueue; }
};

// Puts as many of them on the board as the level says, in place of plain bubbles.
class BoosterPieceSpawnModule final : public LogicModule {
public:
    void Begin(LevelSession& session) override;
};

// Gives the boosters that were cleared in a turn when that turn is over, and takes them back after the next one.
// Boosters that the player has for the whole level stay.
class BoosterPieceCollectModule final : public LogicModule {
public:
    void Begin(LevelSession& session) override;
    void TurnCompleted(LevelSession& session) override;
    void End(LevelSession&) override;

private:
    void TryGiveOneTurnBooster(LevelSession& session, InventoryItem booster);
    bool IsAPermanentBooster(LevelSession& session, InventoryItem booster) const;
    Routine Give(LevelSession* session);

    std::vector<InventoryItem> giveOneTurnBoosters;    // earned in this turn
    std::vector<InventoryItem> activeOneTurnBoosters;  // on, until the next turn is over
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    std::vector<Subscription> subscriptions;
};

// Comes down on the screen like a stamp.
class OneTurnBoosterStampEffect final : public SpawnedEffect {
public:
    static void Describe(Description<OneTurnBoosterStampEffect>& type);

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Handle<SceneObject> stamp;
};
