#include "levelplay/flow/CorePlayFlow.h"

#include "engine/assets/Resources.h"
#include "inventory/ILivesManager.h"
#include "levelplay/flow/LevelStartView.h"
#include "runtime/DateHelper.h"
#include "runtime/Random.h"
#include "ui/UIViewManager.h"

namespace {

class Attempt;
class Session;

class CorePlayFlow final : public ICorePlayFlow, public std::enable_shared_from_this<CorePlayFlow> {
public:
    CorePlayFlow(std::shared_ptr<IFullScreenManager> fullScreenManager,
                 std::shared_ptr<IPlayLevelImplementationFactory> games, std::shared_ptr<ILivesManager> lives,
                 LevelProxy level, std::shared_ptr<IPlayFlowContext> context)
        : lives(std::move(lives)),
          fullScreenManager(std::move(fullScreenManager)),
          games(std::move(games)),
          level(std::move(level)),
          context(std::move(context)) {}

    Routine Run() override;

    Routine ScreenAcquired() override;
    void ScreenLost() override { game->DestroyViews(); }
    Routine EnsureGameScreen() override {
        return fullScreenManager->Top().get() == this ? fullScreenManager->ChangeToSameScreen()
                                                      : fullScreenManager->Push(shared_from_this());
    }

    const LevelProxy& Level() const override { return level; }
    std::shared_ptr<IPlayLevel> GameImplementation() const override { return game; }
    std::shared_ptr<IPlayFlowContext> PlayFlowContext() const override { return context; }
    PostLevelPlayedAction FinalPostLevelAction() const override { return finalAction; }
    std::shared_ptr<ILevelAttempt> FinalLevelAttempt() const override { return lastAttempt; }

    const std::shared_ptr<ILivesManager> lives;

private:
    std::shared_ptr<IFullScreenManager> fullScreenManager;
    std::shared_ptr<IPlayLevelImplementationFactory> games;
    LevelProxy level;
    std::shared_ptr<IPlayFlowContext> context;
    std::shared_ptr<IPlayLevel> game;
    std::shared_ptr<Session> session;
    std::shared_ptr<ILevelAttempt> lastAttempt;
    PostLevelPlayedAction finalAction = PostLevelPlayedAction::Exit;
};

class Session final : public ILevelSessionRunner, public std::enable_shared_from_this<Session> {
public:
    explicit Session(CorePlayFlow& flow)
        : flow(flow), playFlow(flow.weak_from_this()), game(flow.GameImplementation()), level(flow.Level()) {}

    Routine Run(bool isRetry, EnumeratorResult<std::shared_ptr<ILevelAttempt>> played,
                EnumeratorResult<bool> playAgain);

    const std::string& SessionId() const override { return id; }
    const LevelProxy& Level() const override { return level; }
    LevelInformation GetLevelInformation() const override { return game->GetLevelInformation(); }
    std::shared_ptr<LevelStartInfo> StartInfo() const override { return startInfo; }
    PostLevelPlayedAction EndAction() const override { return endAction; }
    std::shared_ptr<IPlayLevel> GameImplementation() const override { return game; }
    std::shared_ptr<ICorePlayFlow> PlayFlow() const override { return playFlow.lock(); }

private:
    Routine ShowStartView(bool isRetry, std::shared_ptr<LevelStartInfo> info);
    void TakeBoosters(LevelStartInfo& info) const;
    Routine CheckLives(EnumeratorResult<bool> hasEnough);
    bool HasEnoughLives() const {
        return !flow.lives || !flow.PlayFlowContext()->ConsumesNormalLives() || !flow.lives->IsOutOfLives() ||
               flow.lives->HasUnlimitedLives();
    }

    CorePlayFlow& flow;  // for the routines: it is there as long as they run
    std::weak_ptr<CorePlayFlow> playFlow;
    std::shared_ptr<IPlayLevel> game;
    LevelProxy level;
    std::string id = MakeGuid();
    std::shared_ptr<LevelStartInfo> startInfo;
    PostLevelPlayedAction endAction = PostLevelPlayedAction::Exit;
};

class Attempt final : public ILevelAttempt, public std::enable_shared_from_this<Attempt> {
public:
    Attempt(std::shared_ptr<Session> session, CorePlayFlow& flow)
        : session(std::move(session)), flow(flow), wasCompletedBefore(Level().IsCompleted()) {}

