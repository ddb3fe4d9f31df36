#include "levelplay/flow/LevelFlowEvents.h"

#include "levels/LevelDatabase.h"

namespace {

void Take(BasicMissionEventBase& event, const LevelInformation& level) {
    event.isTutorial = level.IsTutorial;
    event.levelType = level.LevelType;
    event.levelGoalPiecesTotal = level.TotalGoalPieces;
}

}  // namespace

// ---- What is told

void LevelSessionCreatedEvent::Describe(Description<LevelSessionCreatedEvent>& type) {
    type.Extends<BasicMissionEventBase>().With(AnalyticsEvent{"levelSessionCreated"});
}

MissionStartedEvent::MissionStartedEvent(const ILevelAttempt& attempt) : BasicMissionEvent(attempt.Level()) {
    const auto session = attempt.LevelSession();
    Take(*this, session->GetLevelInformation());
    const auto start = session->StartInfo();
    if (!start) return;
    pregameRegularBoostersUsed = static_cast<int>(start->SelectedRegularPregameBoosters.size());
    pregameUnlimitedBoostersUsed = static_cast<int>(start->SelectedUnlimitedPregameBoosters.size());
    pregameBoostersUsed = *pregameRegularBoostersUsed + *pregameUnlimitedBoostersUsed;
    unlimitedLivesTimeLeft = start->UnlimitedLivesTimeLeft;
    Json::List owned;
    for (const auto& [id, count] : start->BoosterInventory) owned.push_back(JsonTable{{"id", id}, {"count", count}});
    boosterInventory = Json(std::move(owned)).ToText();
}
void MissionStartedEvent::Describe(Description<MissionStartedEvent>& type) {
    type.Extends<BasicMissionEvent>().With(AnalyticsEvent{"levelStarted"});
    type.Parameter("PregameBoostersUsed", &MissionStartedEvent::pregameBoostersUsed, requiredParameter)
        .Parameter("PregameRegularBoostersUsed", &MissionStartedEvent::pregameRegularBoostersUsed, requiredParameter)
        .Parameter("PregameUnlimitedBoostersUsed", &MissionStartedEvent::pregameUnlimitedBoostersUsed,
                   requiredParameter)
        .Parameter("UnlimitedLivesTimeLeft", &MissionStartedEvent::unlimitedLivesTimeLeft, requiredParameter)
        .Parameter("BoosterInventory", &MissionStartedEvent::boosterInventory, requiredParameter);
}

MissionEndEvent::MissionEndEvent(const ILevelAttempt& attempt) : BasicMissionEvent(attempt.Level()) {
    Take(*this, attempt.LevelSession()->GetLevelInformation());
    const PlayedLevelResult& stats = attempt.Stats();
    freebiePaid = stats.FreebiePaid;
    freebieVideoWatched = stats.FreebieVideoWatched;
    if (!stats.FreebieType.empty()) freebieType = stats.FreebieType;
    levelGoalPiecesCollected = stats.GoalPiecesCollected;
    continuesUsed = attempt.NumberOfContinuesUsed();
    ingameBoostersUsed = stats.IngameBoostersUsed;
    levelPoints = stats.Score;
    levelSecondsPlayed = static_cast<int>(attempt.SecondsPlayed());
    movesAddedByContinue = stats.MovesAddedByContinue;
    movesAddedByFreebie = stats.MovesAddedByFreebie;
    movesAddedByGamePiece = stats.MovesAddedByGamePiece;
    movesAddedByInGameBooster = stats.MovesAddedByInGameBooster;
    movesAddedByPreGameBooster = stats.MovesAddedByPreGameBooster;
    movesLeft = stats.MovesLeftBeforeAftermath;
    movesUsed = stats.MovesUsed;
    presentsCollected = stats.PresentsCollected;
}
void MissionEndEvent::Describe(Description<MissionEndEvent>& type) {
    type.Extends<BasicMissionEvent>();
    type.Parameter("FreebiePaid", &MissionEndEvent::freebiePaid)
        .Parameter("FreebieVideoWatched", &MissionEndEvent::freebieVideoWatched)
        .Parameter("FreebieType", &MissionEndEvent::freebieType)
        .Parameter("LevelGoalPiecesCollected", &MissionEndEvent::levelGoalPiecesCollected)
        .Parameter("ContinuesUsed", &MissionEndEvent::continuesUsed)
        .Parameter("IngameBoostersUsed", &MissionEndEvent::ingameBoostersUsed)
        .Parameter("LevelPoints", &MissionEndEvent::levelPoints)
        .Parameter("LevelSecondsPlayed", &MissionEndEvent::levelSecondsPlayed)
        .Parameter("MovesAddedByContinue", &MissionEndEvent::movesAddedByContinue)
        .Parameter("MovesAddedByFreebie", &MissionEndEvent::movesAddedByFreebie)
        .Parameter("MovesAddedByGamePiece", &MissionEndEvent::movesAddedByGamePiece)
        .Parameter("MovesAddedByInGameBooster", &MissionEndEvent::movesAddedByInGameBooster)
        .Parameter("MovesAddedByPreGameBooster", &MissionEndEvent::movesAddedByPreGameBooster)
        .Parameter("MovesLeft", &MissionEndEvent::movesLeft)
        .Parameter("MovesUsed", &MissionEndEvent::movesUsed)
        .Parameter("PresentsCollected", &MissionEndEvent::presentsCollected);
}

