#pragma once

#include "presentation/SoundDatabase.h"

// An owner of the screen that the music of the map belongs to. The music begins each time such an owner takes the
// screen; others choose their own.
class IMapMusicOwner {
public:
    virtual ~IMapMusicOwner() = default;
    virtual SoundDefinition& MapMusic() const { return SoundDatabase::Instance().mapMusic; }
};
