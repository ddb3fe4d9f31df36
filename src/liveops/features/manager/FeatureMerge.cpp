#include "liveops/features/manager/FeatureMerge.h"

#include <algorithm>
#include <ranges>

#include "base/Lists.h"
#include "base/TypeName.h"

namespace {

// Joins both lists with the oldest ids first, so that both devices drop the same ones when the list gets too long.
std::vector<std::string> MergeIds(const std::vector<std::string>& local, const std::vector<std::string>& cloud) {
    std::vector<std::string> merged;
    for (std::size_t i = 0; i < std::max(local.size(), cloud.size()); ++i) {
        for (const auto* ids : {&local, &cloud}) {
            if (i < ids->size() && !Contains(merged, (*ids)[i])) merged.push_back((*ids)[i]);
        }
    }
    return merged;
}

bool Fits(const FeatureTypeData& data, const IFeatureTypeHandler& handler) {
    return data.Object() && data.CustomDataType() == &handler.TypeDataClass();
}
bool Fits(const FeatureInstance& instance, const IFeatureTypeHandler& handler) {
    return instance && instance->Object() && instance->CustomDataType() == &handler.InstanceDataClass();
}

std::string WriteForReport(const FeatureInstance& instance) {
    return instance ? JsonSerializer::Encode(*instance) : "null";
}

}  // namespace

bool FeatureManagerPersistableState::IsDeactivated(std::string_view id) const {
    return Contains(DeactivatedFeatures, id) || Contains(DeactivatedFeaturesPermanent, id);
}

void FeatureManagerPersistableState::PreSerialize() {
    if (DeactivatedFeatures.size() > MAX_DEACTIVATED_FEATURES)
        DeactivatedFeatures.erase(DeactivatedFeatures.begin(),
                                  DeactivatedFeatures.end() - static_cast<std::ptrdiff_t>(MAX_DEACTIVATED_FEATURES));
}

void FeatureManagerPersistableState::MergeFromOther(const FeatureManagerPersistableState& newest,
                                                    const FeatureManagerPersistableState* last) {
    DeactivatedFeatures = MergeIds(DeactivatedFeatures, newest.DeactivatedFeatures);
    DeactivatedFeaturesPermanent = MergeIds(DeactivatedFeaturesPermanent, newest.DeactivatedFeaturesPermanent);
    if (newest.ServerTimestamp != 0) ServerTimestamp = newest.ServerTimestamp;
    if (FeatureManager* manager = FeatureManager::Current()) {
        manager->KeepInMind(DeactivatedFeatures);
        FeatureMerge(*manager, *this, last).MergeTypes(newest);
    } else {
        FeatureTypeDatas.insert(newest.FeatureTypeDatas.begin(), newest.FeatureTypeDatas.end());
    }
}

void FeatureManagerPersistableState::LeavePaid() {
    if (const FeatureManager* manager = FeatureManager::Current())
        for (const auto& handler : manager->GetAllFeatureHandlers()) handler->LeavePaid();
}

void FeatureManagerPersistableState::KeepPaid(const FeatureManagerPersistableState& former) {
    const FeatureManager* manager = FeatureManager::Current();
    if (!manager) return;
    for (const auto& handler : manager->GetAllFeatureHandlers()) {
        const auto had = former.FeatureTypeDatas.find(std::string(handler->FeatureType()));
        if (had == former.FeatureTypeDatas.end() || !Fits(had->second, *handler)) continue;
        FeatureTypeData& older = FeatureTypeDatas[had->first];
        if (!older.Object()) older.Put(handler->MakeTypeData());  // of a version that didn't know this type
        if (Fits(older, *handler)) handler->KeepPaid(older, had->second);
    }
}

template <class Action>
void FeatureMerge::Try(const IFeatureTypeHandler& handler, const char* problem, Action action) {
    try {
        action();
    } catch (const std::exception& error) {
        manager.Reports().Error(problem, handler, error);
    }
}

