#include "game/GameTypes.h"

#include "engine/EngineTypes.h"

void RegisterGameTypes() { RegisterEngineTypes(); }
