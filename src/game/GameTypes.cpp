#include "game/GameTypes.h"

#include "base/TypeRegistry.h"
#include "cloud/sync/CloudTypes.h"
#include "engine/EngineTypes.h"
#include "game/samples/Samples.h"
#include "levelplay/LevelPlayTypes.h"
#include "levels/LevelTypes.h"
#include "presentation/PresentationTypes.h"
#include "ui/UiTypes.h"

void RegisterGameTypes() {
    RegisterEngineTypes();
    RegisterUiTypes();
    RegisterPresentationTypes();
    RegisterLevelTypes();
    RegisterLevelPlayTypes();
    RegisterCloudTypes();
    TypeRegistry::Add(MakeTypeModule<SamplesView, SampleRow, SampleKittenView>("samples"));
}
