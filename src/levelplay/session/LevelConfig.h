#pragma once

#include "levelplay/session/LevelServices.h"
#include "platform/Configuration.h"

// The present record of the configuration, or one with its default values when the level runs without a configuration.
template <class T>
T LevelConfig(const LevelServices& services) {
    return services.configuration ? *services.configuration->GetConfig<T>() : T();
}
