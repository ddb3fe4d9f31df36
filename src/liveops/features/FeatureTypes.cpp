#include "liveops/features/FeatureTypes.h"

#include "base/TypeRegistry.h"
#include "liveops/features/FeatureManagerState.h"
#include "liveops/features/release/LevelReleaseHandler.h"
#include "liveops/features/version/LiveVersionUpdateView.h"

void RegisterFeatureTypes() {
    TypeRegistry::Add(MakeTypeModule<FeatureManagerPersistableState, FeatureInstanceCustomData, FeatureTypeCustomData,
                                     LevelReleaseTypeCustomData, LiveVersionUpdateView>("features"));
}
