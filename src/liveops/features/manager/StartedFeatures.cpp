#include "liveops/features/manager/StartedFeatures.h"

#include <algorithm>

#include "base/Lists.h"
#include "liveops/features/reports/FeatureReports.h"

bool StartedFeatures::Add(const std::shared_ptr<IFeatureTypeHandler>& handler) {
    if (Contains(handlers, handler)) return false;
    if (HandlerOf(handler->FeatureType())) Fail("two handlers run features of the type {}", handler->FeatureType());
    handlers.push_back(handler);
    auto& types = State().FeatureTypeDatas;
    const std::string type(handler->FeatureType());
    if (!types.contains(type)) types.emplace(type, FeatureTypeData(handler->MakeTypeData()));
    return true;
}

std::shared_ptr<IFeatureTypeHandler> StartedFeatures::HandlerOf(std::string_view type) const {
    const auto found = std::ranges::find(handlers, type, [](const auto& handler) { return handler->FeatureType(); });
    return found == handlers.end() ? nullptr : *found;
}

FeatureTypeData* StartedFeatures::DataOf(const IFeatureTypeHandler& handler) const {
    if (HandlerOf(handler.FeatureType()).get() != &handler) {
        reports.Error(ClientErrorEvent::Here("GetFeaturesCalledInBoot",
                                             fmt::format("Nobody may ask for features before the registration of their "
                                                         "handlers is complete. Please fix this in Featurehandler={}",
                                                         handler.FeatureType())));
        return nullptr;
    }
    auto& types = State().FeatureTypeDatas;
    const auto found = types.find(std::string(handler.FeatureType()));
    if (found != types.end() && found->second.CustomDataType() == &handler.TypeDataClass()) return &found->second;
    // The settings may have been reset, or come from a document in which this type is missing or has another class. The
    // record is repaired before that is reported, because each report asks for the running features.
    const auto former = found == types.end() ? std::nullopt : std::optional(std::move(found->second));
    auto& owner = const_cast<IFeatureTypeHandler&>(handler);
    FeatureTypeData& repaired = types[std::string(handler.FeatureType())] = FeatureTypeData(owner.MakeTypeData());
    if (former)
        reports.FixedIncompatibleDataTypes(*former, std::string(handler.TypeDataClass().fullName));
    else
        reports.Error(ClientErrorEvent::Here("NullActivatedFeatures", std::string(handler.FeatureType())));
    return &repaired;
}

std::vector<FeatureInstance> StartedFeatures::Of(const IFeatureTypeHandler& handler) const {
    const FeatureTypeData* data = DataOf(handler);
    return data ? data->ActivatedFeatureInstanceDatas : std::vector<FeatureInstance>();
}

FeatureInstance StartedFeatures::Find(const IFeatureTypeHandler& handler, std::string_view id) const {
    const auto instances = Of(handler);
    const auto found = std::ranges::find(instances, id, &ActivatedFeatureInstanceData::Id);
    return found == instances.end() ? nullptr : *found;
}

FeatureData StartedFeatures::End(const IFeatureTypeHandler& handler, const FeatureInstance& instance,
                                 std::int64_t now) const {
    const FeatureData feature = instance->GetFeatureData();
    auto& ended = !feature.HasEndDate() && feature.MaxDuration > 0 ? State().DeactivatedFeaturesPermanent
                                                                   : State().DeactivatedFeatures;
    const bool isTakenBack = feature.CorrectedEndUnixTime() <= now && now < feature.StartUnixTime;
    if (!HasEnded(feature.Id) && !isTakenBack) ended.push_back(feature.Id);
    if (FeatureTypeData* data = DataOf(handler)) {
        std::erase_if(data->ActivatedFeatureInstanceDatas,
                      [&](const FeatureInstance& stored) { return stored->Id() == feature.Id; });
    }
    return feature;
}
