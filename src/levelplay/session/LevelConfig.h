#pragma once

#include "levelplay/session/LevelServices.h"
#include "platform/Configuration.h"

// A record of the configuration as it is now; as it describes itself where a level runs without one.
template <class T>
T LevelConfig(const LevelServices& services) {
    return services.configuration ? *services.configuration->GetConfig<T>() : T();
}
