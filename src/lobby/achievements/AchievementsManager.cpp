#include <algorithm>
#include <limits>

#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "boot/ManagerRepository.h"
#include "levelplay/board/TWPiece.h"
#include "lobby/Achievements.h"
#include "lobby/AchievementsSystemBuilder.h"
#include "lobby/AchievementsViews.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIViewManager.h"

// ---- The catalogue

void AchievementAsset::Describe(Description<AchievementAsset>& type) {
    type.Extends<Asset>()
        .Field("titleKey", &AchievementAsset::titleKey)
        .Field("descriptionKey", &AchievementAsset::descriptionKey)
        .Field("objective", &AchievementAsset::objective)
        .Field("objectiveThreshold", &AchievementAsset::objectiveThreshold)
        .Field("thresholdType", &AchievementAsset::thresholdType)
        .Field("tag", &AchievementAsset::tag);
    type.Field("iconAtlas", &AchievementAsset::iconAtlas).Field("iconSpriteName", &AchievementAsset::iconSpriteName);
}
std::string AchievementAsset::FormattedTitle() const {
    return Text::Fill(L::Get(titleKey), {L::FormatNumber(objectiveThreshold)});
}
std::string AchievementAsset::FormattedDescription() const {
    return Text::Fill(L::Get(descriptionKey), {L::FormatNumber(objectiveThreshold)});
}

void AchievementAssetPiece::Describe(Description<AchievementAssetPiece>& type) {
    type.Extends<AchievementAsset>().Field("pieceType", &AchievementAssetPiece::pieceType);
}
bool AchievementAssetPiece::AllowProgress(const GameEvent& event) const {
    const auto* piece = event.context.As<TWPiece>();
    return piece && piece->TypeId().typeName == pieceType.typeName;
}

const AchievementReward* AchievementsConfig::GetReward(const std::string& id) const {
    const auto found = std::ranges::find(Rewards, id, &AchievementReward::ID);
    return found == Rewards.end() ? nullptr : &*found;
}

// ---- What is kept

