#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/GuardedEvent.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/InventoryItem.h"
#include "levels/IGateManager.h"
#include "levels/IMainProgression.h"
#include "platform/ConfigProvider.h"
#include "runtime/DateHelper.h"

class IConfigurationManager;
class IInventoryManager;

// What waits behind each gate.
struct GateConfig {
    struct GateRewardsInfo {
        int Index = 0;  // only for readers of the configuration
        std::vector<ItemAmount> Rewards;
        static void Describe(auto& type) {
            type.Json("Index", &GateRewardsInfo::Index).Json("Rewards", &GateRewardsInfo::Rewards);
        }
    };
    int QuestRegenerationTime = 0;  // seconds between two levels of a gate
    // Rewards of the first gates, and those of all further gates in turn.
    std::vector<GateRewardsInfo> GateRewards, RewardsCycle;

    std::vector<ItemAmount> RewardsOf(int gateIndex) const;
    static void Describe(auto& type) {
        type.With(ConfigProvider{"GateConfig"}).Json("QuestRegenerationTime", &GateConfig::QuestRegenerationTime);
        type.Json("GateRewards", &GateConfig::GateRewards).Json("RewardsCycle", &GateConfig::RewardsCycle);
    }
};

// The gate at which the player stands. Three keys open it: of friends, one from each, or won in its levels; or it is
// opened at once. In the same step what lay behind it belongs to the player, who stands at the next level: the gate
// counts as a completed entry of the map.
class GateManager final : public IGateManager {
public:
    struct PersistableState {
        std::vector<std::string> FacebookIDs;  // of the friends who gave a key
        int NumberOfKeys = 0;
        std::optional<DateTime> NextPlay;  // when the next level of the gate can be played
        int GateIdentifier = -1;           // which gate all this belongs to

        void MergeFromOther(const PersistableState& newest, const PersistableState*);
        static void Describe(auto& type) {
            type.With(PrivateSettings<PersistableState>("gm")).Json("inv", &PersistableState::FacebookIDs);
            type.Json("ke", &PersistableState::NumberOfKeys).Json("np", &PersistableState::NextPlay);
            type.Json("gi", &PersistableState::GateIdentifier);
        }
    };

    GateManager(std::shared_ptr<IMainProgression> progression, std::shared_ptr<IConfigurationManager> configuration,
                std::shared_ptr<IUserSettings> settings, std::shared_ptr<IInventoryManager> inventory,
                std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>())
        : progression(std::move(progression)),
          configuration(std::move(configuration)),
          settings(std::move(settings)),
          inventory(std::move(inventory)),
          clock(std::move(clock)) {}

    GuardedEvent<LevelProxy> GateReached, KeyAdded, GateUnlocked;

    LevelProxy GetCurrentGate() const;  // Invalid when the player stands on none
    int GetCurrentGateIndex() const;    // counted along the map; -1
    bool PlayerOnGate() const override { return GetCurrentGate().IsValid(); }
    int CurrentGateKeys() const override { return State().NumberOfKeys; }
    int CurrentFriendsGateKeys() const { return static_cast<int>(State().FacebookIDs.size()); }
    bool CurrentGateComplete() const { return CurrentGateKeys() >= 3; }
    LevelProxy CurrentGateLevel() const;  // an error when the player stands on no gate

    // The rewards of the last gate, for the view that shows them. They are returned once, and are empty if the player
    // had got them before.
    std::vector<ItemAmount> TakeNewRewards() { return std::exchange(newRewards, {}); }
    const std::vector<ItemAmount>& NewRewards() const { return newRewards; }

    bool HasPendingKey = false;  // one came that the player hasn't seen yet

    // Adds a key from a friend, who can give only one. Without a name the key was won in a level of the gate. False
    // when it doesn't count.
    bool AddKey(const std::string& fromUserId);
    bool IsUserAlreadyAGateKeyGiver(const std::string& user) const;  // for this gate
    void UnlockGate();                                               // opens the gate without keys
    void UpdateGate() override;
    void ResetGateState();

    // The waiting time between the levels of a gate.
    int SecondsUntilNextPlay() const;
    bool NextPlayReady() const { return SecondsUntilNextPlay() < 0; }
    std::string GetFormattedTimeUntilNextPlay() const;  // "01:02:05"
    void ResetTimer();
    void Developer_SetTimerNow();  // ends it

private:
    PersistableState& State() const { return settings->GetSettings<PersistableState>(); }
    void BeginNewGate();  // starts counting keys anew when the player is at another gate
    void PassGate();
    DateTime EndOfWait() const;  // the end of a waiting time that begins now

    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IVantrelDateTime> clock;
    std::vector<ItemAmount> newRewards;
};
