#pragma once

#include <map>

#include "base/Event.h"
#include "cloud/sync/SettingsProvider.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"

class BoostersForSaga final : public IBoostersForSaga {
public:
    struct PersistableState {
        std::map<std::string, int> NeedAttention;  // 0 when it needs none any more

        void MergeFromOther(const PersistableState& newest, const PersistableState*) {
            for (const auto& [booster, mark] : newest.NeedAttention) {
                int& own = NeedAttention[booster];
                own = std::max(own, mark);
            }
        }
        static void Describe(auto& type) {
            type.With(PrivateSettings<PersistableState>("bo")).Json("att", &PersistableState::NeedAttention);
        }
    };

    BoostersForSaga(std::shared_ptr<IInventoryManager> inventory, std::shared_ptr<IUserSettings> settings,
                    std::shared_ptr<IMainProgression> progression);

    bool IsInventoryItemABooster(InventoryItem item) const override { return Find(item) != nullptr; }
    int GetNumberOfBoosters(InventoryItem booster) const override {
        return booster.IsAbsent() ? 0 : inventory->GetAmount(booster);
    }
    bool IsBoosterUnlocked(InventoryItem booster) const override { return IsBoosterUnlocked(booster, Farthest()); }
    bool IsBoosterUnlocked(InventoryItem booster, int atMainLevelIndex) const override;
    bool IsBoosterUnlockedAtLevelIndex(InventoryItem booster, int mainLevelIndex) const override;
    std::shared_ptr<BoosterMetaData> GetBoosterUnlockingAt(int mainLevelIndex) const override;
    std::vector<InventoryItem> GetUnlockedBoosters() const override;
    std::shared_ptr<BoosterMetaData> GetRandomUnlockedBoosterType() const override;
    std::vector<InventoryItem> GetUnlockedBoostersFromWantedList(const std::vector<InventoryItem>& wanted,
                                                                 int amount) const override;
    std::vector<InventoryItem> GetBoostersToPresent() const override;
    bool IsBoosterNeedingAttention(InventoryItem booster) const override;
    void MarkBoosterToGetAttention(InventoryItem booster, bool isMarked) override;

private:
    std::shared_ptr<BoosterMetaData> Find(InventoryItem item) const;
    int Farthest() const { return progression->GetFarthestUnlockedLevelIndex(); }

    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IMainProgression> progression;
    Subscription cheated;
};
