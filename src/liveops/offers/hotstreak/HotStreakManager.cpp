#include "liveops/offers/HotStreakManager.h"

#include <algorithm>

#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "levels/LevelDatabase.h"
#include "liveops/features/PuzzleGame.h"
#include "liveops/offers/HotStreakSystemBuilder.h"
#include "liveops/offers/hotstreak/HotStreakEvents.h"
#include "liveops/offers/hotstreak/HotStreakViews.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

HotStreakManager::HotStreakManager(std::weak_ptr<IFeatureManager> manager, IPlayFlowEvents& playFlows,
                                   std::shared_ptr<IConfigurationManager> configuration,
                                   std::shared_ptr<IAnalytics> analytics)
    : FeatureTypeHandler(std::move(manager)), config(std::move(configuration)), analytics(std::move(analytics)) {
    playFlowCreated = playFlows.PlayFlowCreated.Subscribe([this](std::shared_ptr<ICorePlayFlow> flow) {
        flow->LevelWon.SubscribeForever([this](const std::shared_ptr<ILevelAttempt>& attempt) {
            if (attempt->WasCompletedForTheFirstTime()) IncreaseProgress(attempt->Level());
        });
        flow->LevelEndedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) -> Routine {
            if (attempt->DidPlayAndFail()) ResetProgress(attempt->Level());
            return {};
        });
    });
}

// ---- Wins and losses

// Whether a level counts for the streak: one of the main map, including its gates. Levels that are won again, or left
// before the first shot, change nothing.
bool HotStreakManager::Counts(const LevelProxy& level) const {
    return IsHotStreakActive() && dynamic_cast<MainLevelDatabase*>(level.RootDatabase().get());
}

void HotStreakManager::IncreaseProgress(const LevelProxy& level) {
    if (!Counts(level)) return;
    SetProgress(Progress() + 1);
    Log(HotStreakTierReachedEvent(), level);
}

void HotStreakManager::ResetProgress(const LevelProxy& level) {
    if (!Counts(level)) return;
    HotStreakLostEvent lost;
    lost.streakLength = Progress();
    Log(lost, level);
    SetProgress(0);
    Manager().Save();
}

template <class E>
void HotStreakManager::Log(E event, const LevelProxy& level) const {
    event.featureInstanceId = GetActivatedFeature()->Id();
    event.levelMapNumber = level.HumanNumber();
    event.tierReached = Standing().CurrentTierIndex() + 1;
    analytics->LogEvent(std::move(event));
}

// Stores the number of wins. Beyond the last tier the player isn't told of them.
void HotStreakManager::SetProgress(int wins) {
    int& stored = GetFeatureInstanceCustomData()->Progress;
    if (wins != stored && wins <= MaxWins()) progressChanged = true;
    stored = wins;
}

// ---- The streak

bool HotStreakManager::IsHotStreakActive() const { return config.Get()->FeatureEnabled && HasActiveFeature(); }
int HotStreakManager::SecondsLeft() const { return FeatureTypeHandler::SecondsLeft(); }

HotStreakStanding HotStreakManager::Standing() const {
    if (!IsHotStreakActive()) return {};
    const FeatureInstance streak = GetActivatedFeature();
    const int wins = streak->GetCustomInstanceData<HotStreakInstanceCustomData>().Progress;
    if (streak->GetFeatureData().IsLocal()) return {wins, config.Get()->Tiers};
    const auto settings = GetMetaData(streak->GetFeatureData());
    return {wins, settings ? settings->Tiers : std::vector<HotStreakTier>()};
}

Routine HotStreakManager::ShowProgressViewAndWait() {
    const HotStreakProgressView::Input input{Standing(), [this] { return SecondsLeft(); }};
    co_yield UIViewManager::Instance().ShowView<HotStreakProgressView>(input).WaitForClose();
    progressChanged = false;
}

// ---- To begin one

bool HotStreakManager::ShouldActivateLocalHotStreak() const {
    const auto settings = config.Get();
    const HotStreakTypeCustomData* data = GetFeatureTypeCustomData();
    return settings->FeatureEnabled && data && !data->HasEverStartedLocalFeature &&
           PuzzleGame::PlayerState().FarthestUnlockedLevelHumanNumber() >= settings->LevelRequiredLocal &&
           Manager().CanActivateLocalFeature(*this);
}
bool HotStreakManager::ShouldActivateHotStreak() const {
    const auto settings = config.Get();
    const HotStreakTypeCustomData* data = GetFeatureTypeCustomData();
    return settings->FeatureEnabled && data && data->HasEverStartedLocalFeature &&
           PuzzleGame::PlayerState().FarthestUnlockedLevelHumanNumber() >= settings->LevelRequiredGlobal &&
           CanActivateFeature();
}

void HotStreakManager::ActivateHotStreak(bool isLocal) {
    if (!isLocal) {
        ActivateFeature();
        return;
    }
    if (!Manager().ActivateLocalFeature(*this, config.Get()->MaxPlayTimeDurationLocal)) return;
    GetFeatureTypeCustomData()->HasEverStartedLocalFeature = true;
    Manager().Save();
}

// ---- As a live event

std::optional<Json> HotStreakManager::UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) {
    if (fromVersion < 0 || toVersion != fromVersion + 1 || toVersion > MetaDataVersion()) return std::nullopt;
    return metaData;
}

void HotStreakManager::FadeToBlack() {
    if (ShouldDeactivateFeature()) DeactivateFeature();
}

std::optional<FeatureNotificationSettings> HotStreakManager::GetFeatureNotificationSettings() const {
    return config.Get()->NotificationSettings;
}
std::string HotStreakManager::GetNotificationText(TimeSpan left, const FeatureInstance&) const {
    return Text::Fill(L::Get("Only {0} hours left till Hot Streaks fizzles out!"),
                      {std::to_string(static_cast<int>(left.TotalHours()))});
}

// Takes the longer streak, even if the player has lost on one device meanwhile.
void HotStreakManager::MergeFeatureInstanceStates(HotStreakInstanceCustomData& merged,
                                                  const HotStreakInstanceCustomData& current,
                                                  const HotStreakInstanceCustomData& cloud) {
    merged.Progress = std::max(current.Progress, cloud.Progress);
}
void HotStreakManager::MergeFeatureTypeState(HotStreakTypeCustomData& merged, const HotStreakTypeCustomData& current,
                                             const HotStreakTypeCustomData& cloud) {
    merged.HasEverStartedLocalFeature = current.HasEverStartedLocalFeature || cloud.HasEverStartedLocalFeature;
}

HotStreakSystem HotStreakSystemBuilder::Build() {
    const auto& [features, playFlows, configuration, analytics, popups] = needed;
    const auto streak = std::make_shared<HotStreakManager>(features, *playFlows, configuration, analytics);
    features->RegisterFeatureHandler(streak);
    for (const auto& popup : MakeHotStreakPopups(streak)) popups->RegisterPopupObject(popup);
    return {streak};
}
template BuilderInfo BuilderOf<HotStreakSystemBuilder>();
