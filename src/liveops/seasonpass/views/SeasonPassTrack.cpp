#include "liveops/seasonpass/views/SeasonPassTrack.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/Resources.h"
#include "presentation/CommonCurves.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"
#include "ui/SafeArea.h"
#include "ui/UISetup.h"

namespace {

constexpr float secondsOfScroll = 1;
constexpr int columnsOfScroll = 5;  // that pass by as the track opens

}  // namespace

void SeasonPassTrack::Describe(Description<SeasonPassTrack>& type) {
    type.Extends<Component>()
        .Field("list", &SeasonPassTrack::list)
        .Field("rewardBubble", &SeasonPassTrack::rewardBubble)
        .Field("claimedRewards", &SeasonPassTrack::claimedRewards);
}

// ---- The columns

void SeasonPassTrack::Initialize(SeasonPassModel given, bool withEffects, std::shared_ptr<ITooltipListener> listener,
                                 bool isPassNew) {
    model = std::move(given);
    hasEffects = withEffects;
    tooltips = std::move(listener);
    season = model.handler->GetFeatureInstanceMetaData();
    areLocksClosed = isPassNew;

    cellVisibility = list->onCellVisibilityChanged.Subscribe([this](UIElement& cell, bool isVisible) {
        if (isVisible) CellAppears(cell.Owner());
    });
    list->BeginAdding();
    const SceneObject& column = Resources::NeedTemplate("SeasonPass/Column");
    const auto add = [&](SceneObject& cell) {
        cell.SetActive(false);  // until it is seen
        list->AddToContent(cell.Need<UIElement>());
    };
    SceneObject& header = Resources::Clone("SeasonPass/Header");
    header.Find(season->HasPremiumRewards() ? "WithoutPass" : "WithPass")->SetActive(false);
    add(header);
    for (const SeasonPassRewardsConfig& stage : season->Rewards) {
        SceneObject& cell = SceneObject::Create(std::to_string(season->PositionOf(stage) + 1));  // for the tour
        cell.Add<UIElement>().SetSize(GetElementSize(column));
        add(cell);
    }
    list->EndAdding();
}

// The stage comes into the middle. The header stands there as a whole or not at all.
void SeasonPassTrack::ScrollToStage() {
    if (season->Rewards.empty()) return;  // new settings have taken them away
    const int target = FindStageToShow() + 1;
    const auto cells = list->ScrollRoot().Children();
    const Rect header = cells.front()->Need<UIElement>().GetRectInLocalPos();
    const float windowLeft = -GetElementSize(Owner()).x * GetWindowInScreens().x / 2;
    float offset = -cells[static_cast<std::size_t>(target)]->LocalPosition().x;
    if (header.x + offset < windowLeft && header.Right() + offset > windowLeft) offset = windowLeft - header.x;
    list->SetScrollToItem(std::max(0, target - columnsOfScroll));
    list->SetScrollAnimated({offset, 0}, secondsOfScroll, CommonCurves::Instance().easeInOut);
}

void SeasonPassTrack::Refresh() {
    for (const auto& column : columns) {
        const SceneObject& cell = *column->Owner().Parent();
        if (cell.IsActiveSelf()) Fill(*column, *StageOf(cell));
    }
}

const SeasonPassRewardsConfig* SeasonPassTrack::StageOf(const SceneObject& cell) const {
    const int index = cell.ChildIndex() - 1;
    return index < 0 ? nullptr : &season->Rewards[static_cast<std::size_t>(index)];
}

// Where the track opens: at the latest stage with something to claim, or else at the last one that is reached.
int SeasonPassTrack::FindStageToShow() const {
    using enum SeasonPassRewardsCategoryEnum;
    if (!model.tutorial->HasSeenTutorial()) return 0;  // the tour begins with the first present
    for (std::size_t i = season->Rewards.size(); i-- > 0;) {
        const auto& stage = season->Rewards[i];
        if (model.progression->CanClaim(Free, stage) || model.progression->CanClaim(Premium, stage))
            return static_cast<int>(i);
    }
    return std::max(0, model.progression->GetStage());
}

void SeasonPassTrack::CellAppears(SceneObject& cell) {
    const SeasonPassRewardsConfig* stage = StageOf(cell);
    if (!stage) return;
    // Takes the column that is still here from the last time, or else one whose stage is out of sight.
    const auto cellOf = [](const auto& column) { return column->Owner().Parent(); };
    auto column = std::ranges::find(columns, &cell, cellOf);
    if (column == columns.end())
        column = std::ranges::find(columns, false, [&](const auto& one) { return cellOf(one)->IsActiveSelf(); });
    if (column == columns.end()) {
        SceneObject& made = Resources::Clone("SeasonPass/Column", &cell);
        made.SetLayerOfTree(cell.Layer());
        column = columns.emplace(column, &made.Need<SeasonPassMainViewColumnTemplate>());
    } else {
        (*column)->Owner().SetParent(&cell);
    }
    Fill(**column, *stage);
}

void SeasonPassTrack::Fill(SeasonPassMainViewColumnTemplate& column, const SeasonPassRewardsConfig& stage) {
    using enum SeasonPassRewardsCategoryEnum;
    const int points = model.progression->GetPoints();
    const auto next = std::ranges::find_if(season->Rewards, [=](const auto& other) { return other.Points > points; });
    const auto progress = SeasonPassStageProgress::Find(*season, points);
    column.ShowStage(season->PositionOf(stage), stage, stage.Points <= points, &stage == &season->Rewards.back(),
                     next != season->Rewards.end() && next->Stage == stage.Stage ? &progress : nullptr);
    // Without a pass the free rewards have both rows, in turn.
    const bool isUp = !season->HasPremiumRewards() && season->PositionOf(stage) % 2 != 0;
    column.Reward(Free).Show(StateOf(isUp ? Premium : Free, stage));
    column.Reward(Premium).Show(StateOf(isUp ? Free : Premium, stage));
}

