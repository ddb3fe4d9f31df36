#include "liveops/eventmaps/SlidesAndLadders.h"

#include <algorithm>

#include "base/Lists.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/eventmaps/SlidesAndLaddersSystemBuilder.h"
#include "liveops/eventmaps/slides/SlidesAndLaddersFlows.h"
#include "liveops/eventmaps/slides/SlidesAndLaddersReports.h"
#include "liveops/features/PuzzleGame.h"
#include "map/MapPlayClickedEvent.h"
#include "platform/L.h"
#include "platform/SystemInfo.h"
#include "presentation/ViewTutorials.h"
#include "runtime/Random.h"

using InstanceData = SlidesAndLaddersInstanceCustomData;

// ---- Records

void SlidesAndLaddersInstanceCustomData::Describe(Description<SlidesAndLaddersInstanceCustomData>& type) {
    type.Extends<MapFeatureInstanceCustomData>()
        .Json("state", &InstanceData::State)
        .Json("progress", &InstanceData::FarthestUnlockedLevelIndex)
        .Json("current", &InstanceData::CurrentLevelIndex)
        .Json("rc", &InstanceData::RewardsClaimed)
        .Json("nws", &InstanceData::NumberOfCurrentWheelSpins)
        .Json("csw", &InstanceData::CanSpinWheel);
    type.Json("adr", &InstanceData::AddedChestRewards)
        .Json("cl", &InstanceData::CompletedLevels)
        .Json("cf", &InstanceData::CompletedFeature)
        .Json("sc", &InstanceData::SpinCount)
        .Json("rv", &InstanceData::Revision)
        .Json("pd", &InstanceData::PlayingDevice);
}

void SlidesAndLaddersPersistableState::MergeFromOther(const SlidesAndLaddersPersistableState& newest,
                                                      const SlidesAndLaddersPersistableState* last) {
    HasShownTutorial |= newest.HasShownTutorial || (last && last->HasShownTutorial);
    HasShownAdditionalTutorial |= newest.HasShownAdditionalTutorial || (last && last->HasShownAdditionalTutorial);
}

// The device on which the player has come to the last chest wins, or else the one on which more chests were opened.
// Among equals the later state wins, even if the player has slid down in it.
void SlidesAndLaddersHandler::MergeProgress(InstanceData& merged, const InstanceData& current,
                                            const InstanceData& cloud) {
    const auto rank = [last = DotCount() - 1](const InstanceData& record) {
        return std::tuple(last > 0 && record.FarthestUnlockedLevelIndex >= last, record.RewardsClaimed.size(),
                          record.Revision, record.FarthestUnlockedLevelIndex);
    };
    const bool isParticipating = merged.IsParticipating, isClaimed = merged.RewardClaimed;
    const InstanceData& other = rank(cloud) > rank(current) ? current : cloud;
    merged = rank(cloud) > rank(current) ? cloud : current;
    merged.IsParticipating = isParticipating;
    merged.RewardClaimed = isClaimed;
    for (const auto levels : {&InstanceData::CompletedLevels, &InstanceData::RewardsClaimed}) {
        for (const int level : other.*levels) {
            if (!Contains(merged.*levels, level)) (merged.*levels).push_back(level);
        }
    }
    merged.CompletedFeature |= other.CompletedFeature;
    merged.SpinCount = std::max(merged.SpinCount, other.SpinCount);
}

// ---- The way

namespace {

const std::vector<LevelStub>& Dots() {
    static const std::vector<LevelStub> none;
    const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase("SlidesAndLadders");
    return database ? database->LevelStubs() : none;
}

}  // namespace

int SlidesAndLaddersHandler::DotCount() const { return static_cast<int>(Dots().size()); }

const LevelConnection& SlidesAndLaddersHandler::Connection(int dot) const {
    static const LevelConnection none;
    const auto& dots = Dots();
    const auto* connection = dot >= 0 && dot < std::ssize(dots)
                                 ? dynamic_cast<const LevelConnection*>(dots[static_cast<std::size_t>(dot)].MetaData())
                                 : nullptr;
    return connection ? *connection : none;
}

int SlidesAndLaddersHandler::Destination(int dot, bool isWon) const {
    const LevelConnection& connection = Connection(dot);
    return std::clamp(dot + (isWon ? connection.completedLevelSteps : connection.failedLevelSteps), 0,
                      std::max(DotCount() - 1, 0));
}

int SlidesAndLaddersHandler::ChestRank(int dot) const {
    if (!Connection(dot).treasureLevel) return 0;
    int rank = 0;
    for (int i = 0; i <= dot; ++i) rank += Connection(i).treasureLevel;
    return rank;
}

// ---- The player

// The map may have lost dots since the player came to his.
int SlidesAndLaddersHandler::Position() const {
    const InstanceData* record = GetFeatureInstanceCustomData();
    return record ? std::clamp(record->FarthestUnlockedLevelIndex, 0, std::max(DotCount() - 1, 0)) : 0;
}

