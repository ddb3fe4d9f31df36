#include "cloud/sync/CloudSynchronizationHandler.h"

#include <fmt/format.h>

#include "boot/BuilderOf.h"
#include "cloud/sync/CloudSynchronizationHandlerSystemBuilder.h"
#include "runtime/Fiber.h"
#include "runtime/VantrelLogger.h"

namespace {

constexpr std::string_view handlerCategory = "CloudSynchronizationHandler";

class CloudSynchronizationHandler final : public ICloudSynchronizationHandler,
                                          public std::enable_shared_from_this<CloudSynchronizationHandler> {
public:
    CloudSynchronizationHandler(std::shared_ptr<ICloudSynchronizer> synchronizer, IApplicationLifeCycleEvents& events,
                                std::shared_ptr<IDeviceRegistrator> deviceRegistrator)
        : synchronizer(std::move(synchronizer)), deviceRegistrator(std::move(deviceRegistrator)) {
        foreground = events.applicationWillEnterForeground.Subscribe([this] { Fiber::Run(RunSynchronization(true)); });
        boot = events.bootCompleted.Subscribe([this] { SynchronizeCloud(); });
    }

    void SynchronizeCloud() override { Fiber::Run(RunSynchronization(false)); }

private:
    Routine RunSynchronization(bool isNewSession) {
        if (!registering.expired()) co_return;  // a new session is about to begin, and synchronizes everything
        if (!hasSynced) isNewSession = true;
        if (isNewSession) {  // most of a run is left out as long as the device isn't known
            const auto present = std::make_shared<bool>();  // goes with this routine, also when an error ends it
            registering = present;
            co_yield deviceRegistrator->CreateOrUpdateDevice();
            hasSynced = true;
        }
        VantrelLogger::Info(handlerCategory, [&] {
            return fmt::format("Running cloud synchronization, isNewSession ={}", isNewSession ? "True" : "False");
        });
        EnumeratorResult<bool> result;
        co_yield synchronizer->Synchronize(result, isNewSession);
        VantrelLogger::Info(handlerCategory, [&] {
            return result ? "Cloud synchronization completed"
                          : "Cloud synchronization was already in progress, and was aborted.";
        });
    }

    std::shared_ptr<ICloudSynchronizer> synchronizer;
    std::shared_ptr<IDeviceRegistrator> deviceRegistrator;
    std::weak_ptr<bool> registering;
    Subscription foreground, boot;
};

}  // namespace

CloudSynchronizationHandlerSystem CloudSynchronizationHandlerSystemBuilder::Build() {
    const auto& [synchronizer, events, deviceRegistrator] = needed;
    return {std::make_shared<CloudSynchronizationHandler>(synchronizer, *events, deviceRegistrator)};
}
template BuilderInfo BuilderOf<CloudSynchronizationHandlerSystemBuilder>();
