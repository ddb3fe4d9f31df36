#include "game/GameTypes.h"

#include "base/TypeRegistry.h"
#include "cloud/sync/CloudTypes.h"
#include "game/flows/CloudCurtain.h"
#include "game/samples/EffectsGallery.h"
#include "game/samples/RewardsGallery.h"
#include "game/samples/Samples.h"
#include "inventory/InventoryTypes.h"
#include "levelplay/LevelPlayTypes.h"

void RegisterGameTypes() {
    RegisterLevelPlayTypes();
    RegisterCloudTypes();
    RegisterInventoryTypes();
    TypeRegistry::Add(MakeTypeModule<CloudCurtain>("flows"));
    TypeRegistry::Add(
        MakeTypeModule<SamplesView, SampleRow, SampleKittenView, RewardsGallery, EffectsGallery>("samples"));
}
