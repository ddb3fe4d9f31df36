#include "levels/LevelTypes.h"

#include "base/TypeRegistry.h"
#include "levels/LevelDatabase.h"

void RegisterLevelTypes() {
    TypeRegistry::Add(MakeTypeModule<LevelAsset, RewardLevelAsset, GateAsset, LevelSequenceAsset, GateMetaData,
                                     RewardLevelMetaData, MainLevelDatabase>("levels"));
}
