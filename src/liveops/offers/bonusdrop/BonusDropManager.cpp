#include "liveops/offers/BonusDropManager.h"

#include <algorithm>

#include "boot/BuilderOf.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/session/FortuneCatSettings.h"
#include "liveops/offers/BonusDropSystemBuilder.h"
#include "liveops/offers/bonusdrop/BonusDropViews.h"
#include "runtime/Random.h"
#include "ui/UIViewManager.h"

void BonusDropManager::PersistableState::MergeFromOther(const PersistableState& newest, const PersistableState*) {
    HasSeenExplanation |= newest.HasSeenExplanation;
    Moves = std::max(Moves, newest.Moves);
    Prizes = std::max(Prizes, newest.Prizes);
}

// ---- In levels

bool BonusDropManager::CanSpawnItem() const {
    return State().Moves >= config.Get()->SpawnIntervalInMoves && DropsCollected() < DropsRequiredForPrize();
}
void BonusDropManager::CollectDrop() { inventory->Add(InventoryItem::BonusDrop, 1, "CollectDrop"); }
int BonusDropManager::DropsCollected() const { return inventory->GetAmount(InventoryItem::BonusDrop); }
std::string BonusDropManager::GetMessage() const { return FortuneCatSettings::Instance().GetRandomMessageLocalized(); }
std::string BonusDropManager::GetProgress() const {
    return fmt::format("{}/{}", DropsCollected(), DropsRequiredForPrize());
}

// ---- On the map

bool BonusDropManager::ArePresentsEnabled() const {
    const auto settings = config.Get();
    return progression->GetFarthestUnlockedLevelHumanNumber() >= settings->LevelRequired &&
           settings->ItemsRequiredForPrize >= 1 && settings->SpawnIntervalInMoves > 0;
}

// If the configuration asks for no cookies, there is no prize. Otherwise the machine would give prizes for ever. Nor
// does it open when it has none.
bool BonusDropManager::PrizeAvailable() const {
    return DropsRequiredForPrize() >= 1 && DropsCollected() >= DropsRequiredForPrize() && !Prizes().empty();
}

float BonusDropManager::NormalizedPrizeProgress() const {
    const int required = DropsRequiredForPrize();
    return required == 0 ? 0 : static_cast<float>(DropsCollected()) / static_cast<float>(required);
}

std::vector<ItemAmount> BonusDropManager::Prizes() const {
    std::vector<ItemAmount> prizes = ItemPackageExtensions::GetGifts(config.Get()->RewardPool), locked;
    std::erase_if(prizes, [&](const ItemAmount& prize) {
        const bool isLocked =
            boosters->IsInventoryItemABooster(prize.ItemId) && !boosters->IsBoosterUnlocked(prize.ItemId);
        if (isLocked) locked.push_back(prize);
        return isLocked;
    });
    return prizes.empty() ? locked : prizes;
}

// The cookies and the prize are stored together, so a game that ends here has changed both or neither.
std::optional<ItemAmount> BonusDropManager::ClaimPrize() {
    if (!PrizeAvailable()) return {};
    const ItemAmount prize = PickRandom(Prizes());
    constexpr const char* cause = "ClaimBonusDropPrize";
    // An older version of the game loses the count, and a new device begins with what that has left.
    while (!inventory->AddPresent(fmt::format("cookies/{}", State().Prizes++),
                                  {prize, {InventoryItem::BonusDrop, -DropsRequiredForPrize()}}, cause)) {
    }
    return prize;
}

void BonusDropManager::TryShowPopup(int, MapPopupFlow& flow) {
    if (ArePresentsEnabled() && PrizeAvailable()) flow.AddPopup(ShowMachine());
}
Routine BonusDropManager::ShowMachine() {
    co_yield UIViewManager::Instance().ShowView<BonusDropInfoView>().WaitForClose();
}

BonusDropSystem BonusDropSystemBuilder::Build() {
    const auto& [inventory, boosters, progression, settings, configuration, popups] = needed;
    const auto drops = std::make_shared<BonusDropManager>(inventory, boosters, progression, settings, configuration);
    popups->RegisterPopupObject(drops);
    return {drops};
}
template BuilderInfo BuilderOf<BonusDropSystemBuilder>();