    Routine Run();

    std::shared_ptr<ILevelSessionRunner> LevelSession() const override { return session; }
    const LevelProxy& Level() const override { return session->Level(); }
    std::shared_ptr<IPlayLevel> GameImplementation() const override { return session->GameImplementation(); }
    const PlayedLevelResult& Stats() const override { return stats; }
    double SecondsPlayed() const override { return secondsPlayed; }
    int NumberOfContinuesUsed() const override { return continuesUsed; }
    int LevelSeed() const override { return info.LevelSeed; }
    LevelEndState FinalEndState() const override { return finalEndState; }
    bool WasCompletedBefore() const override { return wasCompletedBefore; }

private:
    Routine PlayUntilNoContinueIsLeft(EnumeratorResult<LevelEndState> end);
    void Conclude(LevelEndState end);

    std::shared_ptr<Session> session;
    CorePlayFlow& flow;
    bool wasCompletedBefore;
    DateTime start;
    LevelAttemptInfo info;
    PlayedLevelResult stats;
    double secondsPlayed = 0;
    int continuesUsed = 0;
    LevelEndState finalEndState = LevelEndState::Undetermined;
};

// ---- One session after another

Routine CorePlayFlow::Run() {
    game = games->CreatePlayLevelImplementor();
    game->Initialize(level);
    bool isRetry = false;
    const EnumeratorResult<bool> playAgain;
    do {
        session = std::make_shared<Session>(*this);
        LevelSessionStarted.Raise(*session);
        playAgain.value = false;
        const EnumeratorResult<std::shared_ptr<ILevelAttempt>> played;
        co_yield session->Run(isRetry, played, playAgain);
        if (played.value) lastAttempt = played.value;
        LevelSessionEnded.Raise(*session);
        isRetry = true;
    } while (playAgain.value);
    finalAction = session->EndAction();
    if (fullScreenManager->Top().get() == this) co_yield fullScreenManager->Pop();
    session = nullptr;
    PlayFlowEnded.Raise();
}

Routine CorePlayFlow::ScreenAcquired() {
    game->CreateViews(session->StartInfo());
    return {};
}

Routine Session::Run(bool isRetry, EnumeratorResult<std::shared_ptr<ILevelAttempt>> played,
                     EnumeratorResult<bool> playAgain) {
    const auto self = shared_from_this();
    const auto context = flow.PlayFlowContext();
    const auto info = flow.GameImplementation()->CreateLevelStartInfo();
    info->DidStart = context->SkipLevelStartView();
    if (!info->DidStart) {
        co_yield ShowStartView(isRetry, info);
        TakeBoosters(*info);
        if (flow.lives) info->UnlimitedLivesTimeLeft = flow.lives->GetTimeLeftForInfiniteLives();
    }
    if (!info->DidStart) co_return;
    const EnumeratorResult<bool> hasEnoughLives;
    co_yield CheckLives(hasEnoughLives);
    if (!hasEnoughLives.value) co_return;
    startInfo = info;

    co_yield flow.EnsureGameScreen();
    const auto attempt = std::make_shared<Attempt>(self, flow);
    co_yield attempt->Run();
    played.value = attempt;
    if (attempt->DidPlayAndFail() && context->ConsumesNormalLives() && flow.lives)
        flow.lives->UseLifeIfNotUnlimited("");
    if (attempt->FinalEndState() == LevelEndState::Failed) playAgain.value = context->AllowRetries();
    if (!attempt->Completed()) co_return;

    const EnumeratorResult<PostLevelPlayedAction> action;
    co_yield context->ShowVictoryScreenAndChooseAction(attempt, action);
    co_yield flow.ResultsShownHook.InvokeAll(PlayFlow(), action.value);
    endAction = action.value;
    playAgain.value = endAction == PostLevelPlayedAction::Retry;
}

// ---- Before the level

// Shows the view before the level. The player has dismissed it unless he closes it with the button to play.
Routine Session::ShowStartView(bool isRetry, std::shared_ptr<LevelStartInfo> info) {
    auto& view = Resources::Clone("LevelPlaying/LevelStartView").Need<LevelStartView>();
    const Subscription played = view.PlayButtonClicked.Subscribe([&view, info] {
        info->DidStart = true;
        view.Close(0);
    });
    const Subscription dismissed = view.DismissButtonClicked.Subscribe([&view] { view.Close(0); });
    view.Initialize(flow.Level(), isRetry, *flow.PlayFlowContext());
    const UIViewState state = UIViewManager::Instance().ShowViewInstance(view);
    co_yield flow.StartViewInitializedHook.InvokeAll(flow.Level(), isRetry);
    co_yield state.WaitForClose();
}

void Session::TakeBoosters(LevelStartInfo& info) const {
    for (const BoosterInfo& booster : flow.GameImplementation()->GetBoosterInfo()) {
        if (booster.isSelected)
            (booster.isUnlimited ? info.SelectedUnlimitedPregameBoosters : info.SelectedRegularPregameBoosters)
                .push_back(booster);
        const bool isSpent = booster.isSelected && booster.isPregame && !booster.isUnlimited;
        info.BoosterInventory.push_back({booster.id, booster.inventoryAmount - isSpent});
    }
}

Routine Session::CheckLives(EnumeratorResult<bool> hasEnough) {
    hasEnough.value = HasEnoughLives();
    if (hasEnough.value) co_return;
    const EnumeratorResult<bool> didCancel;
    co_yield flow.GameImplementation()->ShowOutOfLivesView(didCancel);
    hasEnough.value = !didCancel.value && HasEnoughLives();
    if (!hasEnough.value) co_yield flow.UserDismissedOutOfLives.InvokeAll(shared_from_this());
}

// ---- One attempt with its continues

Routine Attempt::Run() {
    const auto self = shared_from_this();
    start = DateTime::UtcNow();
    info = GameImplementation()->StartAttempt();
    const Subscription won = GameImplementation()->Won.Subscribe([this] { Conclude(LevelEndState::Completed); });
    co_yield flow.LevelStartedHook.InvokeAll(self);
    const EnumeratorResult<LevelEndState> end;
    co_yield PlayUntilNoContinueIsLeft(end);
    if (!Completed()) Conclude(end.value);
    co_yield flow.LevelEndedHook.InvokeAll(self);
}

void Attempt::Conclude(LevelEndState end) {
    finalEndState = end;
    secondsPlayed = (DateTime::UtcNow() - start).TotalSeconds();
    stats = GameImplementation()->ConcludeAttemptAndGetStats();
    if (Completed()) flow.LevelWon.Raise(shared_from_this());
}

Routine Attempt::PlayUntilNoContinueIsLeft(EnumeratorResult<LevelEndState> end) {
    const auto game = GameImplementation();
    const EnumeratorResult<LevelEndResult> result;
    const EnumeratorResult<bool> keepsPlaying;
    do {
        keepsPlaying.value = false;
        co_yield game->PlayUntilImmediateEndState(result);
        end.value = result.value.state;
        if (end.value != LevelEndState::Failed || result.value.unableToContinue) co_return;
        co_yield game->RunContinueFlow(keepsPlaying);
        if (!keepsPlaying.value) co_yield flow.ContinueDismissedHook.InvokeAll(shared_from_this(), keepsPlaying);
        if (!keepsPlaying.value) co_return;
        ++continuesUsed;
        stats = game->GetStats();
        co_yield flow.LevelContinuedHook.InvokeAll(shared_from_this());
    } while (true);
}

}  // namespace

std::shared_ptr<ICorePlayFlow> PlayFlowFactory::CreateCorePlayFlow(LevelProxy level,
                                                                   std::shared_ptr<IPlayFlowContext> context) {
    const auto flow =
        std::make_shared<CorePlayFlow>(fullScreenManager, games, lives, std::move(level), std::move(context));
    events->PlayFlowCreated.Raise(flow);
    return flow;
}