namespace {

int ToProgress(std::int64_t number) {
    return static_cast<int>(
        std::clamp<std::int64_t>(number, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

bool AddsUp(const std::string& id) {
    const auto manager = ManagerRepository::Find<IAchievementsManager>();
    if (!manager) return false;
    const auto found = manager->GetAllMetaData().find(id);
    return found != manager->GetAllMetaData().end() && found->second->AddsUp();
}

}  // namespace

int AchievementsManager::PersistableState::GetProgress(const std::string& id) const {
    const auto found = Progressions.find(id);
    return found == Progressions.end() ? 0 : found->second;
}

bool AchievementsManager::PersistableState::IsClaimed(const std::string& id) const {
    const auto found = Claimed.find(id);
    return found != Claimed.end() && found->second;
}

void AchievementsManager::PersistableState::MergeFromOther(const PersistableState& other,
                                                           const PersistableState* last) {
    for (const auto& [id, progress] : other.Progressions) {
        int& here = Progressions[id];
        here = last && AddsUp(id) ? ToProgress(std::int64_t{here} + progress - last->GetProgress(id))
                                  : std::max(here, progress);
    }
    for (const auto& [id, isClaimed] : other.Claimed) {
        if (isClaimed) Claimed.emplace(id, true);
    }
}

// ---- The manager

AchievementsManager::AchievementsManager(IGameEventManager& gameEvents, std::shared_ptr<IAchievementsHelper> helper,
                                         ConfigGetter<AchievementsConfig> config,
                                         std::shared_ptr<IUserSettings> settings)
    : ManagerWithMetaData(META_ASSET_FOLDER),
      helper(std::move(helper)),
      config(std::move(config)),
      settings(std::move(settings)) {
    for (const auto& [name, achievement] : GetAllMetaData()) {
        all.push_back(achievement);
        byObjective[achievement->objective].push_back(achievement);
    }
    events = gameEvents.onGameEvent.Subscribe([this](const GameEvent& event) { HandleGameEvent(event); });
}

int AchievementsManager::GetAchievementProgress(const AchievementAsset& achievement) const {
    return std::min(State().GetProgress(achievement.Id()), achievement.objectiveThreshold);
}
bool AchievementsManager::IsAchievementCompleted(const AchievementAsset& achievement) const {
    return State().GetProgress(achievement.Id()) >= achievement.objectiveThreshold;
}
bool AchievementsManager::IsAchievementClaimed(const AchievementAsset& achievement) const {
    return State().IsClaimed(achievement.Id());
}
int AchievementsManager::GetTotalUnclaimedAchievements() const {
    return static_cast<int>(std::ranges::count_if(all, [this](const auto& achievement) {
        return IsAchievementCompleted(*achievement) && !IsAchievementClaimed(*achievement);
    }));
}

AchievementReward AchievementsManager::GetRewardForAchievement(const AchievementAsset& achievement) const {
    const auto current = config.Get();
    const AchievementReward* reward = current->GetReward(achievement.Id());
    return {achievement.Id(), reward ? ItemPackageExtensions::GetGifts(reward->Rewards) : std::vector<ItemAmount>()};
}
void AchievementsManager::ClaimAchievement(const AchievementAsset& achievement) {
    State().SetClaimed(achievement.Id());
    settings->SaveLocalSettings();
}

void AchievementsManager::ClearProgressForAchievementsWithTag(const std::string& tag) {
    for (const auto& achievement : all) {
        if (achievement->tag == tag && !IsAchievementCompleted(*achievement)) State().ClearProgress(achievement->Id());
    }
}

// ---- Counting

void AchievementsManager::HandleGameEvent(const GameEvent& event) {
    if (event.type == GameEventType::LevelWon) settings->SaveLocalSettings();
    const auto found = byObjective.find(event.type);
    if (found == byObjective.end()) return;
    for (const auto& achievement : found->second) {
        if (!IsAchievementCompleted(*achievement) && achievement->AllowProgress(event)) Count(achievement, event);
    }
}

void AchievementsManager::Count(const std::shared_ptr<AchievementAsset>& achievement, const GameEvent& event) {
    using Type = AchievementAsset::ThresholdType;
    const int before = State().GetProgress(achievement->Id()), threshold = achievement->objectiveThreshold;
    std::int64_t now = before;
    switch (achievement->thresholdType) {
        case Type::NumberOfEvents:
            ++now;
            break;
        case Type::ValueAccumulatedInEvents:
            now += event.value;
            break;
        case Type::ValueInSingleEvent:
            now = event.value;
            break;
        // Getting more than was asked for doesn't fulfil such an achievement, and must not be shown as progress.
        case Type::ValueInSingleEventExact:
            now = event.value > threshold ? before : event.value;
            break;
    }
    State().SetProgress(achievement->Id(), ToProgress(now));
    if (now < threshold) return;
    settings->SaveLocalSettings();
    FiberCtrl::Pool().Run(helper->QueueNotificationView(achievement), true);
    OnAchievementCompleted.Raise(*achievement);
}

AchievementsSystem AchievementsSystemBuilder::Build() {
    auto& [gameEvents, helper, configuration, settings] = needed;
    return {std::make_shared<AchievementsManager>(*gameEvents, helper,
                                                  configuration->GetConfiguration<AchievementsConfig>(), settings)};
}
template BuilderInfo BuilderOf<AchievementsSystemBuilder>();

// ---- The notice

Routine AchievementsHelper::QueueNotificationView(std::shared_ptr<AchievementAsset> achievement) {
    while (currentlyShowingNotification) co_yield NextFrame{};
    co_yield OnExit{[this] { currentlyShowingNotification = false; }};
    currentlyShowingNotification = true;
    co_yield UIViewManager::Instance().ShowView<AchievementsNotificationView>(achievement).WaitForClose();
}
