#include "liveops/offers/VipManager.h"
#include "liveops/offers/vip/VipViews.h"
#include "ui/UIViewManager.h"

namespace {

// Shows a view when the player comes to certain levels.
template <class View>
class VipPopup final : public IMapPopup {
public:
    VipPopup(std::string_view name, std::shared_ptr<IMainProgression> progression, std::function<bool(int)> isMeant)
        : name(name), progression(std::move(progression)), isMeant(std::move(isMeant)) {}

    std::string_view Name() const override { return name; }
    void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) override {
        if (unlockedLevelIndex >= 0 && isMeant(progression->GetHumanNumberFromLevelIndex(unlockedLevelIndex)))
            flow.AddPopup(ShowAndWait());
    }

private:
    static Routine ShowAndWait() { co_yield UIViewManager::Instance().ShowView<View>().WaitForClose(); }

    std::string_view name;
    std::shared_ptr<IMainProgression> progression;
    std::function<bool(int level)> isMeant;
};

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeVipPopups(const std::shared_ptr<VipManager>& manager,
                                                      const std::shared_ptr<IMainProgression>& progression) {
    const auto isUnlockedNow = [manager](int level) { return level == manager->Config()->LevelRequiredForVip; };
    // Whoever bought it once more would lose the presents that still wait.
    const auto isReminder = [manager](int level) {
        return !manager->UserIsVip() && level >= 70 && (level - 70) % 50 == 0;
    };
    return {std::make_shared<VipPopup<VipProgramUnlockedView>>("VipUnlockedPopup", progression, isUnlockedNow),
            std::make_shared<VipPopup<VipProgramNotSubscriberView>>("VipReminderPopup", progression, isReminder)};
}
