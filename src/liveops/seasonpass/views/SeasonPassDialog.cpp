#include "liveops/seasonpass/views/SeasonPassDialog.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/particles/ParticleSystem.h"
#include "liveops/seasonpass/views/SeasonPassRewardsWidget.h"
#include "platform/L.h"
#include "runtime/RunWhileAlive.h"
#include "ui/AnimatedButton.h"
#include "ui/Dialogs.h"

void SeasonPassDialog::Describe(Description<SeasonPassDialog>& type) {
    type.Extends<UIView>()
        .Field("frame", &SeasonPassDialog::frame)
        .Field("timeLeft", &SeasonPassDialog::timeLeft)
        .Field("time", &SeasonPassDialog::time)
        .Field("pass", &SeasonPassDialog::pass)
        .Field("specialReward", &SeasonPassDialog::specialReward)
        .Message("InfoClicked", &SeasonPassDialog::InfoClicked)
        .Message("ConfirmClicked", &SeasonPassDialog::ConfirmClicked);
}

void SeasonPassDialog::Initialize(const SeasonPassModel& model, bool hasEffects) {
    const auto season = model.handler->GetFeatureInstanceMetaData();
    if (frame) frame->GetInstance<DialogFrame>()->SetTitle(L::Get(season->SeasonName));
    if (pass && !season->HasPremiumRewards()) pass->SetSpriteName("gift");
    if (time) {
        RunWhileAlive(&Owner(), 1, [this, activation = model.activation] {
            timeLeft->SetText(activation->TimeLeft());
            time->SetActive(!timeLeft->Text().empty());
        });
    }
    if (!hasEffects) {
        for (ParticleSystem* effect : Owner().GetAllInTree<ParticleSystem>()) effect->Owner().SetActive(false);
    }
    const std::string& promised = season->GetPromotionRewardIdentifier();
    if (!specialReward || !model.specialRewards->DoesSpecialRewardExists(promised)) return;
    for (const auto& usual : specialReward->Children()) usual->SetActive(false);
    model.specialRewards->LoadAndShowSpecialReward(specialReward.Get(), promised);
}

void SeasonPassDialog::ConfirmClicked() {
    if (!canConfirm || canConfirm()) Close(1);
}

// ---- The pass is for sale

void SeasonPassOfferView::Describe(Description<SeasonPassOfferView>& type) {
    type.Extends<SeasonPassDialog>()
        .Field("lives", &SeasonPassOfferView::lives)
        .Field("rewards", &SeasonPassOfferView::rewards)
        .Field("buyButton", &SeasonPassOfferView::buyButton)
        .Field("buyMoreButton", &SeasonPassOfferView::buyMoreButton)
        .Message("BuyClicked", &SeasonPassOfferView::BuyClicked)
        .Message("BuyMoreClicked", &SeasonPassOfferView::BuyMoreClicked);
}

namespace {

void ShowPrice(UIInstantiator& button, const std::string& title, const InAppPurchase::InAppProduct& product) {
    button.GetInstance<ButtonWithTitle>()->SetTitle(fmt::format("{}\n{}", title, product.FormattedPrice()));
}

}  // namespace

void SeasonPassOfferView::Initialize(const SeasonPassModel& model, bool hasEffects, const SeasonPassRewards& offered,
                                     int maxLivesBefore, int maxLivesNow) {
    SeasonPassDialog::Initialize(model, hasEffects);
    gameItems = model.gameItems;
    if (lives && maxLivesNow > maxLivesBefore)
        lives->SetText(Text::Fill(L::Get("{0} lives instead of {1}"),
                                  {std::to_string(maxLivesNow), std::to_string(maxLivesBefore)}));
    rewards->Initialize(offered);
    const auto pass = gameItems->GetSeasonPass(), more = gameItems->GetSeasonPassWithExtraStages();
    buyButton->Owner().SetActive(pass != nullptr);
    buyMoreButton->Owner().SetActive(more != nullptr);
    if (pass) ShowPrice(*buyButton, L::Get("Golden pass"), *pass);
    if (more) {
        const auto season = model.handler->GetFeatureInstanceMetaData();
        const int stages = season->SeasonPassExtraStagesPurchaseConfig.ExtraStagesAmount;
        ShowPrice(*buyMoreButton, Text::Fill(L::Get("Pass + {0} {0|stage|stages}"), {std::to_string(stages)}), *more);
    }
}

void SeasonPassOfferView::Buy(bool (SeasonPassGameItemsHandler::*buy)()) {
    if (!(*gameItems.*buy)()) return;
    OnPurchaseBegun.Raise();
    Close(1);
}

// ---- The end

void SeasonPassEndedView::Describe(Description<SeasonPassEndedView>& type) {
    type.Extends<SeasonPassDialog>()
        .Field("passText", &SeasonPassEndedView::passText)
        .Field("rewards", &SeasonPassEndedView::rewards);
}

void SeasonPassEndedView::Initialize(const SeasonPassModel& model, bool hasEffects) {
    SeasonPassDialog::Initialize(model, hasEffects);
    rewards->Initialize(model.rewards->GetAllUnclaimedRewardsForCurrentPassAggregated());
    passText->SetText(model.progression->HasPurchasedSeasonPass()
                          ? L::Get("Here you can claim all the rewards you have earned and not claimed during the "
                                   "Golden Pass!")
                          : L::Get("Here you can claim all the rewards you have earned and not claimed during the Free "
                                   "Pass!"));
}

// ---- Thanks

void SeasonPassPurchaseRewardView::Describe(Description<SeasonPassPurchaseRewardView>& type) {
    type.Extends<SeasonPassDialog>()
        .Field("livesBefore", &SeasonPassPurchaseRewardView::livesBefore)
        .Field("livesNow", &SeasonPassPurchaseRewardView::livesNow)
        .Field("description", &SeasonPassPurchaseRewardView::description);
}

void SeasonPassPurchaseRewardView::Initialize(const SeasonPassModel& model, bool hasEffects, int maxLivesBefore,
                                              int maxLivesNow) {
    SeasonPassDialog::Initialize(model, hasEffects);
    const std::string now = std::to_string(maxLivesNow);
    livesBefore->SetText(std::to_string(maxLivesBefore));
    livesNow->SetText(now);
    description->SetText(
        Text::Fill(L::Get("You will have a maximum of {0} lives until the end of Dabbrin's Pass!"), {now}));
}

// ---- Points

void SeasonPassPointsInfoView::Describe(Description<SeasonPassPointsInfoView>& type) {
    type.Extends<SeasonPassDialog>()
        .Field("firstTry", &SeasonPassPointsInfoView::firstTry)
        .Field("secondTry", &SeasonPassPointsInfoView::secondTry)
        .Field("later", &SeasonPassPointsInfoView::later)
        .Field("hard", &SeasonPassPointsInfoView::hard);
}

void SeasonPassPointsInfoView::Initialize(const SeasonPassModel& model, bool hasEffects,
                                          const SeasonPassConfig& config) {
    SeasonPassDialog::Initialize(model, hasEffects);
    const auto show = [&](UILabel& label, int attempt, bool isHard) {
        label.SetText(std::to_string(config.GetPoints(attempt, isHard)));
    };
    show(*firstTry, 1, false);
    show(*secondTry, 2, false);
    show(*later, std::numeric_limits<int>::max(), false);
    show(*hard, 1, true);
}