int SlidesAndLaddersHandler::LevelReached() const {
    return PuzzleGame::PlayerState().FarthestCompletedLevelHumanNumber();
}

bool SlidesAndLaddersHandler::CanSpinWheel() const {
    const InstanceData* record = GetFeatureInstanceCustomData();
    return record && record->CanSpinWheel && !IsFinished() && !IsChest(Position());
}

bool SlidesAndLaddersHandler::IsReadyToPlay(int dot) const {
    return IsRunning() && !IsFinished() && dot == Position() && !CanSpinWheel() && !IsChest(dot);
}

bool SlidesAndLaddersHandler::IsCompleted(int dot) const {
    const InstanceData* record = GetFeatureInstanceCustomData();
    return record && Contains(record->CompletedLevels, dot);
}

bool SlidesAndLaddersHandler::HasChest(int dot) const {
    const InstanceData* record = GetFeatureInstanceCustomData();
    return record && Connection(dot).treasureLevel && !Contains(record->RewardsClaimed, dot);
}

bool SlidesAndLaddersHandler::IsFinished() const {
    const InstanceData* record = GetFeatureInstanceCustomData();
    return record && record->CompletedFeature;
}

std::optional<LevelAccomplishment> SlidesAndLaddersHandler::Result(int dot) const {
    if (!IsCompleted(dot)) return {};
    LevelAccomplishment won;
    won.Points = 1;
    return won;
}

std::vector<ItemAmount> SlidesAndLaddersHandler::ConfiguredRewards() const {
    std::vector<ItemAmount> rewards;
    if (const InstanceData* record = GetFeatureInstanceCustomData()) rewards = record->AddedChestRewards;
    if (const auto settings = GetFeatureInstanceMetaData()) AppendTo(rewards, settings->Rewards);
    return rewards;
}

// ---- What happens to him

namespace {

std::vector<ItemAmount> DrawOne(std::vector<ItemAmount> pool) {
    pool = ItemPackageExtensions::GetGifts(std::move(pool));
    if (pool.empty()) return {};
    return {pool[static_cast<std::size_t>(GlobalRandom::Range(0, static_cast<int>(pool.size())))]};
}

void GrantSpin(InstanceData& record) {
    record.NumberOfCurrentWheelSpins = 0;
    record.CanSpinWheel = true;
}

}  // namespace

// Stores each step at once, so that the player's other devices go on from the same dot.
void SlidesAndLaddersHandler::Store(InstanceData& record, int position) {
    record.FarthestUnlockedLevelIndex = record.CurrentLevelIndex = position;
    ++record.Revision;
    Manager().Save();
    settings->SyncUserSettings();
}

std::optional<SlidesAndLaddersHandler::Spin> SlidesAndLaddersHandler::SpinWheel() {
    InstanceData* record = GetFeatureInstanceCustomData();
    if (!CanSpinWheel()) return {};
    const auto& slots = SlidesAndLaddersSetup::Instance().wheelSlots;
    std::vector<int> faces;
    for (int i = 0; i < std::ssize(slots); ++i) {
        if (!slots[static_cast<std::size_t>(i)].IsReward() || record->NumberOfCurrentWheelSpins < 1) faces.push_back(i);
    }
    if (faces.empty()) return {};
    const int face = faces[static_cast<std::size_t>(GlobalRandom::Range(0, static_cast<int>(faces.size())))];
    const WheelSlot& slot = slots[static_cast<std::size_t>(face)];
    const int from = Position(), to = std::clamp(from + slot.stepsToAdd, 0, DotCount() - 1);

    ++record->SpinCount;
    ++record->NumberOfCurrentWheelSpins;
    record->State = InstanceData::ResultState::None;
    if (slot.IsReward()) {
        services.inventory->AddPresent(fmt::format("{}/spin/{}", InstanceId(), record->SpinCount), {{slot.item, 1}},
                                       "snlWheelReward");
    } else {
        record->CanSpinWheel = IsCompleted(to);
        Lessons().HasShownTutorial = true;
    }
    Store(*record, to);
    SlidesAndLaddersReports::Spun(*analytics, *this, slot, from, to, record->SpinCount);
    return Spin{face, slot, from, to};
}

void SlidesAndLaddersHandler::DotTapped(int dot) {
    const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase(Map());
    if (const LevelProxy level = database ? database->GetLevel(dot) : LevelProxy::Invalid; level.IsValid())
        analytics->LogEvent(MapPlayClickedEvent(level, "dotMap"));
}

void SlidesAndLaddersHandler::LevelStarted(int dot) {
    InstanceData* record = GetFeatureInstanceCustomData();
    if (!record || !IsReadyToPlay(dot)) return;
    record->State = InstanceData::ResultState::Failed;
    record->PlayingDevice = SystemInfoHelper::DeviceID();
    ++record->Revision;
    Manager().Save();  // requests wait while a level is played, so other devices hear of this together with its result
}

