#include "liveops/leveldash/race/Flows.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "boot/RuntimeConsole.h"
#include "engine/assets/Resources.h"
#include "liveops/leveldash/race/Views.h"
#include "map/TrophyRewardView.h"
#include "platform/L.h"
#include "platform/MapNews.h"
#include "runtime/FiberCtrl.h"
#include "ui/RunBehind.h"

namespace LevelDash {

// ---- Views

Routine Flows::ShowStart(bool isReminder) {
    const TimeLeft timeLeft = [manager = manager] { return manager->GetTimeRemainingAsString(); };
    const auto view =
        UIViewManager::Instance().ShowView<LevelDashStartView>(timeLeft, manager->GetStartLevel(), isReminder);
    co_yield view.WaitForClose();
    if (view.ClosingNumber() > 0 && manager->HasPresentedStartView()) co_yield ShowPresentStandings();
}

Routine Flows::ShowStandings(LevelDashStandings standings, int startLevel) {
    const TimeLeft timeLeft = [manager = manager] { return manager->GetTimeRemainingAsString(); };
    return UIViewManager::Instance()
        .ShowView<LevelDashLeaderboardView>(timeLeft, startLevel, std::move(standings), manager->Config())
        .WaitForClose();
}

Routine Flows::ShowReward(int rank, std::vector<ItemAmount> items) {
    const SceneObject* original = Resources::LoadTemplate("LevelDash/LevelDashRewardView");
    if (!original) return {};
    return UIViewManager::Instance()
        .ShowViewInstance(SceneObject::Clone(*original).Need<TrophyRewardView>(), {rank, std::move(items)})
        .WaitForClose();
}

Routine Flows::Tell(std::string title, std::string message) {
    return dialogs->ShowMessageBox(L::Get(title), L::Get(message), L::Get("OK")).WaitForClose();
}

Routine Flows::ShowError(int returnCode) {
    return returnCode == ReturnCode::ClientConnectionError
               ? Tell("Connection Failed", "Please check your internet connection and try again.")
               : Tell("Sorry", "Something went wrong, please try again later.");
}

// ---- From the button

Routine Flows::Open() {
    const bool isOver = manager->ShouldEnd();
    const EnumeratorResult<int> code;
    const EnumeratorResult<LevelDashResults> results;
    co_yield RunBehind(
        dialogs->ShowProgressView(L::Get("Loading...")).View(),
        isOver ? manager->AskForResults(results) : manager->SubmitAndRefresh(0, RequestPriority::Interactive, code));
    if (isOver) code.value = results.value.returnCode;
    if (code.value < 0)
        co_yield ShowError(code.value);
    else if (isOver)
        co_yield ShowResults(results.value);
    else if (!manager->IsActiveOnClient())  // the race was ended on another device, of which this one has just heard
        co_yield Tell("Sorry", "You have already claimed the reward on another device.");
    else
        co_yield ShowPresentStandings();
}

Routine Flows::ShowResults(LevelDashResults results) {
    switch (results.status) {
        case RewardStatusEnum::Presented:
            co_yield ShowStandings(results.standings, results.startLevel);
            if (!results.rewards.empty()) co_yield ShowReward(results.rank, results.rewards);
            break;
        case RewardStatusEnum::TournamentActive:
            co_yield Tell("Tournament is active", "Level Dash is still active, please try again later.");
            break;
        case RewardStatusEnum::PreviouslyPresented:
            co_yield Tell("Sorry", "You have already claimed the reward on another device.");
            break;
        case RewardStatusEnum::NoValidEntry:
            co_yield Tell("Sorry", "Level Dash which you were participating is outdated.");
            break;
        default:
            co_yield ShowError(ReturnCode::UnexpectedError);
    }
}

// ---- By itself

Routine Flows::ShowEnd() {
    const LevelDashStandings& standings = manager->Standings();
    const int rank = standings.GetMyRank();
    if (rank > 0 && !manager->Config()->GetReward(rank)) {
        const auto news = ManagerRepository::Find<MapNews>();
        // While the button on the map still has its mark, the player has never looked at the race.
        const bool hasKnown =
            manager->HasPresentedStartView() && !(news && news->Has("LevelDashMapButton")) && !manager->IsForgotten();
        const LevelDashResults results = manager->EndWithoutPrize();
        if (hasKnown) co_yield ShowStandings(results.standings, results.startLevel);
        co_return;
    }
    while (manager->ShouldEnd()) {
        const auto view = UIViewManager::Instance().ShowView<LevelDashEndedView>();
        co_yield view.WaitForClose();
        if (view.ClosingNumber() != 1) co_return;  // he is asked again
        co_yield Open();
    }
}

Routine Flows::ShowPreviousEnd() {
    const int rank = manager->GetPreviousRank();
    if (rank < 1) co_return;
    manager->ForgetPreviousRank();
    const std::string text =
        Text::Fill(L::Get("You achieved rank {0} in a previous Level Dash and won a prize!"), {std::to_string(rank)});
    co_yield dialogs->ShowMessageBox(L::Get("Congratulation"), text, L::Get("Ok")).WaitForClose();
}

}  // namespace LevelDash

// ---- For developers

std::vector<ConsoleCommand> LevelDashCommands() {
    const auto command = [](const char* name, const char* description, auto makeRoutine) {
        return ConsoleCommand{"LevelDash", name, description, [makeRoutine](std::span<const std::string>) {
                                  const auto flows =
                                      std::make_shared<LevelDash::Flows>(ManagerRepository::Get<LevelDashManager>(),
                                                                         std::make_shared<DialogViewProvider>());
                                  FiberCtrl::Pool().Run(makeRoutine(*flows));
                              }};
    };
    return {command("ShowStartView", "Shows the start view",
                    [](LevelDash::Flows& flows) { return flows.ShowStart(false); }),
            command("ShowLeaderboardView", "Shows the leaderboard view",
                    [](LevelDash::Flows& flows) { return flows.ShowPresentStandings(); }),
            command("ShowRewardView", "Shows the reward view", [](LevelDash::Flows& flows) {
                return flows.ShowReward(1, {{"Coin", 700}, {"UnlimitedLives", 86400}});
            })};
}
