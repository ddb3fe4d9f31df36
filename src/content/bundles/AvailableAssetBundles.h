#pragma once

#include "cloud/client/ContentRecords.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "content/AssetBundles.h"
#include "runtime/Stored.h"

// What the backend offered last. It belongs to the version of the game that asked for it.
struct AvailableBundlesState {
    std::map<std::string, AssetBundleInfo> AvailableAssetBundles;
    int AvailableAssetBundlesVersion = 0, LastSeenBundleVersion = 0;

    static void Describe(auto& type) {
        type.Json("AvailableAssetBundles", &AvailableBundlesState::AvailableAssetBundles)
            .Json("AvailableAssetBundlesVersion", &AvailableBundlesState::AvailableAssetBundlesVersion)
            .Json("LastSeenBundleVersion", &AvailableBundlesState::LastSeenBundleVersion);
    }
};

class AvailableAssetBundleHandler final : public IAvailableAssetBundleHandler,
                                          public CloudSynchronizable<AssetBundlesGetResult> {
public:
    AvailableAssetBundleHandler(std::shared_ptr<RequestFactory> requests,
                                std::shared_ptr<TargetingParametersHandler> targeting, int gameVersion);

    const std::map<std::string, AssetBundleInfo>& AvailableAssetBundles() const override {
        return state->AvailableAssetBundles;
    }

    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::Device; }
    Routine Synchronize(EnumeratorResult<std::optional<AssetBundlesGetResult>> result) override;
    void OnNewData(const AssetBundlesGetResult& offered) override;

private:
    std::shared_ptr<RequestFactory> requests;
    std::shared_ptr<TargetingParametersHandler> targeting;
    Stored<AvailableBundlesState> state{"AssetBundleManager", "PersistedState"};
};
