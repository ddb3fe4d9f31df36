#include "liveops/seasonpass/SeasonPassTypes.h"

#include "base/TypeRegistry.h"
#include "liveops/seasonpass/SeasonPassData.h"
#include "liveops/seasonpass/model/SeasonPassPoints.h"

void RegisterSeasonPassTypes() {
    TypeRegistry::Add(
        MakeTypeModule<SeasonPassInstanceCustomData, SeasonPassTypeCustomData, MapAttemptsProviderPersistableState>(
            "season pass"));
}
