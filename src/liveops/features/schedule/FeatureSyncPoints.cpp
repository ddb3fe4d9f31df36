#include "liveops/features/IFeatureSyncPoints.h"

#include "boot/BuilderOf.h"
#include "liveops/features/FeatureManagerProviderSystemBuilder.h"

namespace {

class FeatureSyncPoints final : public IFeatureSyncPoints {
public:
    FeatureSyncPoints(IFullScreenManager& fullScreenManager, UIViewManager& viewManager) {
        fullScreenManager.midChange.Register([this](std::shared_ptr<ChangeInfo>) { return TellNow(); });
        fadedToBlack = viewManager.onFadedToBlack.Subscribe([this] { SafeForFeaturesToSync.Raise(); });
    }

private:
    Routine TellNow() {
        SafeForFeaturesToSync.Raise();
        co_return;
    }

    Subscription fadedToBlack;
};

}  // namespace

FeatureManagerProviderSystem FeatureManagerProviderSystemBuilder::Build() {
    const auto& [fullScreenManager, viewManager] = needed;
    return {std::make_shared<FeatureSyncPoints>(*fullScreenManager, *viewManager)};
}
template BuilderInfo BuilderOf<FeatureManagerProviderSystemBuilder>();
