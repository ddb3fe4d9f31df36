#include "liveops/features/manager/FeatureManager.h"

#include <algorithm>
#include <ranges>

#include "base/Lists.h"
#include "base/Log.h"
#include "base/TypeName.h"
#include "liveops/features/manager/DummyFeatureHandler.h"
#include "liveops/features/manager/FeatureMerge.h"

namespace {

FeatureManager* current = nullptr;

auto IsOfType(const IFeatureTypeHandler& handler) {
    return [&handler](const FeatureData& feature) { return feature.Type == handler.FeatureType(); };
}

std::optional<FeatureData> OnlyOf(const std::vector<FeatureData>& features) {
    return features.size() == 1 ? std::optional(features.front()) : std::nullopt;
}
std::int64_t DateOf(const IVantrelDateTime& clock) { return static_cast<std::int64_t>(clock.UtcNow().ToUnixSeconds()); }
FeatureInstance OnlyOf(const std::vector<FeatureInstance>& instances) {
    return instances.size() == 1 ? instances.front() : nullptr;
}

}  // namespace

FeatureManager::FeatureManager(FeatureManagerServices given)
    : services(std::move(given)),
      dateAtStart(DateOf(*services.deviceClock) - services.deviceClock->SecondsPassed()),
      clock(services.settings, services.timeTracker),
      reports(services.analytics),
      started(services.settings, reports),
      reminders(services.notifications, services.deviceClock),
      downloads(services.prerequisites, services.bundles, services.files) {
    if (current) Fail("FeatureManager Instance already exists!");
    current = this;
    bundlesUpdated = services.bundles->AvailableAssetBundlesUpdated.Subscribe(
        [this] { downloads.UpdateBundles(schedule.available, *this); });
    // The new settings may belong to another player, or come from a device on which some features have ended. Reminders
    // of features that aren't active in them are cancelled.
    settingsSynced = services.settings->settingsSynced.Subscribe(
        [this] { reminders.CancelAllBut(GetAllActivatedFeaturesUnfiltered()); });
}

FeatureManager::~FeatureManager() { current = nullptr; }

FeatureManager* FeatureManager::Current() { return current; }

// Handlers

void FeatureManager::RegisterFeatureHandler(std::shared_ptr<IFeatureTypeHandler> handler) {
    if (started.Add(handler)) UpgradeOutdatedMetaData(*handler);
}

void FeatureManager::RegisterFeatureHandlers(std::vector<std::shared_ptr<IFeatureTypeHandler>> given) {
    if (std::exchange(hasRegisteredAll, true)) Fail("the handlers of features are registered twice");
    RegisterFeatureHandler(std::make_shared<DummyFeatureHandler>(shared_from_this()));
    for (auto& handler : given) RegisterFeatureHandler(std::move(handler));
    FeatureMerge(*this, started.State()).CleanStateIfInvalid(started.State());
}

void FeatureManager::UpgradeOutdatedMetaData(IFeatureTypeHandler& handler) {
    for (const FeatureInstance& instance : started.Of(handler)) {
        if (!metaData.Upgrade(handler, instance->Activation.ActivatedFeatureData)) DeactivateFeature(handler, instance);
    }
}

void FeatureManager::VerifySingleInstanceFeature(const IFeatureTypeHandler& handler) const {
    if (handler.AllowMultipleFeatureInstances())
        Fail(
            "Trying to get persisted state for a multi-instance feature through the single instance method. Please "
            "use a different override!");
    if (started.Of(handler).size() > 1)
        Fail("More than one instance detected in a single-instance feature! This should never happen!");
}

std::shared_ptr<FeatureTypeCustomData> FeatureManager::GetFeatureTypeCustomData(
    const IFeatureTypeHandler& handler) const {
    const FeatureTypeData* data = started.DataOf(handler);
    return data ? data->Object() : nullptr;
}

// Planned

FeatureManager::AvailabilityState FeatureManager::GetAvailabilityForFeature(const FeatureData& feature) const {
    const std::int64_t now = ServerTime();
    if (now < feature.StartUnixTime) return AvailabilityState::Upcoming;
    const auto handler = started.HandlerOf(feature.Type);
    const bool isAvailable =
        now > feature.StartUnixTime && now < feature.CorrectedEndUnixTime() - std::max(feature.MinDuration, 0) &&
        Contains(schedule.available, feature.Id, &FeatureData::Id) && !started.HasEnded(feature.Id) && handler &&
        IsVersionCompatible(feature, *handler) && downloads.AreHere(feature, *handler);
    return isAvailable ? AvailabilityState::Available : AvailabilityState::Unavailable;
}

