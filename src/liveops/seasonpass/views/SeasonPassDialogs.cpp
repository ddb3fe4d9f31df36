// One showing of each dialog.
#include "engine/assets/Resources.h"
#include "liveops/seasonpass/views/SeasonPassDialog.h"
#include "liveops/seasonpass/views/SeasonPassQuitConsequencesDisplay.h"
#include "liveops/seasonpass/views/SeasonPassReminders.h"
#include "liveops/seasonpass/views/SeasonPassViews.h"

namespace {

template <class T = SeasonPassDialog>
Handle<T> Create(const std::string& name) {
    return Handle<T>(&SceneObject::Clone(*Resources::LoadTemplate("SeasonPass/" + name)).Need<T>());
}

}  // namespace

// Ends when the dialog has gone. It also goes when its season does, or when what it says isn't true any more.
Routine SeasonPassViews::Show(IViewPresenter* views, Handle<SeasonPassDialog> dialog, std::function<bool()> isTrue) {
    const std::string season = services.activation->FeatureID();
    const auto above = std::make_shared<Fiber>();
    const Subscription info =
        dialog->OnInfoClicked.Subscribe([above, self = shared_from_this()] { above->Start(self->ShowInfo()); });
    const UIViewState shown = (views ? *views : UIViewManager::Instance()).ShowViewInstance(*dialog);
    while (!shown.ClosingResult().has_value()) {
        const bool isOutdated = services.activation->FeatureID() != season || (isTrue && !isTrue());
        if (isOutdated && dialog && !dialog->IsClosing()) dialog->Close(0);
        co_yield NextFrame{};
    }
}

// The season may have gone since somebody wanted to see one.
template <class T>
Routine SeasonPassViews::ShowDialog(IViewPresenter* views, const char* name) {
    if (!services.activation->HasActiveFeature()) return {};
    const auto dialog = Create<T>(name);
    dialog->Initialize(services);
    return Show(views, dialog);
}
Routine SeasonPassViews::ShowIntro(IViewPresenter* views) {
    return ShowDialog<SeasonPassDialog>(views, "SeasonPassIntroView");
}
Routine SeasonPassViews::ShowInfo() { return ShowDialog<SeasonPassDialog>(nullptr, "SeasonPassInfoView"); }
Routine SeasonPassViews::ShowPointsInfo() {
    return ShowDialog<SeasonPassPointsInfoView>(nullptr, "SeasonPassPointsInfoView");
}
Routine SeasonPassViews::ShowPurchaseReward(IViewPresenter* views) {
    return ShowDialog<SeasonPassPurchaseRewardView>(views, "SeasonPassPurchaseRewardView");
}

// ---- The pass is for sale

Routine SeasonPassViews::Offer(IViewPresenter* views, std::string name, SeasonPassRewards rewards,
                               EnumeratorResult<bool> didBuy) {
    const auto dialog = Create<SeasonPassOfferView>(name);
    dialog->Initialize(services, rewards);
    const Subscription begun = dialog->OnPurchaseBegun.Subscribe([didBuy] { didBuy.value = true; });
    // Another device may buy it, or the season may end meanwhile.
    co_yield Show(views, dialog, [gameItems = services.gameItems] { return gameItems->GetSeasonPass() != nullptr; });
}

Routine SeasonPassViews::ShowBuyPass(EnumeratorResult<bool> didBuy) {
    if (!services.gameItems->GetSeasonPass()) return {};
    return Offer(nullptr, "SeasonPassBuyPassView", services.rewards->GetPreviewRewards(), didBuy);
}

Routine SeasonPassViews::ShowReminderIfDue(IViewPresenter* views, EnumeratorResult<bool> didBuy) {
    if (!services.assets->AreAssetsReady() || services.activation->SeasonPassRequiresClientUpdate() ||
        !services.gameItems->GetSeasonPass() || !RemindOfSeasonPass(services))
        return {};
    return Offer(views, "SeasonPassReminderView",
                 services.rewards->GetAllImmediatelyClaimablePremiumRewardsOnBuyingSeasonPass(), didBuy);
}

// ---- The season is over

Routine SeasonPassViews::ShowEnded(IViewPresenter* views, EnumeratorResult<bool> hasClaimed) {
    const auto dialog = Create<SeasonPassEndedView>("SeasonPassEndedView");
    dialog->Initialize(services);
    const auto given = std::make_shared<std::vector<ItemAmount>>();
    dialog->canConfirm = [rewards = services.rewards, given, hasClaimed] {
        if (auto items = rewards->TryClaimAllRewards()) *given = std::move(*items);
        // While another purchase runs, nothing is given: the player can try again.
        return hasClaimed.value = rewards->GetAllUnclaimedRewardsForCurrentPassAggregated().empty();
    };
    co_yield Show(views, dialog);
    co_yield SeasonPassRewardsController::ShowRewards(*given);
}

// ---- A newer game is needed

Routine SeasonPassViews::ShowUpdateToPlay() {
    if (!services.activation->HasActiveFeature()) return {};
    const auto dialog = Create("SeasonPassUpdateToPlayView");
    dialog->Initialize(services);
    const auto store = services.liveVersion;
    dialog->Owner().Find("Buttons/Update")->SetActive(store && store->HasStorePage());
    dialog->canConfirm = [store] {
        store->OpenStorePage();
        return true;
    };
    return Show(nullptr, dialog);
}

// ---- In the dialog in which a level is given up

QuitConsequencesDisplay& CreateSeasonPassQuitConsequencesDisplay(int pointsNow, int pointsNextTime) {
    const auto display = Create<SeasonPassQuitConsequencesDisplay>("SeasonPassQuitConsequencesDisplay");
    display->Initialize(pointsNow, pointsNextTime);
    return *display;
}
