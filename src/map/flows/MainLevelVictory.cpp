#include "map/MainLevelVictory.h"

#include "levelplay/flow/PlayLevelImplementation.h"
#include "lobby/LevelResultView.h"
#include "ui/UIViewManager.h"

Routine MainLevelVictory::ShowVictory(std::shared_ptr<ILevelAttempt> attempt,
                                      EnumeratorResult<PostLevelPlayedAction> action) {
    action.value = attempt->Completed() ? PostLevelPlayedAction::NextLevel : PostLevelPlayedAction::Exit;
    const auto game = std::dynamic_pointer_cast<IPlayLevelImplementation>(attempt->GameImplementation());
    if (!game) co_return;
    UIViewManager& views = UIViewManager::Instance();
    views.FadeAndSwitchView<LevelResultView>(true, game->Session());
    co_yield views.WaitForFadeDown();
    const Handle<LevelResultView> result = views.FindView<LevelResultView>();
    // If something else closes the view, the player goes back to the map.
    action.value = PostLevelPlayedAction::Exit;
    while (result && !result->ClosingResult().has_value()) co_yield NextFrame{};
    const int* chosen = result ? std::any_cast<int>(&result->ClosingResult()) : nullptr;
    if (chosen) action.value = static_cast<PostLevelPlayedAction>(*chosen);
}