// For types that this game doesn't know, the newer record wins. When a type can't be joined, the one of this device
// stays, and all other types are still joined.
void FeatureMerge::MergeTypes(FeatureManagerPersistableState cloud) {
    CleanStateIfInvalid(local);  // the settings may have been replaced since the start
    CleanStateIfInvalid(cloud);
    for (auto& [type, theirs] : cloud.FeatureTypeDatas) {
        const auto ours = local.FeatureTypeDatas.find(type);
        const auto handler = manager.HandlerOf(type);
        if (ours == local.FeatureTypeDatas.end() || !handler) {
            local.FeatureTypeDatas[type] = theirs;
            continue;
        }
        const FeatureTypeData before = ours->second;
        try {
            if (!Fits(ours->second, *handler) || !Fits(theirs, *handler)) Fail("a record couldn't be repaired");
            ours->second.Put(MergeTypeData(*handler, ours->second, theirs));
            ours->second.ActivatedFeatureInstanceDatas = MergeMultiple(
                *handler, ours->second.ActivatedFeatureInstanceDatas, theirs.ActivatedFeatureInstanceDatas);
        } catch (const std::exception& error) {
            ours->second = before;
            manager.Reports().Error("MergeMultipleFailed", *handler, error, JsonSerializer::Encode(ours->second),
                                    JsonSerializer::Encode(theirs));
        }
    }
    for (const auto& handler : manager.GetAllFeatureHandlers())
        Try(*handler, "UpgradeAfterMergeFailed", [&] { manager.UpgradeOutdatedMetaData(*handler); });
}

std::shared_ptr<FeatureTypeCustomData> FeatureMerge::MergeTypeData(IFeatureTypeHandler& handler,
                                                                   const FeatureTypeData& current,
                                                                   const FeatureTypeData& cloud) {
    auto merged = handler.MakeTypeData();
    handler.MergeTypeData(*merged, *current.Object(), *cloud.Object());
    return merged;
}

FeatureMerge::Instances FeatureMerge::MergeMultiple(IFeatureTypeHandler& handler, Instances current, Instances cloud) {
    Instances merged;
    if (!handler.AllowMultipleFeatureInstances()) {
        if (current.size() > 1 || cloud.size() > 1) Fail("Single instance feature handler has more than one instance!");
        if (!current.empty() || !cloud.empty())
            merged.push_back(
                MergeSingle(handler, current.empty() ? nullptr : current[0], cloud.empty() ? nullptr : cloud[0]));
    } else {
        std::vector<std::pair<FeatureInstance, FeatureInstance>> pairs;
        for (const FeatureInstance& ours : current | std::views::reverse) {
            const auto theirs = std::ranges::find(cloud, ours->Id(), &ActivatedFeatureInstanceData::Id);
            if (theirs == cloud.end()) continue;
            pairs.emplace_back(ours, *theirs);
            cloud.erase(theirs);
        }
        std::erase_if(current, [&](const FeatureInstance& ours) {
            return Contains(pairs, ours, &std::pair<FeatureInstance, FeatureInstance>::first);
        });
        for (const FeatureInstance& ours : current) merged.push_back(CleanFeature(ours));
        for (const FeatureInstance& theirs : cloud) merged.push_back(MergeSingle(handler, nullptr, theirs));
        for (const auto& [ours, theirs] : pairs) merged.push_back(MergeSingle(handler, ours, theirs));
    }
    std::erase(merged, nullptr);
    return merged;
}

// Joins two instances of which only one can stay. One that was ended on either device never does. Of two different
// events, the one that lasts longer stays as it is. Whichever leaves first gives what waits in it.
FeatureInstance FeatureMerge::MergeSingle(IFeatureTypeHandler& handler, FeatureInstance current,
                                          FeatureInstance cloud) try {
    for (FeatureInstance* one : {&current, &cloud}) {
        if (!*one || !local.IsDeactivated((*one)->Id())) continue;
        GiveWhatWaits(handler, *one);
        *one = CleanFeature(*one);
    }
    if (!cloud) return CleanFeature(current);
    if (!current) {
        FeatureInstance started = CleanFeature(cloud);
        if (started) manager.Reports().StartedFromMerge(started->GetFeatureData());
        return started;
    }
    const int ours = manager.GetTimeLeftToFeatureDurationEnd(current),
              theirs = manager.GetTimeLeftToFeatureDurationEnd(cloud);
    if (handler.EventId(current) == handler.EventId(cloud))
        return Join(handler, current, cloud, ours > theirs ? current : cloud);
    if (ours > 0 && theirs > 0)
        manager.Reports().Error(ClientErrorEvent::Here("MergingMultipleActiveInstancesOfSingleFeature",
                                                       std::string(handler.FeatureType()), current->Id(), cloud->Id()));
    const bool areOver = ours <= 0 && theirs <= 0,
               isOursLater = current->GetFeatureData().StartUnixTime > cloud->GetFeatureData().StartUnixTime;
    const bool isOursKept = areOver ? isOursLater : ours > theirs;
    const FeatureInstance &kept = isOursKept ? current : cloud, &leaving = isOursKept ? cloud : current;
    GiveWhatWaits(handler, leaving);
    EndOld(handler, leaving);
    return CleanFeature(kept);
} catch (const std::exception& error) {
    manager.Reports().Error("MergeSingleFailed", handler, error, WriteForReport(current), WriteForReport(cloud));
    throw;
}