std::vector<FeatureData> FeatureManager::GetFeatures(const IFeatureTypeHandler& handler) const {
    std::vector<FeatureData> features;
    std::ranges::copy_if(schedule.available, std::back_inserter(features), [&](const FeatureData& feature) {
        return IsOfType(handler)(feature) && !started.HasEnded(feature.Id);
    });
    return features;
}

std::vector<FeatureData> FeatureManager::GetAvailableFeatures(const IFeatureTypeHandler& handler) const {
    if (!started.DataOf(handler)) return {};
    std::vector<FeatureData> features = GetFeatures(handler);
    std::erase_if(features, [this](const FeatureData& feature) {
        return GetAvailabilityForFeature(feature) != AvailabilityState::Available;
    });
    return features;
}

std::optional<FeatureData> FeatureManager::GetAvailableFeature(const IFeatureTypeHandler& handler) const {
    VerifySingleInstanceFeature(handler);
    return OnlyOf(GetAvailableFeatures(handler));
}

std::optional<FeatureData> FeatureManager::GetFeature(const IFeatureTypeHandler& handler) const {
    const auto features = GetFeatures(handler);
    return features.empty() ? std::nullopt : std::optional(features.front());
}

std::optional<FeatureData> FeatureManager::GetFeature(const IFeatureTypeHandler& handler, std::string_view id) const {
    for (FeatureData& feature : GetFeatures(handler)) {
        if (feature.Id == id) return std::move(feature);
    }
    return std::nullopt;
}

std::vector<FeatureData> FeatureManager::GetAllCloudUpcomingFeatures() const {
    std::vector<FeatureData> features = schedule.upcoming;
    std::erase_if(features, [this](const FeatureData& feature) { return started.HasEnded(feature.Id); });
    return features;
}

const FeatureData* FeatureManager::FindPlanned(const FeatureData& feature) const {
    return started.HasEnded(feature.Id) ? nullptr : schedule.FindBegun(feature);
}

// A new schedule

void FeatureManager::OnReceiveFeaturesFromServer(const SynchronizationData& received) {
    schedule = FeatureSchedule(received);
    hasSchedule = true;
    metaData.ForgetDecoded();
    UpgradePlanned();
    RemoveSurplus();
    schedule.SortByStart();

    for (std::size_t i = 0; i < started.Handlers().size(); ++i) {
        const auto handler = started.Handlers()[i];
        Guard(*handler, "FollowScheduleFailed",
              [&] { FollowSchedule(*handler, received.reportedRunningFeatureInstances); });
    }
    KeepInMind(started.State().DeactivatedFeatures);
    reports.Received(schedule.available, schedule.All());
    Save();
    OnFeatureListUpdated.Raise();
    downloads.Update(schedule.available, *this);
}

// Brings the settings of planned instances to the present layout. Otherwise an instance would start with an older one.
// Those that can't be used are dropped here, so that one which runs keeps its own.
void FeatureManager::UpgradePlanned() {
    for (auto* list : {&schedule.available, &schedule.upcoming, &schedule.unavailable}) {
        std::erase_if(*list, [&](FeatureData& feature) {
            const auto handler = started.HandlerOf(feature.Type);
            if (!handler) return false;
            const bool isReadable = metaData.Upgrade(*handler, feature);
            if (isReadable && handler->IsSound(feature)) return false;
            Log::Warning("the settings of '{}', with the metaVersion {}, make no {}: see docs/live.md", feature.Id,
                         feature.MetaVersion, feature.Type);
            feature.MetaData = JsonTable();
            schedule.unsupported.push_back(feature);
            return true;
        });
    }
}

// For a type with one instance at a time, the backend must not offer two. Both are dropped then, since nobody could
// tell which one is meant. While one runs here, that is clear, and it would end if it were dropped.
void FeatureManager::RemoveSurplus() {
    for (const auto& handler : started.Handlers()) {
        if (handler->AllowMultipleFeatureInstances() || IsFeatureActivated(*handler) ||
            GetAvailableFeatures(*handler).size() < 2)
            continue;
        Log::Warning("several events of the type '{}' are on at once, so none begins", handler->FeatureType());
        std::erase_if(schedule.available, IsOfType(*handler));
    }
}

