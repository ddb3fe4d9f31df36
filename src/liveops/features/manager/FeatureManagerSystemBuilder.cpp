#include "liveops/features/FeatureManagerSystemBuilder.h"

#include "analytics/BasicEvent.h"
#include "boot/BuilderOf.h"
#include "cloud/client/VantrelCloud.h"
#include "liveops/features/assets/FeatureAssetBundles.h"
#include "liveops/features/assets/FeatureUrlFileCaching.h"
#include "liveops/features/manager/FeatureManager.h"
#include "liveops/features/schedule/FeatureCalendar.h"

namespace {

// Adds the features that run for the player to every event.
void Decorate(BasicEvent& event, const IFeatureManager& features) {
    std::string types, ids;
    for (const FeatureInstance& instance : features.GetAllActivatedFeatures()) {
        types += (types.empty() ? "" : ",") + instance->GetFeatureData().Type;
        ids += (ids.empty() ? "" : ",") + instance->Id();
    }
    if (types.empty()) return;
    event.allActiveFeatureTypes = types;
    event.allActiveFeatureInstances = ids;
}

int Today() { return static_cast<int>(DateTime::UtcNow().ToUnixSeconds() / (24 * 60 * 60)); }

}  // namespace

FeatureManagerSystem FeatureManagerSystemBuilder::Build() {
    const auto& [timeTracker, settings, targeting, analytics, syncPoints, lifeCycle, requests, responses, synchronizer,
                 notifications, prerequisites, downloader, offered, cachers, constants] = needed;
    const bool hasBackend = !CloudUrl(*constants).empty();
    std::shared_ptr<IFeaturesCloud> cloud = std::make_shared<FeatureCalendar>();
    if (hasBackend) cloud = std::make_shared<FeaturesCloud>(requests, targeting);
    const auto manager = std::make_shared<FeatureManager>(
        FeatureManagerServices{.settings = settings,
                               .timeTracker = timeTracker,
                               .deviceClock = std::make_shared<VantrelDateTime>(),
                               .analytics = analytics,
                               .cloud = cloud,
                               .notifications = notifications,
                               .prerequisites = prerequisites,
                               .bundles = std::make_shared<FeatureAssetBundles>(downloader, offered),
                               .files = std::make_shared<FeatureUrlFileCaching>(cachers)});
    analytics->RegisterDecorator<BasicEvent>([weak = std::weak_ptr(manager)](BasicEvent& event) {
        if (const auto present = weak.lock()) Decorate(event, *present);
    });
    lifeCycle->applicationWillEnterForeground.SubscribeForever([weak = std::weak_ptr(manager)] {
        if (const auto present = weak.lock()) present->ApplicationWillEnterForeground();
    });
    // Without a backend, the device's own time counts, and the calendar plans.
    if (!hasBackend) {
        const auto askCalendar = [weak = std::weak_ptr(manager)] {
            const auto present = weak.lock();
            if (!present) return;
            present->ServerTimeUpdated(static_cast<std::int64_t>(DateTime::UtcNow().ToUnixSeconds()));
            present->UpdateFeatureLists({});
        };
        lifeCycle->bootCompleted.SubscribeForever(askCalendar);
        lifeCycle->applicationWillEnterForeground.SubscribeForever(askCalendar);
        // Events begin at midnight, UTC. Who plays on meanwhile hears of them after the next level.
        syncPoints->SafeForFeaturesToSync.SubscribeForever([askCalendar, day = Today()]() mutable {
            const int today = Today();
            if (std::exchange(day, today) != today) askCalendar();
        });
    }
    responses->serverTimeUpdated.SubscribeForever([weak = std::weak_ptr(manager)](std::int64_t serverTime) {
        if (const auto present = weak.lock()) present->ServerTimeUpdated(serverTime);
    });
    // The backend is asked at the start of a session. Who plays on hears of what begins meanwhile after the next level.
    syncPoints->SafeForFeaturesToSync.SubscribeForever([weak = std::weak_ptr(manager), pauseEnd = 0LL]() mutable {
        const auto present = weak.lock();
        if (!present) return;
        present->FadedToBlack();
        const std::int64_t now = present->ServerTime();
        const auto upcoming = present->GetAllCloudUpcomingFeatures();  // by start
        if (upcoming.empty() || upcoming.front().StartUnixTime >= now || now < pauseEnd) return;
        pauseEnd = now + 10 * 60;  // it may call something upcoming for ever
        present->UpdateFeatureLists({});
    });
    synchronizer->RegisterCloudSynchronizable(std::make_shared<FeatureSynchronization>(cloud, manager, manager));
    return {manager};
}
template BuilderInfo BuilderOf<FeatureManagerSystemBuilder>();