SeasonPassMainViewRewardElement::State SeasonPassTrack::StateOf(SeasonPassRewardsCategoryEnum category,
                                                                const SeasonPassRewardsConfig& stage) const {
    const bool isOfPass = category == SeasonPassRewardsCategoryEnum::Premium;
    const bool isOpen = !isOfPass || (model.progression->HasPurchasedSeasonPass() && !areLocksClosed);
    const SeasonPassRewards& rewards = stage.Rewards(category);
    // The picture that stands for all rewards of the pass can't be claimed. It counts as claimed once the pass is open.
    const bool isPreview = std::ranges::none_of(rewards, &SeasonPassItemRewardData::CanBeGiven);
    return {.category = category,
            .stage = &stage,
            .canClaim = isOpen && model.progression->CanClaim(category, stage),
            .isClaimed = isPreview ? isOfPass && isOpen : model.progression->HasCollected(category, stage.Stage),
            .isLocked = !isOpen,
            .hasEffects = hasEffects};
}

// ---- Claiming

void SeasonPassTrack::ClaimReward(SeasonPassMainViewRewardElement& element) {
    rewardBubble->Hide();
    const auto given = model.rewards->TryClaimRewards(element.Category(), element.Stage());
    if (!given) return Refresh();  // another device has claimed it, or a purchase is running
    element.ShowAsClaimed();
    if (!given->empty()) showing->Start(ShowRewards(*given, element.Card().Position()));
}

Routine SeasonPassTrack::ShowRewards(std::vector<ItemAmount> rewards, vec3 from) {
    const HeldInput held;  // the next claim would take these away
    const Handle<SagaRewardGrid> grid(claimedRewards);
    co_yield OnExit{[grid] {
        if (grid) grid->Clear();
    }};
    grid->Initialize(rewards, true);
    const vec3 place = Owner().PointToLocal(from);
    const float width = grid->itemArea->maxElementSize.x * static_cast<float>(rewards.size()),
                room = std::max(0.0f, (GetElementSize(Owner()).x - width) / 2);
    grid->Owner().SetLocalPosition({std::clamp(place.x, -room, room), place.y, grid->Owner().LocalPosition().z});
    if (rewards.size() > 1) {  // out of the chest
        grid->Owner().SetLocalScale(vec3(0));
        co_yield FiberHelper::Wait(0.25f);
        co_yield FiberAnimation::ScaleTransform(&grid->Owner(), vec3(0), vec3(1), UISetup::Get().buttonWobblyScaleIn,
                                                0);
    }
    co_yield grid->Animate(false, false);
}

Routine SeasonPassTrack::AnimateGoldPassUnlock() {
    const Handle<SeasonPassTrack> self(this);
    std::vector<Routine> locks;
    for (const auto& column : columns) {
        if (column->Owner().IsActive())
            locks.push_back(column->Reward(SeasonPassRewardsCategoryEnum::Premium).AnimateGoldPassUnlock());
    }
    co_yield FiberHelper::RunParallel(std::move(locks));
    if (!self) co_return;
    areLocksClosed = false;
    Refresh();
}

// ---- What is in a chest

void SeasonPassTrack::ToggleBubble(SeasonPassMainViewRewardElement& element) {
    // The tour begins with the first present, so a tap on it claims the present wherever it lands.
    if (!model.tutorial->HasSeenTutorial()) return element.ClaimReward();
    const bool wasOpen = rewardBubble->IsVisible() && bubbleElement == &element;
    rewardBubble->Hide();
    if (wasOpen) return;
    bubbleElement = &element;
    bubbleOffset = list->ActualScrollOffset().x;
    std::vector<ItemAmount> rewards;
    for (const auto& reward : season->FindStage(element.Stage())->Rewards(element.Category())) {
        if (reward.SpecialItemId.empty()) rewards.push_back({InventoryItem(reward.ItemId), reward.Amount});
    }
    if (rewards.empty()) return;
    rewardBubble->Show(rewards, element.Card().Position());
    if (tooltips) tooltips->TooltipWasShown(DescribeBubble(element));
}

// Describes the open bubble for reports. The chest's number counts only the chests of its row.
TooltipShown SeasonPassTrack::DescribeBubble(const SeasonPassMainViewRewardElement& element) const {
    TooltipShown tooltip;
    tooltip.featureType = SeasonPassFeatureHandler::FEATURE_TYPE_ID;
    tooltip.featureInstance = model.activation->FeatureID();
    tooltip.subFeatureName = element.Category() == SeasonPassRewardsCategoryEnum::Free ? "Free" : "Premium";
    tooltip.rewardContext = "Other";
    for (const auto& stage : season->Rewards) {
        if (stage.Rewards(element.Category()).size() < 2) continue;
        ++tooltip.rewardQuantity;
        if (stage.Stage <= element.Stage()) ++tooltip.rewardId;
    }
    return tooltip;
}

// Hides the bubble when the player scrolls on.
void SeasonPassTrack::Update() {
    if (rewardBubble->IsVisible() && std::abs(list->ActualScrollOffset().x - bubbleOffset) > 20) rewardBubble->Hide();
}
