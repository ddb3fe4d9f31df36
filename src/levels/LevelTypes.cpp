#include "levels/LevelTypes.h"

#include "base/TypeRegistry.h"
#include "levels/EndlessLevel.h"
#include "levels/EventLevelDatabase.h"
#include "levels/LevelAsset.h"
#include "levels/MainProgressionManager.h"

void RegisterLevelTypes() {
    TypeRegistry::Add(MakeTypeModule<LevelAsset, EndlessLevel, RewardLevelAsset, GateAsset, LevelSequenceAsset,
                                     TreasureHuntCollectionAsset, GateMetaData, RewardLevelMetaData, MainLevelDatabase,
                                     EventLevelDatabase, MainProgressionManager::PersistableState,
                                     MainProgressionManager::PublicState>("levels"));
}
