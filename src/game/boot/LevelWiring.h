#pragma once

#include "boot/BuildResults.h"
#include "levelplay/session/LevelServices.h"

// What levels of this game are played with.
LevelServices MakeLevelServices(const BuildResults& results);
