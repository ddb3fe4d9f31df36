#include <algorithm>

#include <fmt/format.h>

#include "base/Log.h"
#include "base/TypeName.h"
#include "boot/BuilderOf.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/CloudSynchronizableSystemBuilder.h"
#include "runtime/FiberHelper.h"
#include "runtime/VantrelLogger.h"

namespace {

constexpr std::string_view category = "CloudSynchronization";

class CloudSynchronizer final : public ICloudSynchronizer,
                                public ICloudSynchronizableDataDistributor,
                                public ISynchronizationEvents,
                                public std::enable_shared_from_this<CloudSynchronizer> {
public:
    explicit CloudSynchronizer(std::shared_ptr<IAuthenticationProviderRepository> authentication)
        : authentication(std::move(authentication)) {}

    void RegisterCloudSynchronizable(std::shared_ptr<ICloudSynchronizable> synchronizable, int priority) override {
        const auto place = std::ranges::find_if(entries, [&](const Entry& entry) { return entry.priority < priority; });
        entries.insert(place, {priority, std::move(synchronizable)});
    }

    Routine Synchronize(EnumeratorResult<bool> result, bool isNewSession) override {
        result.value = false;
        if (isRunning) co_return;
        isRunning = true;
        co_yield OnExit{[this] { isRunning = false; }};
        synchronizationStarted.Raise();
        // The entries are chosen before any of them runs. So a user who is registered in this run takes part from the
        // next one on.
        std::vector<Routine> chosen;
        for (const auto& [priority, synchronizable] : entries) {
            const bool isDue =
                isNewSession || synchronizable->GetSynchronizationFrequency() == SynchronizationFrequency::Resume;
            if (isDue && authentication->CanAuthenticate(synchronizable->GetAuthenticationMode()))
                chosen.push_back(Run(synchronizable));
        }
        co_yield FiberHelper::RunParallel(std::move(chosen));
        synchronizationCompleted.Raise();
        result.value = true;
    }

    void Deliver() override {
        while (!arrived.empty()) {
            const Arrival next = std::move(arrived.front());
            arrived.erase(arrived.begin());
            VantrelLogger::Info(category, [&] { return "Delivering data to: " + NameOf(*next.receiver); });
            try {
                next.receiver->Deliver(next.data);
            } catch (const std::exception& error) {  // the others, and the screen that loads, don't depend on it
                Log::Error("{} can't use what has come: {}", NameOf(*next.receiver), error.what());
            }
        }
    }

private:
    struct Entry {
        int priority;
        std::shared_ptr<ICloudSynchronizable> synchronizable;
    };
    struct Arrival {
        std::shared_ptr<ICloudSynchronizable> receiver;
        std::any data;
    };

    static std::string NameOf(const ICloudSynchronizable& synchronizable) { return TypeName(typeid(synchronizable)); }

    Routine Run(std::shared_ptr<ICloudSynchronizable> synchronizable) {
        VantrelLogger::Info(category, [&] { return "Synchronizing " + NameOf(*synchronizable); });
        EnumeratorResult<std::any> result;
        co_yield RunAlone(synchronizable->RunSynchronization(result), NameOf(*synchronizable));
        const bool hasResult = result.value.has_value();
        VantrelLogger::Info(category,
                            [&] { return NameOf(*synchronizable) + (hasResult ? " had result." : " had no result."); });
        if (hasResult) arrived.push_back({std::move(synchronizable), std::move(result.value)});
    }

    // Runs an entry so that its error ends only itself, and not the whole run.
    static Routine RunAlone(Routine routine, std::string name) {
        const auto fiber = Fiber::Run(std::move(routine), FiberBucket::Manual);
        co_yield OnExit{[fiber] { fiber->Terminate(); }};
        for (bool isAlive = true; isAlive;) {
            try {
                isAlive = fiber->Step();
            } catch (const std::exception& error) {  // the caller of the routine that failed goes on
                Log::Error("{} can't synchronize: {}", name, error.what());
            }
            if (isAlive) co_yield NextFrame{};
        }
    }

    std::shared_ptr<IAuthenticationProviderRepository> authentication;
    std::vector<Entry> entries;  // by falling priority
    std::vector<Arrival> arrived;
    bool isRunning = false;
};

}  // namespace

CloudSynchronizableSystem CloudSynchronizableSystemBuilder::Build() {
    const auto& [authentication] = needed;
    const auto synchronizer = std::make_shared<CloudSynchronizer>(authentication);
    return {synchronizer, synchronizer, synchronizer};
}
template BuilderInfo BuilderOf<CloudSynchronizableSystemBuilder>();
