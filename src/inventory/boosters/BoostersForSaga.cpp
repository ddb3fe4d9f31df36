#include "inventory/boosters/BoostersForSaga.h"

#include <algorithm>

#include "boot/BuilderOf.h"
#include "inventory/BoostersForSagaSystemBuilder.h"
#include "runtime/Random.h"

int BoosterConfig::GetUnlockAmount(InventoryItem booster) const {
    const auto found = std::ranges::find(UnlockAmounts, booster.Text(), &UnlockAmount::BoosterId);
    return found == UnlockAmounts.end() ? 0 : found->Amount;
}

bool IBoostersForSaga::HasBoosterTooSoon(const std::vector<ItemAmount>& items) const {
    return std::ranges::any_of(items, [this](const ItemAmount& item) {
        return IsInventoryItemABooster(item.ItemId) && !IsBoosterUnlocked(item.ItemId);
    });
}

BoostersForSaga::BoostersForSaga(std::shared_ptr<IInventoryManager> newInventory,
                                 std::shared_ptr<IUserSettings> newSettings,
                                 std::shared_ptr<IMainProgression> newProgression)
    : inventory(std::move(newInventory)), settings(std::move(newSettings)), progression(std::move(newProgression)) {
    // When a developer skips levels, the boosters of those levels count as presented.
    cheated = progression->developerCheated.Subscribe([this] {
        for (const InventoryItem& booster : GetBoostersToPresent()) MarkBoosterToGetAttention(booster, true);
    });
}

// GetMetaData would complain about items that aren't boosters, so this looks them up itself.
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

std::vector<InventoryItem> BoostersForSaga::GetBoostersToPresent() const {
    std::vector<InventoryItem> boosters = GetUnlockedBoosters();
    std::erase_if(boosters, [&marks = settings->GetSettings<PersistableState>().NeedAttention](InventoryItem booster) {
        return marks.contains(booster.Text());
    });
    return boosters;
}

bool BoostersForSaga::IsBoosterNeedingAttention(InventoryItem booster) const {
    const auto& marks = settings->GetSettings<PersistableState>().NeedAttention;
    const auto mark = marks.find(booster.Text());
    return mark != marks.end() && mark->second > 0;
}

void BoostersForSaga::MarkBoosterToGetAttention(InventoryItem booster, bool isMarked) {
    settings->GetSettings<PersistableState>().NeedAttention[booster.Text()] = isMarked;
    settings->SaveLocalSettings();
}

BoostersForSagaSystem BoostersForSagaSystemBuilder::Build() {
    const auto& [inventory, settings, progression] = needed;
    return {std::make_shared<BoostersForSaga>(inventory, settings, progression)};
}
template BuilderInfo BuilderOf<BoostersForSagaSystemBuilder>();
