#include "liveops/offers/unused/VipPopups.h"

#include "liveops/offers/VipManager.h"
#include "liveops/offers/vip/VipViews.h"
#include "platform/MapPopup.h"
#include "ui/UIViewManager.h"

namespace {

// Shows a view when the question is answered with true.
template <class View>
std::shared_ptr<IMapPopup> MakeVipPopup(std::string_view name, std::shared_ptr<VipManager> manager,
                                        bool (VipManager::*question)() const) {
    const auto isDue = [=] { return (*manager.*question)(); };
    const auto show = [=] {
        manager->NewsWereTold();
        return UIViewManager::Instance().ShowView<View>().WaitForClose();
    };
    return std::make_shared<MapPopup>(name, [=](int, MapPopupFlow& flow) {
        if (isDue()) flow.AddInvitation(ShowIf(isDue, show));
    });
}

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeVipPopups(const std::shared_ptr<VipManager>& manager) {
    return {MakeVipPopup<VipProgramUnlockedView>("VipUnlockedPopup", manager, &VipManager::IsUnlockNews),
            MakeVipPopup<VipProgramNotSubscriberView>("VipReminderPopup", manager, &VipManager::IsReminderDue)};
}