void SlidesAndLaddersHandler::LevelLeft(int dot, const std::string& sessionId) {
    InstanceData* record = GetFeatureInstanceCustomData();
    if (!record || !IsReadyToPlay(dot)) return;
    record->State = InstanceData::ResultState::None;
    Store(*record, dot);
    SlidesAndLaddersReports::Played(*analytics, {dot, dot, false, {}, {}}, 0, sessionId);
}

std::optional<SlidesAndLaddersHandler::LevelResult> SlidesAndLaddersHandler::LevelEnded(int dot, bool isWon,
                                                                                        const std::string& sessionId) {
    InstanceData* record = GetFeatureInstanceCustomData();
    if (!record || !IsReadyToPlay(dot)) return {};
    LevelResult result{dot, Destination(dot, isWon), isWon, {}, {}};
    const int chestRank = isWon && HasChest(dot) ? ChestRank(dot) : 0;
    record->State = InstanceData::ResultState::None;
    if (isWon) {
        if (!IsCompleted(dot)) record->CompletedLevels.push_back(dot);
        if (chestRank > 0) {
            record->RewardsClaimed.push_back(dot);
            result.chest = DrawOne(Config()->LevelRewards);
        }
    } else if (result.reached < dot) {
        result.slideReward = DrawOne(Config()->SlidesRewards);
        AppendTo(record->AddedChestRewards, result.slideReward);
    }
    if (isWon || result.reached != dot) GrantSpin(*record);
    record->FarthestUnlockedLevelIndex = result.reached;  // set before the inventory stores everything
    if (!result.chest.empty() && !services.inventory->AddPresent(fmt::format("{}/{}", InstanceId(), dot), result.chest,
                                                                 fmt::format("snlChestReward{}", chestRank)))
        result.chest.clear();
    Store(*record, result.reached);
    SlidesAndLaddersReports::Played(*analytics, result, chestRank, sessionId);
    return result;
}

// Ends a level in which the game was closed. An older version may also have stored a victory without its consequences.
std::optional<SlidesAndLaddersHandler::LevelResult> SlidesAndLaddersHandler::EndInterruptedLevel() {
    const InstanceData* record = GetFeatureInstanceCustomData();
    using enum InstanceData::ResultState;
    if (!record || (record->State != Failed && record->State != Completed)) return {};
    if (!record->PlayingDevice.empty() && record->PlayingDevice != SystemInfoHelper::DeviceID()) return {};
    return LevelEnded(Position(), record->State == Completed, "");
}

bool SlidesAndLaddersHandler::GiveReward() {
    if (!HasPrize()) return false;
    InstanceData* record = GetFeatureInstanceCustomData();
    record->CompletedFeature = true;
    const bool isGiven = services.inventory->AddPresent(InstanceId(), Rewards(), "snlFinalChestReward");
    Store(*record, Position());
    Manager().RenewReminders(*this);
    return isGiven;
}

std::string SlidesAndLaddersHandler::GetNotificationText(TimeSpan left, const FeatureInstance&) const {
    return Text::Fill(L::Get("There is only {0} hours left to play slides and ladders"),
                      {fmt::format("{}", left.TotalHours())});
}

std::shared_ptr<IFlow> SlidesAndLaddersHandler::CreateMapFlow() {
    return std::make_shared<SlidesAndLaddersMapFlow>(
        std::static_pointer_cast<SlidesAndLaddersHandler>(shared_from_this()), services.maps);
}

namespace {

// Lets the captain explain the wheel to players who have never spun it.
class SlidesAndLaddersTutorial final : public ITutorialCondition {
public:
    explicit SlidesAndLaddersTutorial(std::weak_ptr<SlidesAndLaddersHandler> event) : event(std::move(event)) {}
    std::string_view Identifier() const override { return "SlidesAndLaddersTutorial"; }
    bool CanRun() const override {
        const auto present = event.lock();
        return present && present->CanSpinWheel() && !present->Lessons().HasShownTutorial;
    }

private:
    std::weak_ptr<SlidesAndLaddersHandler> event;
};

}  // namespace

SlidesAndLaddersSystem SlidesAndLaddersSystemBuilder::Build() {
    const auto& [features, configuration, inventory, popups, maps, sideButtons, settings, analytics, tutorials] =
        needed;
    const auto handler = std::make_shared<SlidesAndLaddersHandler>(
        MapFeatureServices{features, configuration, inventory, maps}, settings, analytics);
    RegisterMapFeature(handler, *features, *popups, *sideButtons);
    tutorials->AddCondition(std::make_shared<SlidesAndLaddersTutorial>(handler));
    return {handler};
}
template BuilderInfo BuilderOf<SlidesAndLaddersSystemBuilder>();
