#include "liveops/eventmaps/LevelRow.h"

#include <cstdlib>

#include "base/StableHash.h"
#include "inventory/IInventoryManager.h"
#include "levels/LevelAsset.h"
#include "levels/LevelDatabaseCollection.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"

namespace {

bool IsChest(const LevelProxy& level) { return dynamic_cast<const RewardLevelMetaData*>(level.Stub().MetaData()); }

LevelProxy LevelAt(MapIdentifier map, int index) {
    const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase(map);
    return database ? database->GetLevel(index) : LevelProxy::Invalid;
}

}  // namespace

int LevelRow::LevelCount() const {
    int count = 0;
    for (LevelProxy level = LevelAt(Map(), 0); level.IsValid() && !IsChest(level); level = level.NextLevel()) ++count;
    return count;
}

LevelProxy LevelRow::GetNextLevel() const {
    const LevelProxy next = LevelAt(Map(), FarthestCompletedLevel() + 1);
    return next.IsValid() && !IsChest(next) ? next : LevelProxy::Invalid;
}

// An instance gives the same set on all devices and in all versions of the game.
int LevelRow::LevelSet(int sets) const {
    const FeatureInstance instance = GetActivatedFeature();
    if (!instance || sets < 1) return 0;
    const auto settings = Manager().GetFeatureInstanceMetaData<LevelRowMetaData>(instance->GetFeatureData());
    const int wanted = settings ? settings->levelSetOverrideIndex : 0;
    if (wanted >= 1 && wanted <= sets) return wanted - 1;
    return static_cast<int>(std::abs(std::int64_t{StableHash(instance->Id())}) % sets);
}

std::optional<LevelAccomplishment> LevelRow::Result(int index) const {
    if (FarthestCompletedLevel() < index) return {};
    LevelAccomplishment won;
    won.Points = 1;
    return won;
}

std::string LevelRow::TimeLeftAsText() const {
    return SecondsLeft() <= 0 && LevelsLeft() == 1 ? L::Get("Last chance!") : MapFeature::TimeLeftAsText();
}

bool LevelRow::GiveReward() {
    if (!HasPrize()) return false;
    Record()->RewardClaimed = true;
    const bool isGiven = services.inventory->AddPresent(InstanceId(), Rewards(), RewardCause());
    Manager().Save();
    Manager().RenewReminders(*this);
    return isGiven;
}

// ---- Its map

std::shared_ptr<IFlow> LevelRowMapFlow::CreatePlayFlow(int dotIndex) {
    const LevelProxy next = row->GetNextLevel();
    return next.IsValid() && next.Index() == dotIndex ? CreatePlayFlow(next) : nullptr;
}

Routine LevelRowMapFlow::PlayOut(int dotToOpen) {
    co_yield AnimateProgress();
    if (row->HasPrize()) {
        co_yield row->ClaimReward();
        EndThisFlow();
    } else if (row->SecondsLeft() < 1) {
        co_yield row->TellOfEnd();
        EndThisFlow();
    } else if (dotToOpen >= 0) {
        StartFlowForDot(dotToOpen);
    }
}

// Shows what is in the chest.
void LevelRowMapFlow::ChestTapped() { FiberCtrl::Pool().Run(row->ShowStartView(true, {})); }
