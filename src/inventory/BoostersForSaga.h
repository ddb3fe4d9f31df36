#pragma once

#include <memory>
#include <string>
#include <vector>

#include "inventory/BoosterMetaData.h"
#include "platform/ConfigProvider.h"

// How many of each booster players get when they reach its level.
struct BoosterConfig {
    struct UnlockAmount {
        std::string BoosterId;
        int Amount = 0;
        static void Describe(auto& type) {
            type.Json("BoosterId", &UnlockAmount::BoosterId).Json("Amount", &UnlockAmount::Amount);
        }
    };
    std::vector<UnlockAmount> UnlockAmounts;
    bool UseSuperAimMonocular = false;

    int GetUnlockAmount(InventoryItem booster) const;  // 0 for one that isn't listed
    static void Describe(auto& type) {
        type.With(ConfigProvider{"BoosterConfig"})
            .Json("UnlockAmounts", &BoosterConfig::UnlockAmounts)
            .Json("UseSuperAimMonocular", &BoosterConfig::UseSuperAimMonocular);
    }
};

// Which boosters players may use. They are unlocked one by one along the main map; levels are meant by their index.
class IBoostersForSaga {
public:
    virtual ~IBoostersForSaga() = default;

    virtual bool IsInventoryItemABooster(InventoryItem item) const = 0;
    virtual int GetNumberOfBoosters(InventoryItem booster) const = 0;

    // Whether players can use the booster: now, or at the time when that level was their farthest.
    virtual bool IsBoosterUnlocked(InventoryItem booster) const = 0;
    virtual bool IsBoosterUnlocked(InventoryItem booster, int atMainLevelIndex) const = 0;
    virtual bool IsBoosterUnlockedAtLevelIndex(InventoryItem booster, int mainLevelIndex) const = 0;  // just there
    virtual std::shared_ptr<BoosterMetaData> GetBoosterUnlockingAt(int mainLevelIndex) const = 0;     // null for none
    virtual std::vector<InventoryItem> GetUnlockedBoosters()
        const = 0;  // without those that everybody has from the start
    virtual std::shared_ptr<BoosterMetaData> GetRandomUnlockedBoosterType() const = 0;  // null while there is none
    // Those of the list that are unlocked, and then any of them again until there are as many as asked for. The first
    // of the list stands in for them while none is unlocked.
    virtual std::vector<InventoryItem> GetUnlockedBoostersFromWantedList(const std::vector<InventoryItem>& wanted,
                                                                         int amount) const = 0;

    // Whether the items contain a booster that the player can't use yet. Such items aren't offered for sale.
    bool HasBoosterTooSoon(const std::vector<ItemAmount>& items) const;

    // Boosters that are unlocked, but that the player hasn't been given yet on any of his devices.
    virtual std::vector<InventoryItem> GetBoostersToPresent() const = 0;
    // Whether a new booster has a mark that draws attention to it. A booster that ever had one was presented to the
    // player.
    virtual bool IsBoosterNeedingAttention(InventoryItem booster) const = 0;
    virtual void MarkBoosterToGetAttention(InventoryItem booster, bool isMarked) = 0;
};
