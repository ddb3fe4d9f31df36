#pragma once

#include <deque>

#include "content/AssetBundles.h"
#include "runtime/Routine.h"

class ManagedAssetBundleManager;

// What one handler sees of a bundle.
class ManagedAssetBundle final : public IManagedAssetBundle, public std::enable_shared_from_this<ManagedAssetBundle> {
public:
    ManagedAssetBundle(std::string name, IManagedAssetBundleManager::StateChanged stateChanged,
                       std::weak_ptr<ManagedAssetBundleManager> manager)
        : name(std::move(name)), stateChanged(std::move(stateChanged)), manager(std::move(manager)) {}

    State CurrentState() const override { return state; }
    const AssetBundleInfo& Info() const override { return info; }
    void ConsumeChanges() override;
    std::optional<std::string> Read(std::string_view file) const override;
    void UnloadBundle() override;

private:
    friend class ManagedAssetBundleManager;
    void Become(State next);
    void Replace(std::shared_ptr<AssetBundle> given, AssetBundleInfo about);

    std::string name;
    IManagedAssetBundleManager::StateChanged stateChanged;
    std::weak_ptr<ManagedAssetBundleManager> manager;
    State state = State::None;
    std::shared_ptr<AssetBundle> bundle;
    std::shared_ptr<AssetBundle> former;  // in use until the handler takes the change over
    AssetBundleInfo info;
};

// Loads what the backend offers under the names that somebody waits for: one at a time, those in the cache first.
class ManagedAssetBundleManager final : public IManagedAssetBundleManager,
                                        public std::enable_shared_from_this<ManagedAssetBundleManager> {
public:
    // Begins no download and hands over no bundle while `isPaused` says true.
    ManagedAssetBundleManager(std::function<bool()> isPaused, std::shared_ptr<IAssetBundleDownloader> downloader,
                              std::shared_ptr<IAvailableAssetBundleHandler> offered);

    std::shared_ptr<IManagedAssetBundle> RegisterManagedAssetBundleHandler(std::string name,
                                                                           StateChanged stateChanged) override;

private:
    friend class ManagedAssetBundle;
    using State = IManagedAssetBundle::State;
    using Registrations = std::vector<std::shared_ptr<ManagedAssetBundle>>;

    void Evaluate();
    Routine LoadWaiting(std::shared_ptr<ManagedAssetBundleManager> self);
    Routine WaitWhilePaused();
    Registrations RegistrationsOf(const std::string& name) const;
    void SetAll(const std::string& name, State state);
    void UnloadIfAllAgree(const std::string& name);

    std::function<bool()> isPaused;
    std::shared_ptr<IAssetBundleDownloader> downloader;
    std::shared_ptr<IAvailableAssetBundleHandler> offered;
    std::vector<std::pair<std::string, Registrations>> registered;  // in the order of the first registration
    std::deque<std::string> waiting;
    std::map<std::string, std::string> loadedFrom;  // the addresses, by name
    bool isLoading = false;
    Subscription updated;
};
