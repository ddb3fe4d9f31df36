#include "liveops/offers/HotStreakManager.h"
#include "platform/MapPopup.h"

namespace {

// Begins a streak, unless one has come from another device.
bool Begin(HotStreakManager& manager) {
    const bool isLocal = manager.ShouldActivateLocalHotStreak();
    if (!isLocal && !manager.ShouldActivateHotStreak()) return false;
    manager.ActivateHotStreak(isLocal);
    return true;
}

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeHotStreakPopups(const std::shared_ptr<HotStreakManager>& manager) {
    const auto show = [manager] { return manager->ShowProgressViewAndWait(); };
    // A streak whose time is over isn't shown any more. It ends with the next black screen.
    const auto isRunning = [manager] { return manager->IsHotStreakActive() && manager->SecondsLeft() > 0; };
    const auto hasChanged = [manager, isRunning] { return isRunning() && manager->ProgressChanged(); };

    // Starts streaks. Nothing else does.
    const auto start = [manager, show](int, MapPopupFlow& flow) {
        const auto begin = [manager] { return Begin(*manager); };
        // Whoever left the map open sees no black screen when he comes back.
        if (manager->ShouldDeactivateFeature()) manager->DeactivateFeature();
        if (manager->IsHotStreakActive()) return;
        if (manager->ShouldActivateLocalHotStreak() || manager->ShouldActivateHotStreak())
            flow.AddInvitation(ShowIf(begin, show), begin);
    };
    const auto tellProgress = [hasChanged, show](int, MapPopupFlow& flow) {
        if (hasChanged()) flow.AddInvitation(ShowIf(hasChanged, show));
    };
    const auto remind = [isRunning, show](int, MapPopupFlow& flow) {
        if (isRunning()) flow.AddPopup(ShowIf(isRunning, show));
    };
    return {std::make_shared<MapPopup>("HotStreakStartPopup", start),
            std::make_shared<MapPopup>("HotStreakProgressPopup", tellProgress),
            std::make_shared<MapPopup>("HotStreakSessionPopup", remind)};
}