// Updates the running instances from the schedule. A handler may end some of them meanwhile.
void FeatureManager::FollowSchedule(IFeatureTypeHandler& handler, const std::vector<std::string>& reportedRunning) {
    const auto instances = started.Of(handler);
    for (const FeatureInstance& instance : instances | std::views::reverse) {
        if (!started.Find(handler, instance->Id())) continue;
        if (const FeatureData* planned = schedule.Find(instance->GetFeatureData())) {
            Renew(*instance, *planned, handler);
            reminders.Schedule(handler, instance, GetTimeLeftToFeatureDurationEnd(instance));
        } else if (Contains(reportedRunning, instance->Id()) && !instance->GetFeatureData().IsLocal()) {
            handler.FeatureRemovedFromDashboard(instance);
            reports.RemovedFromDashboard(instance->GetFeatureData());
        }
    }
}

// If this version of the game can't read the new settings, a running event keeps its present ones, because otherwise
// the player would lose it.
void FeatureManager::Renew(ActivatedFeatureInstanceData& running, FeatureData planned,
                           const IFeatureTypeHandler& handler) {
    FeatureData& feature = running.Activation.ActivatedFeatureData;
    const JsonTable* settings = planned.MetaData.AsTable();
    if (!settings || settings->Count() == 0 || planned.MetaVersion != handler.MetaDataVersion() ||
        !handler.CanChangeTo(planned, running)) {
        planned.MetaData = feature.MetaData;
        planned.MetaVersion = feature.MetaVersion;
    }
    feature = std::move(planned);
}

void FeatureManager::KeepInMind(std::vector<std::string>& ended) const {
    const auto planned = schedule.All();
    std::ranges::stable_partition(ended,
                                  [&](const std::string& id) { return !Contains(planned, id, &FeatureData::Id); });
}

void FeatureManager::UpdateFeatureLists(std::function<void(const std::string& error)> callback) {
    if (updateFiber && !updateFiber->IsTerminated()) return;
    updateFiber = Fiber::Run(RefreshLists(std::move(callback)));
}

Routine FeatureManager::RefreshLists(std::function<void(const std::string& error)> callback) {
    EnumeratorResult<SynchronizationData> received;
    co_yield services.cloud->RefreshFeatures(shared_from_this(), received);
    if (received.value.cloudError.empty()) OnReceiveFeaturesFromServer(received.value);
    if (callback) callback(received.value.cloudError);
}

Routine FeatureManager::WaitForFeatureListUpdate() {
    while (updateFiber && !updateFiber->IsTerminated()) co_yield NextFrame{};
}

// Started

std::vector<FeatureInstance> FeatureManager::GetActivatedFeatures(const IFeatureTypeHandler& handler) const {
    std::vector<FeatureInstance> instances = started.Of(handler);
    std::erase_if(instances, [&](const FeatureInstance& instance) {
        const FeatureData& feature = instance->GetFeatureData();
        return !IsVersionCompatible(feature, handler) || !downloads.AreHere(feature, handler);
    });
    return instances;
}

FeatureInstance FeatureManager::GetActivatedFeature(const IFeatureTypeHandler& handler) const {
    VerifySingleInstanceFeature(handler);
    return OnlyOf(GetActivatedFeatures(handler));
}

FeatureInstance FeatureManager::GetActivatedFeature(const IFeatureTypeHandler& handler, std::string_view id) const {
    const auto instances = GetActivatedFeatures(handler);
    const auto found = std::ranges::find(instances, id, &ActivatedFeatureInstanceData::Id);
    return found == instances.end() ? nullptr : *found;
}

std::vector<FeatureInstance> FeatureManager::GetAllActivatedFeatures() const {
    std::vector<FeatureInstance> instances;
    for (const auto& handler : started.Handlers()) AppendTo(instances, GetActivatedFeatures(*handler));
    return instances;
}

std::vector<FeatureInstance> FeatureManager::GetAllActivatedFeaturesUnfiltered() const {
    std::vector<FeatureInstance> instances;
    for (const auto& handler : started.Handlers()) AppendTo(instances, started.Of(*handler));
    return instances;
}

std::vector<std::string> FeatureManager::GetAllMainMapActiveFeatureTypes() const {
    std::vector<std::string> types;
    for (const auto& handler : started.Handlers()) {
        if (handler->IsMainMapFeature() && HasActiveFeature(*handler)) types.emplace_back(handler->FeatureType());
    }
    return types;
}

std::vector<std::string> FeatureManager::GetDeactivatedFeatureIds() const {
    std::vector<std::string> ids = started.State().DeactivatedFeatures;
    AppendTo(ids, started.State().DeactivatedFeaturesPermanent);
    return ids;
}

bool FeatureManager::IsVersionCompatible(const FeatureData& feature, const IFeatureTypeHandler& handler) const {
    return feature.MetaVersion <= handler.MetaDataVersion();
}

// To start one

