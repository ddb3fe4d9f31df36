#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "inventory/InventoryItem.h"
#include "levelplay/session/LevelSteps.h"
#include "levels/LevelProxy.h"
#include "runtime/Routine.h"

class GameBoard;
class IAnalytics;
class IBoostersForSaga;
class IConfigurationManager;
class IGameEventManager;
class IInventoryManager;
class LevelSession;
class SeagullManager;
class UserCareManager;

// The presents that players collect across levels, as far as a board takes part in that.
class IBonusDrops {
public:
    virtual ~IBonusDrops() = default;
    virtual bool CanSpawnItem() const = 0;  // enough turns were played since the last one
    virtual void ResetMoves() = 0;
    virtual void MarkMove() = 0;
    virtual void CollectDrop() = 0;
    // The text that is shown for a collected present, "Today you will find a friend.", and the progress, "3/10".
    virtual std::string GetMessage() const { return {}; }
    virtual std::string GetProgress() const { return {}; }
};

class NoBonusDrops final : public IBonusDrops {
public:
    bool CanSpawnItem() const override { return false; }
    void ResetMoves() override {}
    void MarkMove() override {}
    void CollectDrop() override {}
};

// What a level asks of the rest of the game. As it is made it asks for nothing: so levels run in tools and tests.
struct LevelServices {
    std::shared_ptr<IGameEventManager> gameEvents;         // may be null
    std::shared_ptr<IAnalytics> analytics;                 // null: nobody takes notes
    std::shared_ptr<IConfigurationManager> configuration;  // null: everything is as its record says
    std::shared_ptr<IInventoryManager> inventory;          // the game's own, which its boosters' buttons ask, too;
                                                           // null: nothing is owned, and nothing is spent
    std::shared_ptr<UserCareManager> userCare;             // null: what a crash takes is gone
    std::shared_ptr<SeagullManager> seagull;               // null: none flies
    std::shared_ptr<IBonusDrops> bonusDrops = std::make_shared<NoBonusDrops>();
    std::shared_ptr<IBoostersForSaga> boosters;  // null: nobody has any
    // Whether the player has come far enough to use a booster in a level. Nobody has, without it.
    std::function<bool(InventoryItem booster, const LevelProxy& level)> isBoosterUnlocked;
    // Whether more balls wait in this level for a player who was away for long. Nowhere, without it.
    std::function<bool(const LevelProxy& level)> hasComebackReward;
    // What players get for a run of wins in their next main level. Nothing, without it.
    std::function<std::vector<ItemAmount>()> streakBonus;
    // Offers an item of the shop for coins. Nothing is for sale without it.
    std::function<Routine(std::string shopItem, EnumeratorResult<bool> wasBought)> buyItem;
    // Offers to fill a cat, by its item of the shop: for coins, or for nothing in a lesson. Nothing is for sale without
    // it.
    std::function<Routine(std::string shopItem, bool isFree, EnumeratorResult<bool> wasBought)> offerPowerRefill;
    // How full the player's piggy bank is, from 0 to 1; nothing while there is none.
    std::function<std::optional<float>()> piggyBankProgress;
    // Makes the board of a level that has one of its own kind. Null, or nobody to ask, stands for the usual one.
    std::function<std::unique_ptr<GameBoard>(LevelSession& session)> makeBoard;
    // Called as a level loads, so that changes from the servers take effect before it begins.
    std::function<void()> deliverCloudData;
    LevelSteps steps;
};
