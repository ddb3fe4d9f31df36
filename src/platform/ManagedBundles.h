#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

// Where a piece of downloaded content came from.
struct AssetBundleInfo {
    std::string Filename, Url;
    std::string UpdatedAt, ExternalId;  // as the backend tells them

    static void Describe(auto& type) {
        type.Json("URL", &AssetBundleInfo::Url).Json("Filename", &AssetBundleInfo::Filename);
        type.Json("UpdatedAt", &AssetBundleInfo::UpdatedAt).Json("ExternalId", &AssetBundleInfo::ExternalId);
    }
};

// A named piece of content that is replaced while the game is out. Once it is consumed, its files are found in place of
// those that are built in.
class IManagedAssetBundle {
public:
    enum class State : int {
        None = 0,
        Available = 1,
        Unavailable = 2,
        Loading = 3,
        AwaitingConsumption = 4,
        Consumed = 5,
        Unload = 6,
        Unloaded = 7,
        Error = 8,
    };
    virtual ~IManagedAssetBundle() = default;
    virtual State CurrentState() const = 0;
    virtual const AssetBundleInfo& Info() const = 0;
    // Starts using the new bundle, or stops using one that was withdrawn. Until then, the files of the former one are
    // found.
    virtual void ConsumeChanges() = 0;
    // Reads a file of the bundle once it awaits consumption. If you need only single files, call UnloadBundle
    // afterwards.
    virtual std::optional<std::string> Read(std::string_view file) const = 0;
    virtual void UnloadBundle() = 0;
};

class IManagedAssetBundleManager {
public:
    virtual ~IManagedAssetBundleManager() = default;
    // Registers a handler for a bundle and begins to load it. The handler is called with each new state.
    using StateChanged = std::function<void(IManagedAssetBundle& bundle, IManagedAssetBundle::State state)>;
    virtual std::shared_ptr<IManagedAssetBundle> RegisterManagedAssetBundleHandler(std::string name,
                                                                                   StateChanged stateChanged) = 0;
};
