#include "map/MainLevelFlow.h"

#include <algorithm>

#include "base/Text.h"
#include "platform/L.h"

std::string MainLevelFlow::GetLevelDescriptionForEndUser() const {
    return Text::Fill(L::Get("Level {0}"), {level.DisplayName()});
}

Routine MainLevelFlow::Run() {
    const auto self = shared_from_this();
    co_yield ::OnExit{[this] { playFlow = nullptr; }};  // the level's flow holds this one, so let go of it
    playFlow = services.playFlowFactory->CreateCorePlayFlow(level, self);
    const Subscription won = playFlow->LevelWon.Subscribe(
        [this](const std::shared_ptr<ILevelAttempt>& attempt) { SaveResult(attempt->Stats().Score); });
    co_yield playFlow;
    switch (playFlow->FinalPostLevelAction()) {
        case PostLevelPlayedAction::NextLevel:
            nextDotIndexToOpen = level.Index() + 1;
            break;
        case PostLevelPlayedAction::Retry:
            nextDotIndexToOpen = level.Index();
            break;
        case PostLevelPlayedAction::Exit:
            nextDotIndexToOpen = -1;
            break;
    }
}

// Stores the result. A player who has freed all cats gets at least one star, however few points he has.
void MainLevelFlow::SaveResult(int score) const {
    services.progression->SaveLevelAccomplishments(level, std::max(score, level.StarThresholds()[0]));
    if (services.leaderboards) services.leaderboards->SubmitScore(score, level.Index());
}
