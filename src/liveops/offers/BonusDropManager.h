#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cloud/sync/UserSettings.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/InventoryItem.h"
#include "levelplay/session/LevelServices.h"
#include "levels/IMainProgression.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

class IInventoryManager;

struct BonusDropConfig {
    int SpawnIntervalInMoves = 0;        // turns between two cookies, whatever levels they belong to
    int ItemsRequiredForPrize = 0;       // how many cookies start the machine
    int LevelRequired = 0;               // the map tells of cookies from this level on
    std::vector<ItemAmount> RewardPool;  // coins and boosters; one of them is the prize, each as likely as the others

    static void Describe(auto& type) {
        type.With(ConfigProvider{"BonusDropConfig"})
            .Json("PresentsSpawnIntervalInMoves", &BonusDropConfig::SpawnIntervalInMoves)
            .Json("PresentsRequiredForBonus", &BonusDropConfig::ItemsRequiredForPrize);
        type.Json("LevelRequiredForPresents", &BonusDropConfig::LevelRequired)
            .Json("RewardPool", &BonusDropConfig::RewardPool);
    }
};

// Fortune cookies that hide in levels. They lie in the inventory until there are enough of them for a machine on the
// map, which takes them and gives a prize.
class BonusDropManager final : public IBonusDrops,
                               public IMapPopup,
                               public std::enable_shared_from_this<BonusDropManager> {
public:
    struct PersistableState {
        bool HasSeenExplanation = false;
        int Moves = 0;   // since the last cookie was hidden
        int Prizes = 0;  // given by the machine so far

        void MergeFromOther(const PersistableState& newest, const PersistableState*);
        static void Describe(auto& type) {
            type.With(PrivateSettings<PersistableState>("pr"))
                .Json("se", &PersistableState::HasSeenExplanation)
                .Json("mo", &PersistableState::Moves)
                .Json("pz", &PersistableState::Prizes);
        }
    };

    BonusDropManager(std::shared_ptr<IInventoryManager> inventory, std::shared_ptr<IBoostersForSaga> boosters,
                     std::shared_ptr<IMainProgression> progression, std::shared_ptr<IUserSettings> settings,
                     std::shared_ptr<IConfigurationManager> configuration)
        : inventory(std::move(inventory)),
          boosters(std::move(boosters)),
          progression(std::move(progression)),
          settings(std::move(settings)),
          config(std::move(configuration)) {}

    // ---- In levels
    bool CanSpawnItem() const override;
    void ResetMoves() override { State().Moves = 0; }
    void MarkMove() override { ++State().Moves; }
    void CollectDrop() override;
    std::string GetMessage() const override;
    std::string GetProgress() const override;  // "3/10"

    // ---- On the map
    bool ArePresentsEnabled() const;
    int DropsCollected() const;
    // What can be won now. A booster that is still locked is among it only when there is nothing else.
    std::vector<ItemAmount> Prizes() const;
    int DropsRequiredForPrize() const { return config.Get()->ItemsRequiredForPrize; }
    bool PrizeAvailable() const;
    float NormalizedPrizeProgress() const;  // above 1 when there are more than enough
    // Takes the cookies and gives the prize, which belongs to the player before it is shown. Nothing while he has too
    // few cookies.
    std::optional<ItemAmount> ClaimPrize();

    std::string_view Name() const override { return "BonusDropManager"; }
    void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) override;

private:
    PersistableState& State() const { return settings->GetSettings<PersistableState>(); }
    Routine ShowMachine();

    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IBoostersForSaga> boosters;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IUserSettings> settings;
    ConfigGetter<BonusDropConfig> config;
};
