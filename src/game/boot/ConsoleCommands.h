#pragma once

#include <vector>

#include "boot/RuntimeConsole.h"

// The commands of all rooms, for the console that a development build puts in the place of the null one.
std::vector<ConsoleCommand> CollectConsoleCommands();
