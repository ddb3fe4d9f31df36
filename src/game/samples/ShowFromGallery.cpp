#include "game/samples/ShowFromGallery.h"

#include <map>

#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/ShowTemplate.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

namespace {

struct Opener {
    const char *gallery, *button;
};

const std::map<std::string, Opener, std::less<>> openers{
    {"HotStreak/HotStreakProgressView", {"HotStreak", "Win"}},
    {"PiggyBank/PiggyBankOfferView", {"PiggyBank", "Offer"}},
    {"PiggyBank/PiggyBankTutorialView", {"PiggyBank", "Tutorial"}},
    {"PiggyBank/PiggyBankView", {"PiggyBank", "Paid"}},
    {"PlatformAuthentication/MyAccountView", {"Account", "MyAccount"}},
    {"SeasonPass/SeasonPassBuyPassView", {"SeasonPass", "Buy"}},
    {"SeasonPass/SeasonPassEndedView", {"SeasonPass", "Ended"}},
    {"SeasonPass/SeasonPassInfoView", {"SeasonPass", "Info"}},
    {"SeasonPass/SeasonPassIntroView", {"SeasonPass", "Intro"}},
    {"SeasonPass/SeasonPassMainView", {"SeasonPass", "MainView"}},
    {"SeasonPass/SeasonPassPointsInfoView", {"SeasonPass", "PointsInfo"}},
    {"SeasonPass/SeasonPassPurchaseRewardView", {"SeasonPass", "Thanks"}},
    {"SeasonPass/SeasonPassReminderView", {"SeasonPass", "Reminder"}},
    {"SeasonPass/SeasonPassUpdateToPlayView", {"SeasonPass", "Update"}},
    {"SpecialOffers/SpecialOfferPricePositionOnBuyButtonView", {"SpecialOffers", "OnButton"}},
    {"SpecialOffers/SpecialOfferPricePositionToTheRightView", {"SpecialOffers", "Beside"}},
    {"Support/ConversationView", {"HelpDesk", "Few"}},
    {"Vip/VipProgramSubscriberView", {"Vip", "Program"}},
};

// Presses a button a moment later, when the gallery has prepared its contents.
Routine Press(Handle<SceneObject> button) {
    co_yield FiberHelper::Wait(0.3f);
    if (button) button->GetInTree<UIButton>(true)->FireEvent();
}

}  // namespace

bool ShowFromGallery(const std::string& path, const std::function<std::string(const std::string&)>& localize) {
    const auto opener = openers.find(path);
    if (opener == openers.end() || !ShowTemplate(std::string("Gallery/") + opener->second.gallery, localize))
        return false;
    SceneObject& gallery = UIViewManager::Instance().GetTopLayerView()->Owner();
    SceneObject* const button = gallery.Find(opener->second.button);
    for (const auto& child : gallery.Children()) child->SetActive(child->Name() == "Sky");
    FiberCtrl::Pool().Run(Press(button));
    return true;
}