bool FeatureManager::CanActivateFeature(const IFeatureTypeHandler& handler) const {
    VerifySingleInstanceFeature(handler);
    if (IsFeatureActivated(handler)) return false;
    const auto feature = GetAvailableFeature(handler);
    return feature && CanActivateFeature(handler, *feature);
}

bool FeatureManager::CanActivateFeature(const IFeatureTypeHandler& handler, const FeatureData& feature) const {
    return clock.IsKnown() && GetAvailabilityForFeature(feature) == AvailabilityState::Available &&
           !started.Find(handler, feature.Id);
}

bool FeatureManager::CanActivateLocalFeature(const IFeatureTypeHandler& handler) const {
    return clock.IsKnown() && (handler.AllowMultipleFeatureInstances() || !IsFeatureActivated(handler));
}

// Starts the instance that can start now, which isn't always the first one that is offered.
FeatureInstance FeatureManager::ActivateFeature(IFeatureTypeHandler& handler) {
    auto feature = GetAvailableFeature(handler);
    if (!feature) feature = GetFeature(handler);
    return feature ? ActivateFeature(handler, *feature) : nullptr;
}

FeatureInstance FeatureManager::ActivateFeature(IFeatureTypeHandler& handler, const FeatureData& feature) {
    if (!IsOfType(handler)(feature) || started.HasEnded(feature.Id) || started.Find(handler, feature.Id))
        return nullptr;
    FeatureTypeData* data = started.DataOf(handler);
    if (!data) return nullptr;
    const auto instance = std::make_shared<ActivatedFeatureInstanceData>(
        handler.MakeInstanceData(feature), FeatureInstanceActivationData{feature, ServerTime()});
    data->ActivatedFeatureInstanceDatas.push_back(instance);
    Save();
    reminders.Schedule(handler, instance, GetTimeLeftToFeatureDurationEnd(instance));
    reports.Started(feature);
    OnFeatureActivated.Raise(instance);
    return instance;
}

FeatureInstance FeatureManager::ActivateLocalFeature(IFeatureTypeHandler& handler, int duration, Json metaData) {
    if (!handler.AllowMultipleFeatureInstances() && IsFeatureActivated(handler)) return nullptr;
    JsonTable settings = metaData.AsTable() ? *metaData.AsTable() : JsonTable();
    settings["isLocal"] = true;
    const std::int64_t now = ServerTime();
    // Others may have begun in the same second. With the same id they would end together.
    const auto idOf = [](std::int64_t second) { return fmt::format("local-{}", second); };
    const auto running = GetAllActivatedFeaturesUnfiltered();
    std::int64_t free = now;
    while (started.HasEnded(idOf(free)) || Contains(running, idOf(free), &ActivatedFeatureInstanceData::Id)) ++free;
    return ActivateFeature(handler, {.Id = idOf(free),
                                     .Type = std::string(handler.FeatureType()),
                                     .StartUnixTime = now,
                                     .EndUnixTime = now + duration,
                                     .MetaData = std::move(settings),
                                     .MetaVersion = handler.MetaDataVersion()});
}

// To end one

bool FeatureManager::ShouldDeactivateFeature(const IFeatureTypeHandler& handler) const {
    const FeatureInstance instance = GetActivatedFeature(handler);
    return instance && ShouldDeactivateFeature(handler, instance);
}

bool FeatureManager::ShouldDeactivateFeature(const IFeatureTypeHandler& handler,
                                             const FeatureInstance& instance) const {
    // An instance that has ended never comes back, so it may only end when the backend has confirmed the time.
    return clock.IsConfirmed() && started.Find(handler, instance->Id()) &&
           GetTimeLeftToFeatureDurationEnd(instance) < 1;
}

void FeatureManager::DeactivateFeature(const IFeatureTypeHandler& handler) {
    if (const FeatureInstance instance = GetActivatedFeature(handler)) return DeactivateFeature(handler, instance);
    const FeatureTypeData* data = started.DataOf(handler);
    reports.Error(ClientErrorEvent::Here("EndingNullFeatureInstance", TypeName(typeid(handler)),
                                         data ? JsonSerializer::Encode(*data) : "null"));
}

void FeatureManager::DeactivateFeature(const IFeatureTypeHandler& handler, FeatureInstance instance) {
    const FeatureData feature = started.End(handler, instance, ServerTime());
    Save();
    reminders.Cancel(feature.Id);
    OnFeatureDeactivated.Raise(instance);
    reports.Ended(feature);
}

void FeatureManager::RenewReminders(const IFeatureTypeHandler& handler) {
    for (const FeatureInstance& instance : started.Of(handler))
        reminders.Schedule(handler, instance, GetTimeLeftToFeatureDurationEnd(instance));
}

