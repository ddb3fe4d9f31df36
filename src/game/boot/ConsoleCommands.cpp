#include "game/boot/ConsoleCommands.h"

#include <algorithm>

#include "analytics/InstallFacts.h"
#include "liveops/offers/SpecialOffers.h"
#include "platform/SystemInfo.h"

std::vector<ConsoleCommand> CollectConsoleCommands() {
    std::vector<ConsoleCommand> commands{ExecuteMethodCommand(), LogSamplesCommand(),
                                         SpecialOffers::DeactivateAllOffers()};
    std::ranges::move(SystemInfoHelper::ConsoleCommands(), std::back_inserter(commands));
    std::ranges::move(InstallTime::ConsoleCommands(), std::back_inserter(commands));
    return commands;
}
