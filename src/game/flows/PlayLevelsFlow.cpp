#include "game/flows/PlayLevelsFlow.h"

#include <algorithm>

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "engine/app/Application.h"
#include "game/flows/CloudCurtain.h"
#include "game/flows/LevelFlows.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/flow/PlayLevelImplementationFactory.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/screen/LevelEndView.h"
#include "levels/IMainProgression.h"
#include "platform/L.h"
#include "runtime/FiberHelper.h"
#include "ui/UIViewManager.h"

namespace {

// The colours of the bubbles in which cats still wait.
std::vector<MatchFlag> GetMissingCats() {
    std::vector<MatchFlag> missing;
    const GameView* screen = UIViewManager::Instance().FindView<GameView>();
    if (!screen) return missing;
    for (const Piece* piece : screen->Board().GetAllPiecesOnBoard()) {
        if (IsExactly<GoalPiece>(*piece)) missing.push_back(piece->GetMatchFlag());
    }
    return missing;
}

std::string TellMissing(std::size_t cats) {
    return cats == 1 ? L::Get("So close! Only one cat to go.")
                     : Text::Fill(L::Get("{0} cats to go"), {std::to_string(cats)});
}

}  // namespace

PlayLevelsFlow::PlayLevelsFlow(LevelServices services, int firstLevel)
    : game(PlayLevelImplementationFactory(services, std::make_shared<LevelFlows>()).CreatePlayLevelImplementor()),
      firstLevel(firstLevel) {}

LevelProxy PlayLevelsFlow::NextLevel() {
    LevelProxy level("Main", {0});
    while (level.IsCompleted() && level.NextLevel().IsValid()) level = level.NextLevel();
    return level;
}

Routine PlayLevelsFlow::Run() {
    const LevelProxy chosen("Main", {firstLevel - 1});
    LevelProxy level = chosen.IsValid() ? chosen : NextLevel();
    while (true) {
        co_yield PlayLevel(level);
        if (game->GetStats().EndState == LevelEndState::Completed)
            level = level.NextLevel().IsValid() ? level.NextLevel() : LevelProxy("Main", {0});
    }
}

void PlayLevelsFlow::OnExit() {
    game->DestroyViews();
    CloudCurtain::Remove();
}

Routine PlayLevelsFlow::PlayLevel(LevelProxy level) {
    game->Initialize(level);
    game->CreateViews(game->CreateLevelStartInfo());
    // A level is won with its last cat, also for who doesn't wait for the celebration.
    const Subscription quitting = Application::Current().quitting.Subscribe([&] {
        if (game->Session()->SessionState() == LevelSessionState::ReadyForAftermath) SaveResult(level);
    });
    co_yield CloudCurtain::DrawBack();

    const EnumeratorResult<LevelEndResult> end;
    const EnumeratorResult<bool> goesOn;
    do {
        goesOn.value = false;
        co_yield game->PlayUntilImmediateEndState(end);
        if (end.value.state == LevelEndState::Failed) co_yield game->RunContinueFlow(goesOn);
    } while (goesOn.value);

    if (end.value.state == LevelEndState::Completed) SaveResult(level);
    if (end.value.state != LevelEndState::Abandoned) co_yield ShowEnd(level);
    co_yield CloudCurtain::Draw();
    game->DestroyViews();
}

void PlayLevelsFlow::SaveResult(const LevelProxy& level) const {
    const int points = std::max(game->GetStats().Score, level.StarThresholds()[0]);
    ManagerRepository::Get<IMainProgression>()->SaveLevelAccomplishments(level, points);
}

Routine PlayLevelsFlow::ShowEnd(LevelProxy level) {
    const PlayedLevelResult result = game->ConcludeAttemptAndGetStats();
    const bool isWon = result.EndState == LevelEndState::Completed;
    const std::vector<MatchFlag> missing = isWon ? std::vector<MatchFlag>() : GetMissingCats();
    const bool isLast = !level.NextLevel().IsValid();
    const std::string title = isWon ? Text::Fill(L::Get("Level {0}"), {level.DisplayName()})
                                    : L::Get(game->Session()->IsDeathTriggered() ? "Ouch!" : "Out of bubbles");
    const std::string text =
        isWon ? Text::Fill(L::Get("{0} points"), {L::FormatNumber(result.Score)}) : TellMissing(missing.size());
    const std::string button = L::Get(!isWon ? "Try again" : isLast ? "Play from the start" : "Next");
    const auto dialog = UIViewManager::Instance().ShowView<LevelEndView>(
        title, text, isWon ? game->Session()->Stats().StarsAchieved() : -1, button, missing);
    // What comes next needn't wait until it has left.
    co_yield FiberHelper::WaitUntil([dialog] { return !dialog.View() || dialog->IsClosing(); });
}
