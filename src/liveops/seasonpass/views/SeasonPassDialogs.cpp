// One showing of each dialog.
#include "engine/assets/Resources.h"
#include "inventory/LivesConfig.h"
#include "liveops/seasonpass/views/SeasonPassDialog.h"
#include "liveops/seasonpass/views/SeasonPassQuitConsequencesDisplay.h"
#include "liveops/seasonpass/views/SeasonPassReminders.h"
#include "liveops/seasonpass/views/SeasonPassViews.h"
#include "runtime/FiberHelper.h"
#include "ui/UISetup.h"

namespace {

template <class T = SeasonPassDialog>
Handle<T> Create(const std::string& name) {
    return Handle<T>(&Resources::Clone("SeasonPass/" + name).Need<T>());
}

}  // namespace

// Shows a dialog, and ends when it has closed. It is also closed when its season ends or `isTrue` returns false.
Routine SeasonPassViews::Show(IViewPresenter* views, Handle<SeasonPassDialog> dialog, std::function<bool()> isTrue) {
    const std::string season = model.activation->FeatureID();
    const auto above = std::make_shared<Fiber>();
    const Subscription info =
        dialog->OnInfoClicked.Subscribe([above, self = shared_from_this()] { above->Start(self->ShowInfo()); });
    const UIViewState shown = (views ? *views : UIViewManager::Instance()).ShowViewInstance(*dialog);
    while (!shown.ClosingResult().has_value()) {
        const bool isOutdated = model.activation->FeatureID() != season || (isTrue && !isTrue());
        if (isOutdated && dialog && !dialog->IsClosing()) dialog->Close(0);
        co_yield NextFrame{};
    }
}

// Shows a dialog, unless the season has ended since it was asked for.
template <class T, class... About>
Routine SeasonPassViews::ShowDialog(IViewPresenter* views, const char* name, const About&... about) {
    if (!model.activation->HasActiveFeature()) return {};
    const auto dialog = Create<T>(name);
    dialog->Initialize(model, HasEffects(), about...);
    return Show(views, dialog);
}
Routine SeasonPassViews::ShowIntro(IViewPresenter* views) {
    return ShowDialog<SeasonPassDialog>(views, "SeasonPassIntroView");
}
// Explains the pass. In a season without one, the points are what there is to explain.
Routine SeasonPassViews::ShowInfo() {
    const auto season = model.handler->GetFeatureInstanceMetaData();
    if (season && !season->HasPremiumRewards()) return ShowPointsInfo();
    return ShowDialog<SeasonPassDialog>(nullptr, "SeasonPassInfoView");
}
Routine SeasonPassViews::ShowPointsInfo() {
    return ShowDialog<SeasonPassPointsInfoView>(nullptr, "SeasonPassPointsInfoView",
                                                *configuration->GetConfig<SeasonPassConfig>());
}
std::pair<int, int> SeasonPassViews::MaxLives() const {
    const auto lives = configuration->GetConfig<LivesConfig>();
    const bool isSignedIn = services.account && services.account->IsUserLoggedIn();
    const int before = isSignedIn ? lives->LoggedInMaxlives : lives->NotLoggedInMaxlives;
    const int promised = configuration->GetConfig<SeasonPassConfig>()->NumberOfLivesAfterSeasonPassPurchase;
    return {before, std::max(before, promised)};
}
Routine SeasonPassViews::ShowPurchaseReward(IViewPresenter* views) {
    const auto [before, now] = MaxLives();
    UISetup::Get().purchaseSuccessful.Play();
    return ShowDialog<SeasonPassPurchaseRewardView>(views, "SeasonPassPurchaseRewardView", before, now);
}

// ---- The pass is for sale

Routine SeasonPassViews::Offer(IViewPresenter* views, std::string name, SeasonPassRewards rewards,
                               EnumeratorResult<bool> didBuy) {
    const auto dialog = Create<SeasonPassOfferView>(name);
    const auto [before, now] = MaxLives();
    dialog->Initialize(model, HasEffects(), rewards, before, now);
    const Subscription begun = dialog->OnPurchaseBegun.Subscribe([didBuy] { didBuy.value = true; });
    // The dialog closes when another device buys the pass or the season ends.
    co_yield Show(views, dialog, [gameItems = model.gameItems] { return gameItems->GetSeasonPass() != nullptr; });
}

Routine SeasonPassViews::ShowBuyPass(EnumeratorResult<bool> didBuy) {
    if (!model.gameItems->GetSeasonPass()) return {};
    return Offer(nullptr, "SeasonPassBuyPassView", model.rewards->GetPreviewRewards(), didBuy);
}

Routine SeasonPassViews::ShowReminderIfDue(IViewPresenter* views, EnumeratorResult<bool> didBuy) {
    if (!model.assets->AreAssetsReady() || model.activation->SeasonPassRequiresClientUpdate() ||
        !model.gameItems->GetSeasonPass() || model.gameItems->WasAtStore() || !RemindOfSeasonPass(model))
        return {};
    return Offer(views, "SeasonPassReminderView",
                 model.rewards->GetAllImmediatelyClaimablePremiumRewardsOnBuyingSeasonPass(), didBuy);
}

// ---- The season is over

// The rewards fly while the dialog closes, so that the bars don't show them before.
Routine SeasonPassViews::ShowEnded(IViewPresenter* views, EnumeratorResult<bool> hasClaimed) {
    const auto dialog = Create<SeasonPassEndedView>("SeasonPassEndedView");
    dialog->Initialize(model, HasEffects());
    const auto showing = std::make_shared<Fiber>();
    dialog->canConfirm = [rewards = model.rewards, showing, hasClaimed] {
        if (auto items = rewards->TryClaimAllRewards())
            showing->Start(SeasonPassRewardsController::ShowRewards(std::move(*items)));
        // While another purchase is running, nothing is given. The dialog stays open, and the player can try again.
        return hasClaimed.value = rewards->GetAllUnclaimedRewardsForCurrentPassAggregated().empty();
    };
    co_yield Show(views, dialog);
    co_yield FiberHelper::WaitUntil([showing] { return showing->IsTerminated(); });
}

// ---- A newer game is needed

Routine SeasonPassViews::ShowUpdateToPlay() {
    if (!model.activation->HasActiveFeature()) return {};
    const auto dialog = Create("SeasonPassUpdateToPlayView");
    dialog->Initialize(model, HasEffects());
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
