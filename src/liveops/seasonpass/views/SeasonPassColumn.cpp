#include "liveops/seasonpass/views/SeasonPassColumn.h"

#include <string>

#include "liveops/seasonpass/views/SeasonPassBadge.h"
#include "liveops/seasonpass/views/SeasonPassMainView.h"

void SeasonPassMainViewColumnTemplate::Describe(Description<SeasonPassMainViewColumnTemplate>& type) {
    using Column = SeasonPassMainViewColumnTemplate;
    type.Extends<Component>()
        .Field("seasonPassReward", &Column::seasonPassReward)
        .Field("freePassReward", &Column::freePassReward)
        .Field("stageIcon", &Column::stageIcon)
        .Field("line", &Column::line)
        .Field("stageLabel", &Column::stageLabel)
        .Field("stageGiftIcon", &Column::stageGiftIcon)
        .Field("scrim", &Column::scrim)
        .Field("beyond", &Column::beyond)
        .Field("lockDivider", &Column::lockDivider)
        .Field("seasonPassProgressionBar", &Column::seasonPassProgressionBar)
        .Message("ProgressBarClicked", &Column::ProgressBarClicked);
}

void SeasonPassMainViewColumnTemplate::ShowStage(int position, const SeasonPassRewardsConfig& stage, bool isReached,
                                                 bool isLast, const SeasonPassStageProgress* progress) {
    const bool isGift = position == 0;  // the first stage is a gift to everybody
    stageIcon->SetSpriteName(SeasonPassBadgeSprite(stage.StageBadge));
    stageGiftIcon->SetActive(isGift);
    stageLabel->SetText(isGift ? "" : std::to_string(position));
    line->SetSpriteName(isReached ? "line-reached" : "line-open");
    scrim->SetActive(!isReached);
    beyond->SetActive(isLast);
    lockDivider->SetActive(progress != nullptr);
    if (progress) seasonPassProgressionBar->UpdateProgressBar(*progress);
}

void SeasonPassMainViewColumnTemplate::ProgressBarClicked() {
    Owner().GetAbove<SeasonPassMainView>()->OnProgressBarClicked.Raise();
}
