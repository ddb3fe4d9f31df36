#include "levelplay/flow/PlayLevelImplementation.h"

#include "boot/FlowStack.h"
#include "boot/GameEventManager.h"
#include "boot/RequestSwitch.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/boosters/Freebies.h"
#include "levelplay/screen/scenery/Scenery.h"
#include "levels/LevelAsset.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

PlayLevelImplementation::~PlayLevelImplementation() {
    pauseFlowFiber->Terminate();
    ReleaseRequests();
}

LevelInformation PlayLevelImplementation::GetLevelInformation() const {
    const auto session = Session();
    const auto asset =
        levelProxy.IsValid() ? std::dynamic_pointer_cast<LevelAsset>(levelProxy.GetLevelAsset()) : nullptr;
    const std::string type = asset ? asset->LevelType() : "";
    // Before the level begins, the session is that of the level before.
    return session && session->Level() == levelProxy
               ? LevelInformation{session->IsTutorial(), type, session->TotalGoalAmount()}
               : LevelInformation{false, type, 0};
}

std::shared_ptr<LevelStartInfo> PlayLevelImplementation::CreateLevelStartInfo() {
    // The world of the level is loaded while the player still looks at the view before it.
    if (const std::string world = levelProxy.World(); !world.empty()) WorldInstantiator::Load(world);
    const auto info = std::make_shared<LevelStartInfo>();
    if (streakBonus) info->StreakBonus = streakBonus();
    return info;
}

Routine PlayLevelImplementation::ShowOutOfLivesView(EnumeratorResult<bool> didCancel) {
    didCancel.value = false;
    const bool isTournament = levelProxy.GetMapIdentifier() == "Tournament";
    co_yield controllers->ShowOutOfLivesView(isTournament, didCancel);
}

void PlayLevelImplementation::CreateViews(std::shared_ptr<const LevelStartInfo> start) {
    ReleaseRequests();
    RequestSwitch::Block();
    areRequestsBlocked = true;

    const auto session = current->levelSession = sessions->CreateLevelSession(levelProxy);
    std::vector<BoosterInfo> boosters = start->SelectedRegularPregameBoosters;
    boosters.insert(boosters.end(), start->SelectedUnlimitedPregameBoosters.begin(),
                    start->SelectedUnlimitedPregameBoosters.end());
    session->SetPreGameBoosters(std::move(boosters));
    session->StreakBonus = start->StreakBonus;
    won = session->StateChanged.Subscribe([this](const LevelSession& changed) {
        if (changed.SessionState() == LevelSessionState::ReadyForAftermath) Won.Raise();
    });
    Emit(GameEventType::LevelStarted);

    gameView = UIViewManager::Instance().ShowView<GameView>(session).View();
    paused = gameView->OnPauseButtonClicked.Subscribe([this] { PauseClicked(); });
    shotFired = session->ShotFired.Subscribe([this] { MovesUsed.Raise(Session()->MovesUsed()); });
    aimingListener->StartListening(*session->Cannon());
}

void PlayLevelImplementation::DestroyViews() {
    pauseFlowFiber->Terminate();
    paused = {};
    shotFired = {};
    if (!gameView) return;
    if (UIViewLayer* layer = UIViewManager::Instance().GetViewLayerWithView(*gameView)) layer->CloseInstantly();
    gameView = {};
}

void PlayLevelImplementation::PauseClicked() {
    if (pauseFlowFiber->IsTerminated()) pauseFlowFiber->Start(PauseAfterTurn(Session()));
}

// Opens the pause menu once no ball flies or falls any more. If the turn ends the level, no menu is needed.
Routine PlayLevelImplementation::PauseAfterTurn(std::shared_ptr<LevelSession> session) {
    const auto isPlaying = [&] { return session->SessionState() == LevelSessionState::Playing; };
    do co_yield NextFrame{};  // the key that opens the menu would close it in the same frame
    while (isPlaying() && (session->IsTurnResolving || session->IsDeathTriggered() || UICamera::InputDisabled()));
    if (!isPlaying()) co_return;
    const auto flow = controllers->CreatePauseFlow(session);
    co_yield flow->Run();  // at once: in the next frame a booster may begin
}

