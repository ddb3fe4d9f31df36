#include "cloud/sync/CloudTypes.h"

#include "base/TypeRegistry.h"
#include "cloud/sync/GameStats.h"
#include "cloud/sync/UserSettings.h"
#include "cloud/sync/abtests/AbTestStore.h"

void RegisterCloudTypes() {
    TypeRegistry::Add(MakeTypeModule<ActiveTestsPersistableState, GameStatsState, PublicUserSettings>("cloud"));
}
