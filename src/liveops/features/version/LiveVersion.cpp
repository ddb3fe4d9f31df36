#include "liveops/features/LiveVersion.h"

#include "boot/BuilderOf.h"
#include "liveops/features/LiveVersionSystemBuilder.h"
#include "liveops/features/version/LiveVersionUpdateView.h"
#include "ui/UIViewManager.h"

namespace {

class LiveVersionManager final : public ILiveVersionManager {
public:
    LiveVersionManager(std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<IMainLevels> levels,
                       std::shared_ptr<ISystemInfo> system, std::shared_ptr<IStoreLauncher> store)
        : configuration(std::move(configuration)),
          levels(std::move(levels)),
          system(std::move(system)),
          store(std::move(store)) {}

    bool DoesVersionNeedUpdating() const override { return system->Facts().versionCode < Config()->VersionNumber; }
    bool IsAllowedToNotify() const override {
        return Config()->NotifyAll ||
               levels->GetFarthestUnlockedLevelIndex() >=
                   levels->MaxAvailableLevel() - Config()->MaxLevelsFromEndLevelNotificationRequirement;
    }
    std::optional<DateTime> GetExpectedUtcUpdateDate() const override {
        const DateTime date = Config()->ExpectedUtcDate;
        return date == DateTime() ? std::nullopt : std::optional(date);
    }
    bool HasStorePage() const override { return store->HasStore(); }
    void OpenStorePage() override { store->OpenCurrentStore(); }

private:
    std::shared_ptr<const LiveVersionConfig> Config() const { return configuration->GetConfig<LiveVersionConfig>(); }

    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IMainLevels> levels;
    std::shared_ptr<ISystemInfo> system;
    std::shared_ptr<IStoreLauncher> store;
};

// Tells the player of a newer version, once for each return to the game.
class LiveVersionUpdatePopup final : public IMapPopup, public std::enable_shared_from_this<LiveVersionUpdatePopup> {
public:
    LiveVersionUpdatePopup(std::shared_ptr<ILiveVersionManager> version, IApplicationLifeCycleEvents& lifeCycle)
        : version(std::move(version)) {
        returned = lifeCycle.applicationWillEnterForeground.Subscribe([this] { wasShown = false; });
    }

    std::string_view Name() const override { return "LiveVersionUpdatePopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (!wasShown && version->HasStorePage() && version->DoesVersionNeedUpdating()) flow.AddPopup(Show());
    }

private:
    Routine Show() {
        wasShown = true;
        const auto view = UIViewManager::Instance().ShowView<LiveVersionUpdateView>();
        co_yield view.WaitForClose();
        if (view.ClosingNumber() == LiveVersionUpdateView::update) version->OpenStorePage();
    }

    std::shared_ptr<ILiveVersionManager> version;
    Subscription returned;
    bool wasShown = false;
};

}  // namespace

LiveVersionSystem LiveVersionSystemBuilder::Build() {
    const auto& [configuration, levels, system, store, lifeCycle, popups] = needed;
    const auto version = std::make_shared<LiveVersionManager>(configuration, levels, system, store);
    popups->RegisterPopupObject(std::make_shared<LiveVersionUpdatePopup>(version, *lifeCycle));
    return {version};
}
template BuilderInfo BuilderOf<LiveVersionSystemBuilder>();
