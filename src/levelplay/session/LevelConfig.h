#pragma once

#include "levelplay/session/LevelServices.h"
#include "platform/Configuration.h"

// The record as it is configured now, or its default values where the level runs without a configuration.
template <class T>
T LevelConfig(const LevelServices& services) {
    return services.configuration ? *services.configuration->GetConfig<T>() : T();
}
