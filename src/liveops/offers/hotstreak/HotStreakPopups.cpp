#include "liveops/offers/HotStreakManager.h"

namespace {

class HotStreakPopup : public IMapPopup {
public:
    explicit HotStreakPopup(std::shared_ptr<HotStreakManager> manager) : manager(std::move(manager)) {}

protected:
    // A streak whose time is over isn't shown any more. It ends with the next black screen.
    static bool IsRunning(const HotStreakManager& manager) {
        return manager.IsHotStreakActive() && manager.SecondsLeft() > 0;
    }
    const std::shared_ptr<HotStreakManager> manager;
};

// Starts streaks. Nothing else does.
class HotStreakStartPopup final : public HotStreakPopup {
public:
    using HotStreakPopup::HotStreakPopup;
    std::string_view Name() const override { return "HotStreakStartPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        // Whoever left the map open sees no black screen when he comes back.
        if (manager->ShouldDeactivateFeature()) manager->DeactivateFeature();
        if (manager->IsHotStreakActive()) return;
        if (manager->ShouldActivateLocalHotStreak() || manager->ShouldActivateHotStreak())
            flow.AddInvitation(Start(manager), [manager = manager] { return Begin(*manager); });
    }

private:
    // Begins a streak, unless one has come from another device before this popup had its turn.
    static bool Begin(HotStreakManager& manager) {
        const bool isLocal = manager.ShouldActivateLocalHotStreak();
        if (!isLocal && !manager.ShouldActivateHotStreak()) return false;
        manager.ActivateHotStreak(isLocal);
        return true;
    }
    static Routine Start(std::shared_ptr<HotStreakManager> manager) {
        if (Begin(*manager)) co_yield manager->ShowProgressViewAndWait();
    }
};

class HotStreakProgressPopup final : public HotStreakPopup {
public:
    using HotStreakPopup::HotStreakPopup;
    std::string_view Name() const override { return "HotStreakProgressPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (IsRunning(*manager) && manager->ProgressChanged()) flow.AddInvitation(Show(manager));
    }

private:
    // Shows the progress, unless another popup has done so already or the streak has ended.
    static Routine Show(std::shared_ptr<HotStreakManager> manager) {
        if (IsRunning(*manager) && manager->ProgressChanged()) co_yield manager->ShowProgressViewAndWait();
    }
};

class HotStreakSessionPopup final : public HotStreakPopup {
public:
    using HotStreakPopup::HotStreakPopup;
    std::string_view Name() const override { return "HotStreakSessionPopup"; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if (IsRunning(*manager)) flow.AddPopup(Remind(manager));
    }

private:
    static Routine Remind(std::shared_ptr<HotStreakManager> manager) {
        if (IsRunning(*manager)) co_yield manager->ShowProgressViewAndWait();
    }
};

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeHotStreakPopups(const std::shared_ptr<HotStreakManager>& manager) {
    return {std::make_shared<HotStreakStartPopup>(manager), std::make_shared<HotStreakProgressPopup>(manager),
            std::make_shared<HotStreakSessionPopup>(manager)};
}
