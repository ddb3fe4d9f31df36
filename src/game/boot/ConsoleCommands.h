#pragma once

#include <string>
#include <vector>

#include "boot/RuntimeConsole.h"

// The commands of all rooms, for developers. Only scripts run them; the game has no console.
std::vector<ConsoleCommand> CollectConsoleCommands();

// "Give Coin 100". False, and the log says why, when there is no such command, or it fails.
bool RunConsoleCommand(const std::string& line);
