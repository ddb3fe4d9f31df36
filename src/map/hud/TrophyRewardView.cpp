#include "map/TrophyRewardView.h"

#include "base/Text.h"
#include "inventory/HeldBars.h"
#include "map/RankingRow.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "ui/AnimatedButton.h"

void TrophyRewardView::Describe(Description<TrophyRewardView>& type) {
    using View = TrophyRewardView;
    type.Extends<UIView>().Field("rankText", &View::rankText).Field("descriptionLabel", &View::descriptionLabel);
    type.Field("trophy", &View::trophy).Field("trophies", &View::trophies);
    type.Field("rewardGrid", &View::rewardGrid).Field("claimButton", &View::claimButton);
    type.Message("ClaimClicked", &View::ClaimClicked);
}

void TrophyRewardView::ViewLoad(const ViewParameters&) {
    const int rank = NeedParameter<int>(0);
    rewards = NeedParameter<std::vector<ItemAmount>>(1);
    descriptionLabel->SetText(Text::Fill(L::Get(rankText), {std::to_string(rank)}));
    if (rank <= std::ssize(trophies)) ShowOfRank(*trophy, trophies, rank);
    rewardGrid->GetInstance<SagaRewardGrid>()->InitializeInRows(rewards);
}

void TrophyRewardView::ViewWillAppear() { bars = std::make_shared<HeldBars>(*this, rewards); }
void TrophyRewardView::ViewWillDisappear() {
    fiber->Terminate();
    bars.reset();
}

void TrophyRewardView::ClaimClicked() {
    if (fiber->IsTerminated()) fiber->Start(Claim());
}

Routine TrophyRewardView::Claim() {
    auto& claim = claimButton->GetInstance()->Need<ButtonWithTitle>();
    claim.SetDisabled(true);
    claim.SetBackground("button-grey");
    SoundDatabase::Instance().rewardChestOpen.Play();
    co_yield rewardGrid->GetInstance<SagaRewardGrid>()->Animate(false, true);
    Close(0);
}