// The event is made before the map has stored the result, so the farthest level is still the one that was just won.
MissionCompletedEvent::MissionCompletedEvent(const ILevelAttempt& attempt, const IMainProgression& progression)
    : MissionEndEvent(attempt),
      levelStars(attempt.Stats().Stars),
      firstComplete(attempt.WasCompletedForTheFirstTime()) {
    const LevelProxy reached = progression.GetFarthestUnlockedLevelProxy();
    if (!firstComplete || !reached.IsValid()) return;
    reachedLevelNumber = reached.RootDatabase()->GetHumanNumber(reached);
    reachedLevelFilename = reached.LevelAssetName();
}
void MissionCompletedEvent::Describe(Description<MissionCompletedEvent>& type) {
    type.Extends<MissionEndEvent>().With(AnalyticsEvent{"levelCompleted"});
    type.Parameter("LevelStars", &MissionCompletedEvent::levelStars)
        .Parameter("FirstComplete", &MissionCompletedEvent::firstComplete)
        .Parameter("ReachedLevelNumber", &MissionCompletedEvent::reachedLevelNumber)
        .Parameter("ReachedLevelFilename", &MissionCompletedEvent::reachedLevelFilename);
}
void MissionFailedEvent::Describe(Description<MissionFailedEvent>& type) {
    type.Extends<MissionEndEvent>().With(AnalyticsEvent{"levelFailed"});
}
void MissionAbandonedEvent::Describe(Description<MissionAbandonedEvent>& type) {
    type.Extends<MissionEndEvent>().With(AnalyticsEvent{"levelAbandoned"});
}

LevelContinuedEvent::LevelContinuedEvent(const ILevelAttempt& attempt) : MissionEndEvent(attempt) {
    for (const auto& [goal, left] : attempt.Stats().GoalAmountsLeft) levelGoalsRemaining += left;
}
void LevelContinuedEvent::Describe(Description<LevelContinuedEvent>& type) {
    type.Extends<MissionEndEvent>().With(AnalyticsEvent{"levelContinued"});
    type.Parameter("LevelGoalsRemaining", &LevelContinuedEvent::levelGoalsRemaining);
}

// ---- When it is told

LevelEventsLogger::LevelEventsLogger(std::shared_ptr<IAnalytics> newAnalytics, IPlayFlowEvents& playFlows,
                                     std::shared_ptr<IMainProgression> progression,
                                     std::shared_ptr<IExternalAnalytics> external)
    : analytics(std::move(newAnalytics)), progression(std::move(progression)), external(std::move(external)) {
    analytics->RegisterDecorator<BasicEvent>([id = currentSessionId](BasicEvent& event) {
        if (!id->empty()) event.levelSessionId = *id;
    });
    analytics->RegisterDecorator<BasicMissionEvent>(
        [seed = currentSeed](BasicMissionEvent& event) { event.levelSeed = *seed; });
    playFlowCreated =
        playFlows.PlayFlowCreated.Subscribe([this](std::shared_ptr<ICorePlayFlow> flow) { Follow(*flow); });
}

void LevelEventsLogger::Follow(ICorePlayFlow& flow) {
    flow.LevelSessionStarted.SubscribeForever([this](ILevelSessionRunner& session) {
        *currentSessionId = session.SessionId();
        LevelSessionCreatedEvent event(session.Level());
        Take(event, session.GetLevelInformation());
        analytics->LogEvent(event);
    });
    flow.LevelSessionEnded.SubscribeForever([this](ILevelSessionRunner&) {
        currentSessionId->clear();
        currentSeed->reset();
    });
    flow.LevelStartedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) -> Routine {
        if (attempt->LevelSession()->StartInfo()) *currentSeed = attempt->LevelSeed();
        external->Track("mission_started");
        analytics->LogEvent(MissionStartedEvent(*attempt));
        return {};
    });
    flow.LevelContinuedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) -> Routine {
        analytics->LogEvent(LevelContinuedEvent(*attempt));
        return {};
    });
    flow.LevelWon.SubscribeForever([this](const std::shared_ptr<ILevelAttempt>& attempt) {
        analytics->LogEvent(MissionCompletedEvent(*attempt, *progression));
    });
    flow.LevelEndedHook.Register([this](std::shared_ptr<ILevelAttempt> attempt) -> Routine {
        if (attempt->FinalEndState() == LevelEndState::Failed) analytics->LogEvent(MissionFailedEvent(*attempt));
        if (attempt->FinalEndState() == LevelEndState::Abandoned) analytics->LogEvent(MissionAbandonedEvent(*attempt));
        return {};
    });
}
