#include "content/bundles/AvailableAssetBundles.h"

#include "base/Log.h"

AvailableAssetBundleHandler::AvailableAssetBundleHandler(std::shared_ptr<RequestFactory> requests,
                                                         std::shared_ptr<TargetingParametersHandler> targeting,
                                                         int gameVersion)
    : requests(std::move(requests)), targeting(std::move(targeting)) {
    if (state->LastSeenBundleVersion != gameVersion) state.Set({.LastSeenBundleVersion = gameVersion});
}

Routine AvailableAssetBundleHandler::Synchronize(EnumeratorResult<std::optional<AssetBundlesGetResult>> result) {
    const auto request = requests->Make(
        CreateAssetBundlesGetRequest,
        {.version = state->AvailableAssetBundlesVersion, .targetingParameters = targeting->GetTargetingParameters()},
        RequestPriority::Default);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    if (!response.WasSuccessful()) co_return;
    const bool isNew = response.GetReturnCode() != ReturnCode::NoErrorAlreadyLatestVersion;
    result.value = isNew ? response.GetResult() : AssetBundlesGetResult();
}

void AvailableAssetBundleHandler::OnNewData(const AssetBundlesGetResult& offered) {
    if (offered.assetBundles) {
        state->AvailableAssetBundles.clear();
        for (const auto& [name, bundle] : *offered.assetBundles)
            state->AvailableAssetBundles[name] = {bundle.filename, bundle.url, bundle.updatedAt, bundle.externalId};
        state->AvailableAssetBundlesVersion = offered.version;
        state.Save();
    }
    AvailableAssetBundlesUpdated.Raise();  // also when nothing is new, since a download may have failed
}