Routine PlayLevelImplementation::PlayUntilImmediateEndState(EnumeratorResult<LevelEndResult> result) {
    const auto session = Session();
    while (GetLevelEndState(session->SessionState()) == LevelEndState::Undetermined) {
        if (gameView)
            co_yield NextFrame{};
        else  // the screen was taken away, so the level counts as abandoned, unless it is won already
            session->SetState(session->SessionState() == LevelSessionState::ReadyForAftermath
                                  ? LevelSessionState::Completed
                                  : LevelSessionState::Abandoned);
    }
    ReleaseRequests();
    GameView::SetMusic(nullptr);
    Emit(GameEventType::LevelEnded);
    result.value = {GetLevelEndState(session->SessionState()), false};
}

Routine PlayLevelImplementation::RunContinueFlow(EnumeratorResult<bool> didContinue) {
    const auto session = Session();
    if (!gameView) {  // there is nothing to go on with
        session->SetState(LevelSessionState::Failed);
        co_return;
    }
    const auto flow = session->SessionState() == LevelSessionState::NoMoreMoves
                          ? controllers->CreateOutOfMovesFlow(*gameView, session)
                          : controllers->CreateDeathTriggeredFlow(*gameView, session);
    co_yield flow->Run();
    didContinue.value = session->SessionState() == LevelSessionState::Playing;
    if (didContinue.value && gameView) gameView->PlayMusic();
}

PlayedLevelResult PlayLevelImplementation::GetStats() const {
    const auto session = Session();
    const LevelSessionStats& stats = session->Stats();
    PlayedLevelResult result;
    result.Score = session->FinalPoints();
    result.Stars = session->Level().NumberOfStarsFromPoints(result.Score);
    result.IngameBoostersUsed = stats.GetTimesIngameBoostersWasUsed();
    result.PresentsCollected = stats.PresentsCollected;
    result.FreebiePaid = stats.FreebiePaid;
    result.FreebieVideoWatched = stats.FreebieVideoWatched;
    result.FreebieType = stats.FreebieType;
    result.MovesAddedByContinue = stats.BoosterContinue * 10;
    result.MovesAddedByFreebie =
        stats.FreebieIs("FreebieExtraMovesLogic") ? FreebieExtraMovesLogic::NUMBER_OF_EXTRA_MOVES_ADDED : 0;
    result.MovesAddedByGamePiece = stats.MovesAddedByGamePiece;
    result.MovesLeftBeforeAftermath = stats.MovesLeftBeforeAftermath;
    result.MovesUsed = session->MovesUsed();
    result.GoalPiecesCollected = session->LevelGoalPiecesCollected();
    result.EndState = session->SessionState() == LevelSessionState::ReadyForAftermath
                          ? LevelEndState::Completed
                          : GetLevelEndState(session->SessionState());
    return result;
}

LevelEndState PlayLevelImplementation::GetLevelEndState(LevelSessionState state) {
    switch (state) {
        case LevelSessionState::NoMoreMoves:
        case LevelSessionState::DeathTriggered:
        case LevelSessionState::Failed:
            return LevelEndState::Failed;
        case LevelSessionState::Abandoned:
            return LevelEndState::Abandoned;
        case LevelSessionState::Completed:
            return LevelEndState::Completed;
        default:
            return LevelEndState::Undetermined;
    }
}

void PlayLevelImplementation::Emit(int event) const {
    if (const auto& events = Session()->Services().gameEvents) events->Emit(event, Session()->Level().Index(), 1);
}

void PlayLevelImplementation::ReleaseRequests() {
    if (areRequestsBlocked) RequestSwitch::Release();
    areRequestsBlocked = false;
}
