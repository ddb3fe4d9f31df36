#include "cloud/sync/CloudSynchronizationHandler.h"

#include <algorithm>
#include <utility>

#include <fmt/format.h>

#include "boot/BuilderOf.h"
#include "cloud/sync/CloudSynchronizationHandlerSystemBuilder.h"
#include "runtime/DateHelper.h"
#include "runtime/Fiber.h"
#include "runtime/VantrelLogger.h"

namespace {

constexpr std::string_view handlerCategory = "CloudSynchronizationHandler";

class CloudSynchronizationHandler final : public ICloudSynchronizationHandler,
                                          public std::enable_shared_from_this<CloudSynchronizationHandler> {
public:
    CloudSynchronizationHandler(std::shared_ptr<ICloudSynchronizer> synchronizer, IApplicationLifeCycleEvents& events,
                                std::shared_ptr<IDeviceRegistrator> deviceRegistrator,
                                std::shared_ptr<CloudResponseEvents> responses,
                                std::shared_ptr<ISynchronizationEvents> synchronizationEvents)
        : synchronizer(std::move(synchronizer)),
          deviceRegistrator(std::move(deviceRegistrator)),
          responses(std::move(responses)),
          synchronizationEvents(std::move(synchronizationEvents)) {
        foreground = events.applicationWillEnterForeground.Subscribe([this] { Fiber::Run(RunSynchronization(true)); });
        boot = events.bootCompleted.Subscribe([this] { SynchronizeCloud(); });
    }

    void SynchronizeCloud() override { Fiber::Run(RunSynchronization(false)); }

private:
    Routine RunSynchronization(bool isNewSession) {
        if (!registering.expired()) co_return;  // a new session is about to begin, and synchronizes everything
        if (!hasSynced) isNewSession = true;
        // A computer that has just woken may still look for its network. Its player would hear of no events until his
        // next session, so all is asked again until every answer has come, after ever longer pauses: while the backend
        // is silent, other requests wait until a run is over. A return to the game begins anew with short ones, unless
        // the backend answers in part: then it may have too much to do.
        if (isNewSession) {
            ++sessions;
            if (isSilent) pause = 0;
        }
        const EnumeratorResult<bool> hasRun, isIncomplete, isReached;
        const VantrelDateTime clock;
        for (const int session = sessions; session == sessions;) {
            const std::int64_t begin = clock.SecondsPassed();
            hasRun.value = isIncomplete.value = isReached.value = false;
            const auto missed = responses->noAnswerCame.Subscribe([isIncomplete] { isIncomplete.value = true; });
            const auto answered = responses->serverTimeUpdated.Subscribe([isReached](auto) { isReached.value = true; });
            co_yield RunOnce(isNewSession, hasRun);
            if (!isNewSession) co_return;
            if (hasRun && !isIncomplete) {
                const bool wereSomeMissing = isSilent || pause > 0;
                isSilent = false;
                pause = 0;
                if (wereSomeMissing) synchronizationEvents->missingAnswersCame.Raise();
                co_return;
            }
            const std::int64_t end = clock.SecondsPassed();
            if (hasRun) {  // otherwise another one is under way
                isSilent = !isReached;
                pause = std::clamp<std::int64_t>(2 * pause + end - begin, shortestPause, longestPause);
            }
            while (clock.SecondsPassed() < end + std::max(pause, shortestPause)) co_yield NextFrame{};
        }
    }

    Routine RunOnce(bool isNewSession, EnumeratorResult<bool> result) {
        if (isNewSession) {  // most of a run is left out as long as the device isn't known
            const auto present = std::make_shared<bool>();  // goes with this routine, also when an error ends it
            registering = present;
            co_yield deviceRegistrator->CreateOrUpdateDevice();
            hasSynced = true;
        }
        VantrelLogger::Info(handlerCategory, [&] {
            return fmt::format("Running cloud synchronization, isNewSession ={}", isNewSession ? "True" : "False");
        });
        co_yield synchronizer->Synchronize(result, isNewSession);
        VantrelLogger::Info(handlerCategory, [&] {
            return result ? "Cloud synchronization completed"
                          : "Cloud synchronization was already in progress, and was aborted.";
        });
    }

    std::shared_ptr<ICloudSynchronizer> synchronizer;
    std::shared_ptr<IDeviceRegistrator> deviceRegistrator;
    std::shared_ptr<CloudResponseEvents> responses;
    std::shared_ptr<ISynchronizationEvents> synchronizationEvents;
    std::weak_ptr<bool> registering;
    int sessions = 0;
    static constexpr std::int64_t shortestPause = 15, longestPause = 10 * 60;  // seconds
    std::int64_t pause = 0;  // after the last run that lacked answers, until all have come
    bool isSilent = false;   // no answer at all came in the last run
    Subscription foreground, boot;
};

}  // namespace

CloudSynchronizationHandlerSystem CloudSynchronizationHandlerSystemBuilder::Build() {
    const auto& [synchronizer, events, deviceRegistrator, responses, synchronizationEvents] = needed;
    return {std::make_shared<CloudSynchronizationHandler>(synchronizer, *events, deviceRegistrator, responses,
                                                          synchronizationEvents)};
}
template BuilderInfo BuilderOf<CloudSynchronizationHandlerSystemBuilder>();
