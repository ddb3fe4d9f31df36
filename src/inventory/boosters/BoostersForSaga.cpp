#include "inventory/boosters/BoostersForSaga.h"

#include <algorithm>

#include "runtime/Random.h"

int BoosterConfig::GetUnlockAmount(InventoryItem booster) const {
    const auto found = std::ranges::find(UnlockAmounts, booster.Text(), &UnlockAmount::BoosterId);
    return found == UnlockAmounts.end() ? 0 : found->Amount;
}

// Not by GetMetaData: that something isn't a booster is no mistake.
std::shared_ptr<BoosterMetaData> BoostersForSaga::Find(InventoryItem item) const {
    const auto found = inventory->GetAllMetaData().find(item.Text());
    return found == inventory->GetAllMetaData().end() ? nullptr
                                                      : std::dynamic_pointer_cast<BoosterMetaData>(found->second);
}

bool BoostersForSaga::IsBoosterUnlocked(InventoryItem booster, int atMainLevelIndex) const {
    const auto metaData = Find(booster);
    return metaData && atMainLevelIndex >= metaData->unlockAtLevelIndex;
}

bool BoostersForSaga::IsBoosterUnlockedAtLevelIndex(InventoryItem booster, int mainLevelIndex) const {
    const auto metaData = Find(booster);
    return metaData && mainLevelIndex == metaData->unlockAtLevelIndex;
}

std::shared_ptr<BoosterMetaData> BoostersForSaga::GetBoosterUnlockingAt(int mainLevelIndex) const {
    const auto all = inventory->GetAllMetaDataOf<BoosterMetaData>();
    const auto found =
        std::ranges::find_if(all, [=](const auto& metaData) { return metaData->unlockAtLevelIndex == mainLevelIndex; });
    return found == all.end() ? nullptr : *found;
}

std::vector<InventoryItem> BoostersForSaga::GetUnlockedBoosters() const {
    std::vector<InventoryItem> unlocked;
    for (const auto& metaData : inventory->GetAllMetaDataOf<BoosterMetaData>()) {
        if (metaData->unlockAtLevelIndex >= 1 && metaData->unlockAtLevelIndex <= Farthest())
            unlocked.push_back(metaData->Id());
    }
    return unlocked;
}

std::shared_ptr<BoosterMetaData> BoostersForSaga::GetRandomUnlockedBoosterType() const {
    auto all = inventory->GetAllMetaDataOf<BoosterMetaData>();
    std::erase_if(all, [this](const auto& metaData) { return metaData->unlockAtLevelIndex > Farthest(); });
    return all.empty() ? nullptr : PickRandom(all);
}

std::vector<InventoryItem> BoostersForSaga::GetUnlockedBoostersFromWantedList(const std::vector<InventoryItem>& wanted,
                                                                              int amount) const {
    std::vector<InventoryItem> unlocked;
    std::ranges::copy_if(wanted, std::back_inserter(unlocked),
                         [this](InventoryItem id) { return IsBoosterUnlocked(id); });
    std::vector<InventoryItem> given = unlocked;
    while (!wanted.empty() && std::ssize(given) < amount)
        given.push_back(unlocked.empty() ? wanted.front() : PickRandom(unlocked));
    return given;
}

bool BoostersForSaga::IsBoosterNeedingAttention(InventoryItem booster) const {
    return settings->GetSettings<PersistableState>().NeedAttention.contains(booster.Text());
}

void BoostersForSaga::MarkBoosterToGetAttention(InventoryItem booster, bool isMarked) {
    auto& marks = settings->GetSettings<PersistableState>().NeedAttention;
    if (isMarked)
        marks[booster.Text()] = 1;
    else
        marks.erase(booster.Text());
    settings->SaveLocalSettings();
}

BoostersForSagaSystem BoostersForSagaSystemBuilder::Build() {
    const auto& [inventory, settings, progression] = needed;
    return {std::make_shared<BoostersForSaga>(inventory, settings, progression)};
}
