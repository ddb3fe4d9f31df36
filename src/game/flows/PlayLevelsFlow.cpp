#include "game/flows/PlayLevelsFlow.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "game/flows/LevelFlows.h"
#include "levelplay/flow/PlayLevelImplementationFactory.h"
#include "levelplay/screen/LevelEndView.h"
#include "levels/IMainProgression.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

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
        if (game->GetStats().EndState == LevelEndState::Completed && level.NextLevel().IsValid())
            level = level.NextLevel();
    }
}

Routine PlayLevelsFlow::PlayLevel(LevelProxy level) {
    game->Initialize(level);
    game->CreateViews(game->CreateLevelStartInfo());
    co_yield UIViewManager::Instance().FadeCameraFrontFill(0, 0.2f);

    const EnumeratorResult<LevelEndResult> end;
    const EnumeratorResult<bool> goesOn;
    do {
        goesOn.value = false;
        co_yield game->PlayUntilImmediateEndState(end);
        if (end.value.state == LevelEndState::Failed) co_yield game->RunContinueFlow(goesOn);
    } while (goesOn.value);

    if (end.value.state == LevelEndState::Completed)
        ManagerRepository::Get<IMainProgression>()->SaveLevelAccomplishments(level, game->GetStats().Score);
    if (end.value.state != LevelEndState::Abandoned) co_yield ShowEnd(level);
    co_yield UIViewManager::Instance().FadeCameraFrontFill(1, 0.2f);
    game->DestroyViews();
}

Routine PlayLevelsFlow::ShowEnd(LevelProxy level) {
    const PlayedLevelResult result = game->ConcludeAttemptAndGetStats();
    const bool isWon = result.EndState == LevelEndState::Completed;
    const std::string title = isWon ? Text::Fill(L::Get("Level {0}"), {level.DisplayName()})
                                    : L::Get(game->Session()->IsDeathTriggered() ? "Ouch!" : "Out of bubbles");
    const std::string text = isWon ? Text::Fill(L::Get("{0} points"), {L::FormatNumber(result.Score)})
                                   : L::Get("So close! The cats are waiting for you.");
    const auto dialog = UIViewManager::Instance().ShowView<LevelEndView>(
        title, text, isWon ? game->Session()->Stats().StarsAchieved() : -1, L::Get(isWon ? "Next" : "Try again"));
    co_yield dialog.WaitForClose();
}
