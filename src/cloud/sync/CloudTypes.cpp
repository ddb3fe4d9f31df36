#include "cloud/sync/CloudTypes.h"

#include "base/TypeRegistry.h"
#include "cloud/sync/GameStats.h"
#include "cloud/sync/UserSettings.h"

void RegisterCloudTypes() { TypeRegistry::Add(MakeTypeModule<GameStatsState, PublicUserSettings>("cloud")); }
