#include "liveops/seasonpass/model/SeasonPassLifecycle.h"

#include "inventory/ILivesManager.h"
#include "inventory/LivesConfig.h"

SeasonPassLifecycleController::SeasonPassLifecycleController(SeasonPassModel given,
                                                             std::shared_ptr<SeasonPassSupportedGameItems> tickets,
                                                             std::shared_ptr<SeasonPassScreens> screens,
                                                             IUserSettings& settings,
                                                             std::shared_ptr<IConfigurationManager> configuration,
                                                             std::shared_ptr<ILivesManager> lives)
    : model(std::move(given)),
      tickets(std::move(tickets)),
      screens(std::move(screens)),
      configuration(std::move(configuration)),
      lives(std::move(lives)) {
    subscriptions.push_back(model.progression->SeasonPassPurchased.Subscribe([this] { PassPurchased(); }));
    // Another device may have bought the pass, won points, or ended the season.
    subscriptions.push_back(settings.settingsSynced.Subscribe([this] {
        model.progression->Store();
        UpdateLives();
    }));
}

Routine SeasonPassLifecycleController::Follow(std::shared_ptr<SeasonPassLifecycleController> self,
                                              std::shared_ptr<IPlacementViewMediator> views) {
    const SeasonPassModel& model = self->model;
    model.gameItems->GiveWhatWasPaid();
    self->LoadAssets();
    if (self->IsOver()) co_yield self->End(views);
    if (model.activation->ShouldActivateFeature()) {
        model.activation->ActivateFeature();
        self->UpdateLives();  // it may go on with the pass that it had under another id
        self->LoadAssets();
    }
    if (!model.activation->IsSeasonRunning() || self->IsOver()) co_return;
    self->tickets->UseWaitingTicket();
    // The pass may belong to the season that has just ended, or to another player. Then there are no thanks.
    if (std::exchange(self->owesThanks, false) && model.progression->HasPurchasedSeasonPass())
        co_yield self->Thank(views.get());
}

void SeasonPassLifecycleController::LoadAssets() const {
    const auto season = model.handler->GetFeatureInstanceMetaData();
    if (!season) return;
    model.assets->StartDownload();
    for (const SeasonPassRewardsConfig& stage : season->Rewards) {
        for (const auto* rewards : {&stage.FreeRewards, &stage.PremiumRewards}) {
            for (const SeasonPassItemRewardData& reward : *rewards) {
                if (const auto provider = model.specialRewards->Find(reward.SpecialItemId))
                    provider->LoadSpecialReward(reward.SpecialItemId);
            }
        }
    }
}

// ---- The end

bool SeasonPassLifecycleController::IsOver() const {
    return model.activation->HasActiveFeature() &&
           (!model.activation->FeatureEnabled() || model.activation->ShouldDeactivateFeature());
}

Routine SeasonPassLifecycleController::End(std::shared_ptr<IPlacementViewMediator> views) {
    if (!model.assets->AreAssetsReady()) co_return;
    if (!model.rewards->GetAllUnclaimedRewardsForCurrentPassAggregated().empty()) {
        const EnumeratorResult<bool> hasClaimed;
        co_yield screens->ShowEnded(views.get(), hasClaimed);
        if (!hasClaimed.value) co_return;
    }
    // Another device may have ended the season meanwhile, or its time may have been extended.
    if (IsOver()) model.activation->DeactivateFeature();
    UpdateLives();
}

// ---- The pass

void SeasonPassLifecycleController::PassPurchased() {
    UpdateLives();
    if (model.gameItems->IsBuying())
        thanks->Start(ThankBuyer(shared_from_this()));
    else
        owesThanks = true;
}

// Waits a frame, in which the views that have sold the pass close, and thanks the player.
Routine SeasonPassLifecycleController::ThankBuyer(std::shared_ptr<SeasonPassLifecycleController> self) {
    co_yield NextFrame{};
    co_yield self->Thank(nullptr);
}

// Thanks the player, and then shows the track with its new rewards. If he doesn't know the track yet, the intro leads
// him there.
Routine SeasonPassLifecycleController::Thank(IViewPresenter* views) {
    co_yield screens->ShowPurchaseReward(views);
    const auto* data = model.handler->GetFeatureInstanceCustomData();
    if (data && data->HasSeenIntroView) co_yield screens->ShowMainView(views, {});
}

void SeasonPassLifecycleController::UpdateLives() {
    const bool hasPass = model.activation->IsSeasonRunning() && model.progression->HasPurchasedSeasonPass();
    const int promised = configuration->GetConfig<SeasonPassConfig>()->NumberOfLivesAfterSeasonPassPurchase;
    const int maximum = lives->LifeRegenerationMaxCount();
    if (hasPass && maximum < promised)
        lives->ChangeMaxLives(promised);
    else if (!hasPass && (maximum == promised || maximum > configuration->GetConfig<LivesConfig>()->LoggedInMaxlives))
        lives->ChangeMaxLives(0);
}
