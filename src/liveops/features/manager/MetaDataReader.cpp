#include "liveops/features/manager/MetaDataReader.h"

#include "liveops/features/reports/FeatureReports.h"
#include "runtime/UnknownKeys.h"

bool MetaDataReader::Upgrade(IFeatureTypeHandler& handler, FeatureData& feature) const {
    while (feature.MetaVersion < handler.MetaDataVersion()) {
        try {
            auto upgraded = handler.UpgradeMetaData(feature.MetaData, feature.MetaVersion, feature.MetaVersion + 1);
            if (!upgraded) return false;
            feature.MetaData = std::move(*upgraded);
            ++feature.MetaVersion;
        } catch (const std::exception& error) {
            reports.Error("FailedUpgradingMetaData", handler, error, JsonSerializer::Encode(feature),
                          std::to_string(feature.MetaVersion));
            return false;
        }
    }
    return true;
}

std::shared_ptr<const void> MetaDataReader::Decode(const FeatureData& feature, const TypeInfo& type) {
    Decoded& known = decoded[feature.MetaData.AsTable()];
    if (known.type != &type) {
        void* record = type.make();
        known = {feature.MetaData, &type, std::shared_ptr<const void>(record, type.destroy)};
        if (feature.MetaData.AsTable()) JsonSerializer::ApplyHashtableToObject(type, record, feature.MetaData);
        ReportUnknownKeys(type, feature.MetaData, fmt::format("the settings of {}", feature.Id));
    }
    return known.record;
}
