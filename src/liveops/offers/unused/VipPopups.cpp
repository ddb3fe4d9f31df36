#include "liveops/offers/unused/VipPopups.h"

#include "liveops/offers/VipManager.h"
#include "liveops/offers/vip/VipViews.h"
#include "ui/UIViewManager.h"

namespace {

// Shows a view when the question is answered with true.
template <class View>
class VipPopup final : public IMapPopup {
public:
    using Question = bool (VipManager::*)() const;
    VipPopup(std::string_view name, std::shared_ptr<VipManager> manager, Question isDue)
        : name(name), manager(std::move(manager)), isDue(isDue) {}

    std::string_view Name() const override { return name; }
    void TryShowPopup(int, MapPopupFlow& flow) override {
        if ((*manager.*isDue)()) flow.AddInvitation(ShowAndWait(manager, isDue));
    }

private:
    // Shows the news, unless another device has told it before this popup had its turn.
    static Routine ShowAndWait(std::shared_ptr<VipManager> manager, Question isDue) {
        if (!(*manager.*isDue)()) co_return;
        manager->NewsWereTold();
        co_yield UIViewManager::Instance().ShowView<View>().WaitForClose();
    }

    std::string_view name;
    std::shared_ptr<VipManager> manager;
    Question isDue;
};

}  // namespace

std::vector<std::shared_ptr<IMapPopup>> MakeVipPopups(const std::shared_ptr<VipManager>& manager) {
    return {std::make_shared<VipPopup<VipProgramUnlockedView>>("VipUnlockedPopup", manager, &VipManager::IsUnlockNews),
            std::make_shared<VipPopup<VipProgramNotSubscriberView>>("VipReminderPopup", manager,
                                                                    &VipManager::IsReminderDue)};
}
