#include "liveops/features/release/LevelReleaseHandler.h"

#include "base/Errors.h"
#include "boot/BuilderOf.h"
#include "liveops/features/LevelReleaseSystemBuilder.h"

std::optional<Json> LevelReleaseFeatureHandler::UpgradeMetaData(const Json& metaData, int fromVersion, int) {
    constexpr std::string_view now = "maxAvailableHumanNumber", before = "maxAvailableLevel";  // a place on the map
    constexpr int versionWithPlaces = 2;
    if (fromVersion < versionWithPlaces || metaData.AsTable()->Contains(now)) return metaData;
    const auto index = metaData[before].AsInteger();
    if (!index) Fail("Current meta data did not contain expected data");
    return JsonTable{{now, LevelProxy("Main", {static_cast<int>(*index)}).HumanNumber()}};
}

// Opens and closes levels while nobody sees it.
void LevelReleaseFeatureHandler::FadeToBlack() {
    if (ShouldDeactivateFeature())
        DeactivateFeature();
    else if (CanActivateFeature())
        ActivateFeature();
    Apply();
}

void LevelReleaseFeatureHandler::Apply() {
    const auto released = GetFeatureInstanceMetaData();
    LevelReleaseTypeCustomData* known = GetFeatureTypeCustomData();
    if (!released || !known || known->LastKnownMaxAvailableHumanLevelNumber >= released->MaxAvailableHumanNumber)
        return;
    known->LastKnownMaxAvailableHumanLevelNumber = released->MaxAvailableHumanNumber;
    Manager().Save();
}

int LevelReleaseFeatureHandler::GetMaxAvailableHumanNumber() const {
    const LevelReleaseTypeCustomData* known = GetFeatureTypeCustomData();
    return known ? known->LastKnownMaxAvailableHumanLevelNumber : 0;
}

void LevelReleaseFeatureHandler::MergeFeatureTypeState(LevelReleaseTypeCustomData& merged,
                                                       const LevelReleaseTypeCustomData& current,
                                                       const LevelReleaseTypeCustomData& cloud) {
    merged.LastKnownMaxAvailableHumanLevelNumber =
        std::max(current.LastKnownMaxAvailableHumanLevelNumber, cloud.LastKnownMaxAvailableHumanLevelNumber);
}

LevelReleaseSystem LevelReleaseSystemBuilder::Build() {
    const auto& [manager] = needed;
    const auto handler = std::make_shared<LevelReleaseFeatureHandler>(manager);
    manager->RegisterFeatureHandler(handler);
    return {handler};
}
template BuilderInfo BuilderOf<LevelReleaseSystemBuilder>();
