#include "content/bundles/ManagedAssetBundleManager.h"

#include <algorithm>
#include <utility>

#include "base/Lists.h"
#include "content/AssetBundle.h"
#include "runtime/FiberCtrl.h"
#include "runtime/VantrelLogger.h"

// ---- One registration

void ManagedAssetBundle::Become(State next) {
    if (state == next) return;
    state = next;
    if (stateChanged) stateChanged(*this, next);
}

void ManagedAssetBundle::Replace(std::shared_ptr<AssetBundle> given, AssetBundleInfo about) {
    if (state == State::Consumed) former = std::move(bundle);
    bundle = std::move(given);
    info = std::move(about);
}

// The new files lie over the old ones before these go, so that nothing is missing in between.
void ManagedAssetBundle::ConsumeChanges() {
    if (state == State::AwaitingConsumption) bundle->Mount();
    former = nullptr;
    if (state == State::AwaitingConsumption) Become(State::Consumed);
}

std::optional<std::string> ManagedAssetBundle::Read(std::string_view file) const {
    return bundle ? bundle->Read(file) : std::nullopt;
}

void ManagedAssetBundle::UnloadBundle() {
    Become(State::Unload);
    if (const auto present = manager.lock()) present->UnloadIfAllAgree(name);
}

// ---- All of them

ManagedAssetBundleManager::ManagedAssetBundleManager(std::function<bool()> isPaused,
                                                     std::shared_ptr<IAssetBundleDownloader> downloader,
                                                     std::shared_ptr<IAvailableAssetBundleHandler> given)
    : isPaused(std::move(isPaused)), downloader(std::move(downloader)), offered(std::move(given)) {
    updated = offered->AvailableAssetBundlesUpdated.Subscribe([this] { Evaluate(); });
}

std::shared_ptr<IManagedAssetBundle> ManagedAssetBundleManager::RegisterManagedAssetBundleHandler(
    std::string name, StateChanged stateChanged) {
    const auto bundle = std::make_shared<ManagedAssetBundle>(name, std::move(stateChanged), weak_from_this());
    auto found = std::ranges::find(registered, name, &std::pair<std::string, Registrations>::first);
    if (found == registered.end()) found = registered.insert(found, {name, {}});
    found->second.push_back(bundle);
    Evaluate();
    return bundle;
}

// Bundles that are loaded stay in use until their newer versions have been loaded.
void ManagedAssetBundleManager::Evaluate() {
    const auto& bundles = offered->AvailableAssetBundles();
    for (std::size_t i = 0; i < registered.size(); ++i) {
        const std::string name = registered[i].first;
        const auto found = bundles.find(name);
        if (found == bundles.end()) {
            loadedFrom.erase(name);  // it may be offered again
            SetAll(name, State::Unavailable);
        } else if (const auto loaded = loadedFrom.find(name);
                   loaded == loadedFrom.end() || loaded->second != found->second.Url) {
            if (loaded == loadedFrom.end()) SetAll(name, State::Available);
            if (Contains(waiting, name)) continue;
            if (downloader->IsAssetBundleCached(found->second.Url))
                waiting.push_front(name);
            else
                waiting.push_back(name);
        }
    }
    // Loading begins in the next step and not within this call, because the handler may not be ready yet.
    if (!waiting.empty() && !std::exchange(isLoading, true)) FiberCtrl::Pool().Run(LoadWaiting(shared_from_this()));
}

Routine ManagedAssetBundleManager::WaitWhilePaused() {
    while (isPaused()) co_yield NextFrame{};
}

// What fails is tried again with the next list. A download can outlast all who hold this one.
Routine ManagedAssetBundleManager::LoadWaiting(std::shared_ptr<ManagedAssetBundleManager> /*self*/) {
    co_yield OnExit{[this] { isLoading = false; }};
    while (!waiting.empty()) {
        co_yield WaitWhilePaused();
        const std::string name = waiting.front();
        waiting.pop_front();
        const auto found = offered->AvailableAssetBundles().find(name);
        if (found == offered->AvailableAssetBundles().end()) continue;  // the backend has withdrawn it meanwhile
        const AssetBundleInfo info = found->second;
        const auto loaded = loadedFrom.find(name);
        if (loaded == loadedFrom.end())
            SetAll(name, State::Loading);
        else if (loaded->second == info.Url)
            continue;  // the same list came again while it was loaded
        EnumeratorResult<DownloadResult> result;
        co_yield downloader->DownloadAssetBundle(info.Url, result);
        if (!result.value.Success()) {
            VantrelLogger::Info("ManagedAssetBundles",
                                [&] { return "failed to load " + name + ": " + result.value.error; });
            continue;
        }
        co_yield WaitWhilePaused();
        // While this bundle was loaded, a newer list may have withdrawn or replaced it. Its replacement is waiting
        // already.
        const auto present = offered->AvailableAssetBundles().find(name);
        if (present == offered->AvailableAssetBundles().end() || present->second.Url != info.Url) continue;
        loadedFrom[name] = info.Url;
        for (const auto& registration : RegistrationsOf(name)) {
            registration->Replace(result.value.assetBundle, info);
            registration->Become(State::AwaitingConsumption);
        }
    }
}

// A copy: handlers may register others meanwhile.
ManagedAssetBundleManager::Registrations ManagedAssetBundleManager::RegistrationsOf(const std::string& name) const {
    const auto found = std::ranges::find(registered, name, &std::pair<std::string, Registrations>::first);
    return found == registered.end() ? Registrations() : found->second;
}

void ManagedAssetBundleManager::SetAll(const std::string& name, State state) {
    for (const auto& registration : RegistrationsOf(name)) {
        if (state == State::Unavailable) registration->Replace(nullptr, {});
        registration->Become(state);
    }
}

void ManagedAssetBundleManager::UnloadIfAllAgree(const std::string& name) {
    const Registrations all = RegistrationsOf(name);
    if (!std::ranges::all_of(all, [](const auto& one) { return one->state == State::Unload; })) return;
    for (const auto& registration : all) registration->bundle = registration->former = nullptr;
    SetAll(name, State::Unloaded);
}
