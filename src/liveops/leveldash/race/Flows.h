#pragma once

#include <memory>
#include <string>

#include "liveops/leveldash/LevelDash.h"
#include "ui/Dialogs.h"

namespace LevelDash {

// What the player is led through: the news of a race, its standings, its end.
class Flows final : public std::enable_shared_from_this<Flows> {
public:
    Flows(std::shared_ptr<LevelDashManager> manager, std::shared_ptr<IDialogViewProvider> dialogs)
        : manager(std::move(manager)), dialogs(std::move(dialogs)) {}

    Routine ShowStart(bool isReminder);
    Routine ShowPresentStandings() { return ShowStandings(manager->Standings(), manager->GetStartLevel()); }
    Routine ShowReward(int rank, std::vector<ItemAmount> items);
    Routine Open();             // from the button: the standings of now, or how it ended
    Routine ShowEnd();          // comes up by itself
    Routine ShowPreviousEnd();  // tells how a race ended that had to make room for another

private:
    Routine ShowStandings(LevelDashStandings standings, int startLevel);
    Routine ShowResults(LevelDashResults results);
    Routine ShowError(int returnCode);
    Routine Tell(std::string title, std::string message);

    std::shared_ptr<LevelDashManager> manager;
    std::shared_ptr<IDialogViewProvider> dialogs;
};

}  // namespace LevelDash