FeatureInstance FeatureMerge::Join(IFeatureTypeHandler& handler, const FeatureInstance& current,
                                   const FeatureInstance& cloud, const FeatureInstance& survivor) {
    const auto merged = handler.MakeInstanceData({});
    handler.MergeInstanceData(*merged, *current->Object(), *cloud->Object());
    const FeatureInstance& other = survivor == current ? cloud : current;
    const auto joined = std::make_shared<ActivatedFeatureInstanceData>(merged, other->Activation);
    if (handler.CanChangeTo(survivor->GetFeatureData(), *joined)) joined->Activation = survivor->Activation;
    return CleanFeature(joined);
}

FeatureInstance FeatureMerge::CleanFeature(FeatureInstance instance) {
    if (!instance) return nullptr;
    if (local.IsDeactivated(instance->Id())) {
        manager.Reports().EndedFromMerge(instance->GetFeatureData());
        return nullptr;
    }
    const auto handler = manager.HandlerOf(instance->GetFeatureData().Type);
    const FeatureData* planned = manager.FindPlanned(instance->GetFeatureData());
    if (handler && planned) FeatureManager::Renew(*instance, *planned, *handler);
    return instance;
}

// Whether the record is as it was when the devices last met. Whoever has ended the instance since then knew it.
bool FeatureMerge::IsKnown(const FeatureInstance& instance) const {
    if (!last) return false;
    const auto type = last->FeatureTypeDatas.find(instance->GetFeatureData().Type);
    if (type == last->FeatureTypeDatas.end()) return false;
    const auto& instances = type->second.ActivatedFeatureInstanceDatas;
    const auto before = std::ranges::find(instances, instance->Id(), &ActivatedFeatureInstanceData::Id);
    const auto recordOf = [](const FeatureInstance& one) {
        return JsonSerializer::ObjectToHashtable(*one)["ficd"].Write();
    };
    return before != instances.end() && recordOf(*before) == recordOf(instance);
}

// Handlers know only the instance that runs, so this one does for a moment.
void FeatureMerge::GiveWhatWaits(IFeatureTypeHandler& handler, const FeatureInstance& instance) {
    const auto type = local.FeatureTypeDatas.find(std::string(handler.FeatureType()));
    if (type == local.FeatureTypeDatas.end() || IsKnown(instance)) return;
    const Instances running = std::exchange(type->second.ActivatedFeatureInstanceDatas, {instance});
    Try(handler, "GiveWhatWaitsFailed", [&] { handler.GiveWhatWaits(); });
    type->second.ActivatedFeatureInstanceDatas = running;
}

void FeatureMerge::EndOld(IFeatureTypeHandler& handler, const FeatureInstance& instance) {
    auto* ending = dynamic_cast<IEndPreviousFeature*>(&handler);
    if (ending && !local.IsDeactivated(instance->Id())) ending->EndPreviousInstanceOfFeature(instance);
}

void FeatureMerge::CleanStateIfInvalid(FeatureManagerPersistableState& state) {
    for (auto& [type, data] : state.FeatureTypeDatas) {
        if (const auto handler = manager.HandlerOf(type))
            Try(*handler, "CleanFeatureStateFailed", [&] { CleanIfInvalid(*handler, data); });
    }
}

void FeatureMerge::CleanIfInvalid(IFeatureTypeHandler& handler, FeatureTypeData& data) {
    auto& instances = data.ActivatedFeatureInstanceDatas;
    if (!Fits(data, handler)) {
        const FeatureTypeData former = data;
        instances.clear();
        data.Put(handler.MakeTypeData());
        manager.Reports().FixedIncompatibleDataTypes(former, std::string(handler.TypeDataClass().fullName));
    }
    std::erase_if(instances, [&](const FeatureInstance& instance) { return !Fits(instance, handler); });
    if (instances.size() < 2 || handler.AllowMultipleFeatureInstances()) return;
    const FeatureInstance kept = MergeSingle(handler, instances[0], instances[1]);
    manager.Reports().Error(ClientErrorEvent::Here("CleanedInvalidFeatureState", TypeName(typeid(handler)),
                                                   WriteForReport(instances[0]), WriteForReport(instances[1]),
                                                   WriteForReport(kept)));
    instances = kept ? Instances{kept} : Instances();
}
