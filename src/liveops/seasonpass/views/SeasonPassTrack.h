#pragma once

#include "analytics/Tooltips.h"
#include "liveops/seasonpass/model/SeasonPassModel.h"
#include "liveops/seasonpass/views/SeasonPassColumn.h"
#include "liveops/seasonpass/views/SeasonPassRewardBubble.h"
#include "ui/UIListPanels.h"

// The shelf of a season: what the rows are, and then its stages side by side, the rewards of the pass above and the
// free ones below. There are only as many columns as the screen shows: one that leaves it becomes the next that comes.
class SeasonPassTrack final : public Component {
public:
    static void Describe(Description<SeasonPassTrack>& type);

    // With `isPassNew` the locks are still closed.
    void Initialize(SeasonPassModel model, bool hasEffects, std::shared_ptr<ITooltipListener> tooltips, bool isPassNew);
    void ScrollToStage();  // with the latest reward that can be claimed
    Routine AnimateGoldPassUnlock();

    // Called by the rewards on the track.
    void ClaimReward(SeasonPassMainViewRewardElement& element);
    void ToggleBubble(SeasonPassMainViewRewardElement& element);

protected:
    void Update() override;

private:
    const SeasonPassRewardsConfig* StageOf(const SceneObject& cell) const;  // null for the header
    int FindStageToShow() const;
    void CellAppears(SceneObject& cell);
    void Refresh();  // updates all columns
    void Fill(SeasonPassMainViewColumnTemplate& column, const SeasonPassRewardsConfig& stage);
    SeasonPassMainViewRewardElement::State StateOf(SeasonPassRewardsCategoryEnum category,
                                                   const SeasonPassRewardsConfig& stage) const;
    Routine ShowRewards(std::vector<ItemAmount> rewards, vec3 from);
    TooltipShown DescribeBubble(const SeasonPassMainViewRewardElement& element) const;

    Handle<UIListPanel> list;
    Handle<SeasonPassRewardBubble> rewardBubble;
    Handle<SagaRewardGrid> claimedRewards;  // they fly from here

    SeasonPassModel model;
    bool hasEffects = true;
    std::shared_ptr<ITooltipListener> tooltips;        // may be null
    std::shared_ptr<const SeasonPassMetadata> season;  // as it was when the track opened
    std::vector<Handle<SeasonPassMainViewColumnTemplate>> columns;
    bool areLocksClosed = false;
    Handle<const SeasonPassMainViewRewardElement> bubbleElement;
    float bubbleOffset = 0;  // how far the list was scrolled when the bubble opened
    Subscription cellVisibility;
    std::shared_ptr<Fiber> showing = Fiber::Of(*this);
};
