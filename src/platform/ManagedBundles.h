#pragma once

#include <functional>
#include <memory>
#include <string>

// Where a piece of downloaded content came from.
struct AssetBundleInfo {
    std::string Filename, Url;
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
    virtual void ConsumeChanges() = 0;
};

class IManagedAssetBundleManager {
public:
    virtual ~IManagedAssetBundleManager() = default;
    // Begins to load it; the handler hears of each new state.
    virtual std::shared_ptr<IManagedAssetBundle> RegisterManagedAssetBundleHandler(
        std::string name, std::function<void(IManagedAssetBundle::State)> stateChanged) = 0;
};
