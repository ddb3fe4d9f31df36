#pragma once

#include <string>

#include "engine/assets/Asset.h"

// Whatever a collection of levels lists: a level, or another collection.
class LevelCollectionEntry : public Asset {
public:
    static void Describe(auto& type) {
        type.template Extends<Asset>().Field("contentHash", &LevelCollectionEntry::contentHash);
    }
    std::string contentHash;  // of what the player would notice
};
