#pragma once

#include <memory>
#include <vector>

#include "levelplay/board/LogicModule.h"

// The modules of every level, in the order in which they act.
std::vector<std::unique_ptr<LogicModule>> MakeLogicModules();