// Times

bool FeatureManager::IsDeviceTimeRight() const {
    const std::int64_t expected = clock.IsKnown() ? ServerTime() : dateAtStart + services.deviceClock->SecondsPassed();
    return (clock.IsConfirmed() || !clock.IsKnown()) && std::abs(DateOf(*services.deviceClock) - expected) < 60 * 60;
}

// Instances that seem to have started in the future were started by a clock that was ahead. They begin now, and those
// that the game has made up also end accordingly. One that isn't due for longer than it lasts would keep others of its
// type away, so it is taken back: its time is over before it begins.
void FeatureManager::ServerTimeUpdated(std::int64_t serverTime) {
    constexpr int tolerance = 60;  // an answer may be that many seconds old
    clock.ServerTimeUpdated(serverTime);
    bool hasChanged = false;
    for (const FeatureInstance& instance : GetAllActivatedFeaturesUnfiltered()) {
        auto& [feature, begun] = instance->Activation;
        const std::int64_t ahead = begun - ServerTime();
        if (ahead <= tolerance) continue;
        begun -= ahead;
        if (feature.IsLocal())
            feature.StartUnixTime -= ahead, feature.EndUnixTime -= ahead;
        else if (feature.StartUnixTime - ServerTime() > feature.CorrectedEndUnixTime() - feature.StartUnixTime)
            feature.TakeBack();
        hasChanged = true;
    }
    if (!hasChanged) return;
    Save();
    for (const auto& handler : started.Handlers()) RenewReminders(*handler);
}

int FeatureManager::GetTimeLeftToFeatureStart(const FeatureData& feature) const {
    return FeatureClock::Seconds(feature.StartUnixTime - ServerTime());
}
int FeatureManager::GetTimeLeftToFeatureDurationEnd(const FeatureInstance& instance) const {
    return FeatureClock::TimeLeftToDurationEnd(*instance, ServerTime());
}
int FeatureManager::GetStabilizedTimeLeftToFeatureDurationEnd(const FeatureInstance& instance) const {
    return FeatureClock::TimeLeftToDurationEnd(*instance, StabilizedServerTime());
}
int FeatureManager::GetStabilizedTimeLeftToFeatureDurationEnd(const IFeatureTypeHandler& handler) const {
    const FeatureInstance instance = GetActivatedFeature(handler);
    return instance ? GetStabilizedTimeLeftToFeatureDurationEnd(instance) : -1;
}
int FeatureManager::GetStabilizedTimePassedSinceFeatureActivation(const FeatureInstance& instance) const {
    return FeatureClock::Seconds(StabilizedServerTime() - instance->Activation.ActivationServerTimeStamp);
}
int FeatureManager::GetStabilizedTimeLeftToFeatureActivationWindowClose(const FeatureData& feature) const {
    return FeatureClock::Seconds(feature.CorrectedEndUnixTime() - std::max(feature.MinDuration, 0) -
                                 StabilizedServerTime());
}

// Moments

// Runs an action of one event. An error in it is reported, and doesn't keep other events or the next screen from
// coming.
void FeatureManager::Guard(const IFeatureTypeHandler& handler, const char* name, const std::function<void()>& action) {
    try {
        action();
    } catch (const std::exception& error) {
        Log::Error("the feature {} failed: {}", handler.FeatureType(), error.what());
        reports.Error(name, handler, error);
    }
}

void FeatureManager::FadedToBlack() {
    for (std::size_t i = 0; i < started.Handlers().size(); ++i) {
        const auto handler = started.Handlers()[i];
        Guard(*handler, "FadeToBlackFailed", [&] { handler->FadeToBlack(); });
    }
    clock.Stabilize();
    ReportAvailability();
}

void FeatureManager::ReportAvailability() {
    if (!hasSchedule) return;
    std::vector<std::string> known;  // also those that are barred for now, and may come back
    for (const FeatureData& feature : schedule.All()) {
        if (!started.HasEnded(feature.Id)) known.push_back(feature.Id);
    }
    for (const auto& handler : started.Handlers()) {
        for (const FeatureData& feature : GetFeatures(*handler))
            reports.Available(feature, GetAvailabilityForFeature(feature) == AvailabilityState::Available,
                              downloads.AreHere(feature, *handler), IsVersionCompatible(feature, *handler));
        for (const FeatureInstance& instance : started.Of(*handler)) known.push_back(instance->Id());
    }
    reports.KeepAvailabilityOf(known);
}

void FeatureManager::ApplicationWillEnterForeground() {
    metaData.ForgetDecoded();
    clock.Doubt();
    clock.Stabilize();
}
