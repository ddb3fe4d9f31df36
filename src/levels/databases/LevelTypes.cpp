#include "levels/LevelTypes.h"

#include "base/TypeRegistry.h"
#include "levels/LevelDatabase.h"

void RegisterLevelTypes() {
    TypeRegistry::Add(
        MakeTypeModule<LevelAsset, RewardLevelAsset, GateMetaData, RewardLevelMetaData, MainLevelDatabase>("levels"));
}
