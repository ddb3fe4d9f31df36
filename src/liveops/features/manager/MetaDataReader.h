#pragma once

#include <map>
#include <memory>

#include "liveops/features/FeatureTypeHandler.h"

class FeatureReports;

// The settings that come with a feature: brought into the layout that its handler understands, and read once.
class MetaDataReader {
public:
    explicit MetaDataReader(FeatureReports& reports) : reports(reports) {}

    // Brings the settings to the handler's layout. False when that isn't possible.
    bool Upgrade(IFeatureTypeHandler& handler, FeatureData& feature) const;
    std::shared_ptr<const void> Decode(const FeatureData& feature, const TypeInfo& type);
    void ForgetDecoded() { decoded.clear(); }

private:
    struct Decoded {
        Json table;  // kept, so that no other one gets its address
        const TypeInfo* type;
        std::shared_ptr<const void> record;
    };

    FeatureReports& reports;
    std::map<const JsonTable*, Decoded> decoded;
};
