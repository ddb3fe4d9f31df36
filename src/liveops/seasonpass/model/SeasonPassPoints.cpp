#include "liveops/seasonpass/model/SeasonPassPoints.h"

#include <algorithm>

#include "base/Lists.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levels/EventLevelDatabase.h"

namespace {

constexpr std::string_view mapWhereOneFallsBack = "OneLifeChallenge";

// The tournament or event that the level's map belongs to now. Empty when there is none.
std::string InstanceOf(const LevelProxy& level) {
    const auto* map = dynamic_cast<const EventLevelDatabase*>(level.RootDatabase().get());
    return map ? map->InstanceId() : IMapProgress::NO_INSTANCES;
}

}  // namespace

// ---- Attempts

void MapAttemptsProviderPersistableState::MergeFromOther(const MapAttemptsProviderPersistableState& newest,
                                                         const MapAttemptsProviderPersistableState*) {
    for (const auto& [map, theirs] : newest.Data) {
        const auto [found, isNew] = Data.try_emplace(map, theirs);
        MapAttemptsEntry& ours = found->second;
        if (isNew) continue;
        if (ours.MapInstanceId != theirs.MapInstanceId) {
            ours = theirs;
            continue;
        }
        ours.LatestLevelAttempts = ours.LatestLevelHumanNumber == theirs.LatestLevelHumanNumber
                                       ? std::max(ours.LatestLevelAttempts, theirs.LatestLevelAttempts)
                                       : theirs.LatestLevelAttempts;
        ours.LatestLevelHumanNumber = theirs.LatestLevelHumanNumber;
        for (const int completed : theirs.AlreadyCompletedLevels) {
            if (!Contains(ours.AlreadyCompletedLevels, completed)) ours.AlreadyCompletedLevels.push_back(completed);
        }
    }
}

MapAttemptsProvider::MapAttemptsProvider(std::shared_ptr<IUserSettings> given, IPlayFlowEvents& playFlows)
    : settings(std::move(given)) {
    playFlowCreated = playFlows.PlayFlowCreated.Subscribe([this](std::shared_ptr<ICorePlayFlow> flow) {
        flow->LevelStartedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) -> Routine {
            hasShot = false;
            movesUsed = attempt->GameImplementation()->MovesUsed.Subscribe([this, level = attempt->Level()](int moves) {
                if (moves > 0 && !std::exchange(hasShot, true)) RegisterAttempt(level);
            });
            return {};
        });
    });
}

bool MapAttemptsProvider::ShouldCountAttempts(const LevelProxy& level) const {
    const MapIdentifier map = level.GetMapIdentifier();
    if (level.IsCompleted() || map == "EndlessChallenge") return false;
    const auto found = State().Data.find(map.Text());
    return found == State().Data.end() || found->second.MapInstanceId != InstanceOf(level) ||
           !Contains(found->second.AlreadyCompletedLevels, level.HumanNumber());
}

int MapAttemptsProvider::GetAttempts(const LevelProxy& level) const {
    const auto found = State().Data.find(level.GetMapIdentifier().Text());
    const bool isLatest = found != State().Data.end() && found->second.MapInstanceId == InstanceOf(level) &&
                          found->second.LatestLevelHumanNumber == level.HumanNumber();
    return isLatest ? found->second.LatestLevelAttempts : 0;
}

// Counts an attempt. It is stored together with whatever is saved next.
void MapAttemptsProvider::RegisterAttempt(const LevelProxy& level) {
    const std::string instance = InstanceOf(level), map = level.GetMapIdentifier().Text();
    if (instance.empty() || !ShouldCountAttempts(level)) return;
    MapAttemptsEntry& entry = State().Data[map];
    if (entry.MapInstanceId != instance)
        entry = {.StoreAlreadyCompletedLevels = map == mapWhereOneFallsBack, .MapInstanceId = instance};
    const int number = level.HumanNumber();
    if (entry.LatestLevelHumanNumber != number) {
        if (entry.StoreAlreadyCompletedLevels && entry.LatestLevelHumanNumber > 0 &&
            number > entry.LatestLevelHumanNumber)
            entry.AlreadyCompletedLevels.push_back(entry.LatestLevelHumanNumber);
        entry.LatestLevelHumanNumber = number;
        entry.LatestLevelAttempts = 0;
    }
    ++entry.LatestLevelAttempts;
}

void MapAttemptsProvider::Clear() {
    State().Data.clear();
    settings->SaveLocalSettings();
}

// ---- Points

SeasonPassPlayLevelController::SeasonPassPlayLevelController(Services given, IPlayFlowEvents& playFlows)
    : services(std::move(given)) {
    playFlowCreated = playFlows.PlayFlowCreated.Subscribe([this](std::shared_ptr<ICorePlayFlow> flow) {
        level = flow->Level();
        flow->LevelWon.SubscribeForever([this](const std::shared_ptr<ILevelAttempt>& attempt) { Won(*attempt); });
    });
}

// Whether the level gives points. It still does when the season's time is over, because the season ends only on the
// map.
bool SeasonPassPlayLevelController::CountsPoints(const LevelProxy& level) const {
    return services.activation->IsSeasonRunning() && !services.activation->SeasonPassRequiresClientUpdate() &&
           services.attempts->ShouldCountAttempts(level);
}

int SeasonPassPlayLevelController::PointsOf(const LevelProxy& level, int attempt) const {
    if (!CountsPoints(level)) return 0;
    if (services.progression->GetPoints() >= services.handler->GetFeatureInstanceMetaData()->TotalPoints()) return 0;
    return services.configuration->GetConfig<SeasonPassConfig>()->GetPoints(
        attempt, level.GetLevelDifficulty() == LevelDifficulty::Hard);
}

void SeasonPassPlayLevelController::Won(const ILevelAttempt& attempt) {
    if (!attempt.WasCompletedForTheFirstTime() || !CountsPoints(attempt.Level())) return;
    const int points = GetPointsToBeGainedFromCurrentLevelAttempt();
    services.progression->OnPointsAdded(points);
    PointsForLevelAttemptCalculated.Raise(points, attempt.Level().HumanNumber());
}

int SeasonPassPlayLevelController::GetPointsToBeGainedFromLevelAttempt(const LevelProxy& level) const {
    return PointsOf(level, services.attempts->GetAttempts(level) + 1);
}
int SeasonPassPlayLevelController::GetPointsToBeGainedFromCurrentLevelAttempt() const {
    if (!level) return 0;
    const int begun = services.attempts->GetAttempts(*level);
    return PointsOf(*level, services.attempts->HasShot() ? std::max(begun, 1) : begun + 1);
}
int SeasonPassPlayLevelController::GetPointsToBeGainedFromNextLevelAttempt() const {
    return level ? GetPointsToBeGainedFromLevelAttempt(*level) : 0;
}
