#include "ads/Placements.h"

#include <algorithm>
#include <limits>

#include "ads/PlacementSystemBuilder.h"
#include "analytics/ClientErrorEvent.h"
#include "base/Errors.h"
#include "boot/BuilderOf.h"

namespace {

class ViewMediator final : public IPlacementViewMediator {
public:
    UIViewState ShowViewFromPrefab(const UIView& prefab, ViewParameters parameters) override {
        ++count;
        return UIViewManager::Instance().ShowViewFromPrefab(prefab, std::move(parameters));
    }
    UIViewState ShowViewInstance(UIView& view, ViewParameters parameters) override {
        ++count;
        return UIViewManager::Instance().ShowViewInstance(view, std::move(parameters));
    }
    int GetViewShownCount() const override { return count; }
    void ResetViewShownCount() override { count = 0; }

private:
    int count = 0;
};

const std::vector<PlacementRunnableData>& ListOf(const PlacementConfigData& config, PlacementBehavior behavior) {
    return behavior == PlacementBehavior::Unskippable ? config.unskippable : config.skippable;
}

class Registry final : public IPlacementRunnableRegistry {
public:
    Registry(std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<IAnalytics> analytics)
        : configuration(std::move(configuration)), analytics(std::move(analytics)) {}

    void RegisterRunnable(std::shared_ptr<IPlacementRunnable> runnable, PlacementIdentifier placement,
                          PlacementBehavior behavior) override {
        if (Find(runnable->ID())) Fail("An IPlacementRunnable with ID {} is already registered", runnable->ID());
        entries.push_back({std::move(runnable), placement, behavior});
    }

    Runnables GetRunnables(PlacementIdentifier placement, PlacementBehavior behavior) override {
        const auto config = configuration->GetConfig<PlacementsConfig>();
        const PlacementConfigData* data = config->Find(placement);
        if (!data) {
            analytics->LogEvent(ClientErrorEvent::Here(
                "PlacementsError", fmt::format("Could not locate config for placement {}", NameOf(placement))));
            return {};
        }
        Runnables runnables;
        for (const PlacementRunnableData& wanted : ListOf(*data, behavior)) {
            const Entry* entry = wanted.enabled ? Find(wanted.id) : nullptr;
            if (entry) runnables.push_back(entry->runnable);
        }
        for (const Entry& entry : entries) {
            if (entry.placement == placement && entry.behavior == behavior &&
                !IsMentioned(*config, entry.runnable->ID()))
                runnables.push_back(entry.runnable);
        }
        return runnables;
    }

private:
    struct Entry {
        std::shared_ptr<IPlacementRunnable> runnable;
        PlacementIdentifier placement;
        PlacementBehavior behavior;
    };

    const Entry* Find(std::string_view id) const {
        const auto found =
            std::ranges::find_if(entries, [id](const Entry& entry) { return entry.runnable->ID() == id; });
        return found == entries.end() ? nullptr : &*found;
    }
    static bool IsMentioned(const PlacementsConfig& config, const std::string& id) {
        for (const auto& data : {config.preAnimateAvatar, config.postAnimateAvatar, config.sessionStart}) {
            for (const auto behavior : {PlacementBehavior::Skippable, PlacementBehavior::Unskippable}) {
                if (data && std::ranges::find(ListOf(*data, behavior), id, &PlacementRunnableData::id) !=
                                ListOf(*data, behavior).end())
                    return true;
            }
        }
        return false;
    }

    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IAnalytics> analytics;
    std::vector<Entry> entries;
};

class Runner final : public IPlacementRunner, public std::enable_shared_from_this<Runner> {
public:
    Runner(std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<IAnalytics> analytics,
           std::shared_ptr<IPlacementRunnableRegistry> registry)
        : configuration(std::move(configuration)), analytics(std::move(analytics)), registry(std::move(registry)) {}

    Routine Run(PlacementIdentifier placement) override { return RunAll(placement, std::nullopt); }
    Routine Run(PlacementIdentifier placement, EnumeratorResult<bool> wasFlowBroken) override {
        return RunAll(placement, wasFlowBroken);
    }

private:
    // Without a result the flow can't be broken.
    Routine RunAll(PlacementIdentifier placement, std::optional<EnumeratorResult<bool>> wasFlowBroken) {
        views->ResetViewShownCount();
        for (const auto behavior : {PlacementBehavior::Unskippable, PlacementBehavior::Skippable}) {
            const auto runnables = registry->GetRunnables(placement, behavior);
            const int limit =
                behavior == PlacementBehavior::Skippable ? ViewLimitOf(placement) : std::numeric_limits<int>::max();
            for (const auto& runnable : runnables) {
                if (views->GetViewShownCount() >= limit) co_return;
                EnumeratorResult<bool> breakFlow;
                co_yield RunOne(runnable, placement, wasFlowBroken ? std::optional(breakFlow) : std::nullopt);
                if (!breakFlow.value) continue;
                wasFlowBroken->value = true;
                co_return;
            }
        }
    }

    Routine RunOne(std::shared_ptr<IPlacementRunnable> runnable, PlacementIdentifier placement,
                   std::optional<EnumeratorResult<bool>> breakFlow) {
        if (const auto noBreak = std::dynamic_pointer_cast<IPlacementRunnableNoBreak>(runnable)) {
            co_yield noBreak->Run(views);
        } else if (const auto canBreak = std::dynamic_pointer_cast<IPlacementRunnableCanBreak>(runnable);
                   canBreak && breakFlow) {
            co_yield canBreak->Run(views, *breakFlow);
        } else {
            analytics->LogEvent(ClientErrorEvent::Here("PlacementRunnableTypeMismatch", runnable->ID(),
                                                       std::string(NameOf(placement))));
        }
    }

    int ViewLimitOf(PlacementIdentifier placement) const {
        const auto config = configuration->GetConfig<PlacementsConfig>();
        const PlacementConfigData* data = config->Find(placement);
        return data && data->viewLimit > 0 ? data->viewLimit : std::numeric_limits<int>::max();
    }

    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IPlacementRunnableRegistry> registry;
    std::shared_ptr<IPlacementViewMediator> views = std::make_shared<ViewMediator>();
};

}  // namespace

const PlacementConfigData* PlacementsConfig::Find(PlacementIdentifier placement) const {
    const auto pointer = [](const std::optional<PlacementConfigData>& data) { return data ? &*data : nullptr; };
    switch (placement) {
        case PlacementIdentifier::PreAnimateAvatar:
            return pointer(preAnimateAvatar);
        case PlacementIdentifier::PostAnimateAvatar:
            return pointer(postAnimateAvatar);
        case PlacementIdentifier::SessionStart:
            return pointer(sessionStart);
        case PlacementIdentifier::None:
            break;
    }
    return nullptr;
}

PlacementSystem PlacementSystemBuilder::Build() {
    const auto& [configuration, analytics] = needed;
    const auto registry = std::make_shared<Registry>(configuration, analytics);
    return {std::make_shared<Runner>(configuration, analytics, registry), registry};
}
template BuilderInfo BuilderOf<PlacementSystemBuilder>();
