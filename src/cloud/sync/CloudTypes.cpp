#include "cloud/sync/CloudTypes.h"

#include "base/TypeRegistry.h"
#include "cloud/sync/GameStats.h"
#include "cloud/sync/UserSettings.h"
#include "cloud/sync/abtests/AbTestStore.h"
#include "cloud/sync/profiles/DefaultProfileData.h"

void RegisterCloudTypes() {
    TypeRegistry::Add(
        MakeTypeModule<ActiveTestsPersistableState, DefaultProfileData, GameStatsState, PublicUserSettings>("cloud"));
}
