#include "liveops/eventmaps/quest/DailyQuestNode.h"

#include <algorithm>

#include "inventory/BoosterMetaData.h"
#include "inventory/InventoryManager.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

using QuestState = DailyQuest::QuestState;

namespace {

constexpr float completedAlpha = 0.5f;

}  // namespace

// ---- A day

void DailyQuestNode::Describe(Description<DailyQuestNode>& type) {
    type.Extends<Component>()
        .Field("plate", &DailyQuestNode::plate)
        .Field("coins", &DailyQuestNode::coins)
        .Field("ticket", &DailyQuestNode::ticket)
        .Field("chest", &DailyQuestNode::chest)
        .Field("completed", &DailyQuestNode::completed)
        .Field("cross", &DailyQuestNode::cross)
        .Field("glow", &DailyQuestNode::glow)
        .Field("title", &DailyQuestNode::title)
        .Field("crossAppear", &DailyQuestNode::crossAppear);
    type.Message("PresentClicked", &DailyQuestNode::PresentClicked);
}

DailyQuestNode::NodeType DailyQuestNode::DetermineNodeTypeFromRewards(const std::vector<ItemAmount>& rewards) {
    if (std::ranges::any_of(rewards, DailyQuest::TicketRank)) return NodeType::Tickets;
    return std::ranges::any_of(rewards,
                               [](const ItemAmount& reward) { return BoosterMetaData::Of(reward.ItemId) != nullptr; })
               ? NodeType::Boosters
               : NodeType::Coins;
}

void DailyQuestNode::Initialize(const DailyQuestInfo& quest, int& chests) {
    static constexpr const char* skins[] = {"Regular", "Silver", "Green", "Purple", "Gold"};
    rewards = quest.Rewards;
    nodeType = DetermineNodeTypeFromRewards(rewards);
    title->SetText(L::Get(quest.Title));
    chestSkin = skins[std::clamp(chests - 1, 0, 4)];
    if (nodeType == NodeType::Boosters) ++chests;
    if (nodeType == NodeType::Tickets)
        InventoryDisplayHelper(InventoryManager::Instance())
            .SetSpriteForItem(*ticket, std::ranges::max_element(rewards, {}, DailyQuest::TicketRank)->ItemId);
}

void DailyQuestNode::ShowRewardsOf(const DailyQuestNode& other) {
    rewards = other.rewards;
    nodeType = other.nodeType;
    chestSkin = other.chestSkin;
    title->SetText(other.title->Text());
    ticket->SetSpriteName(other.ticket->SpriteName());
    UpdateUI(QuestState::Incomplete, false);
}

void DailyQuestNode::UpdateUI(QuestState state, bool isNext) {
    isCompleted = state == QuestState::Completed;
    completed->SetActive(isCompleted);
    cross->SetActive(state == QuestState::Missed);
    glow->SetActive(isNext);
    ShowPresent(state);
}

void DailyQuestNode::ShowPresent(QuestState state) {
    const bool isMissed = state == QuestState::Missed;
    plate->SetSpriteName(isMissed ? "plate-missed" : "plate");
    coins->Owner().SetActive(nodeType == NodeType::Coins);
    coins->SetSpriteName(isMissed ? "coins-missed" : "coins");
    coins->SetAlpha(isCompleted ? completedAlpha : 1);
    ticket->Owner().SetActive(nodeType == NodeType::Tickets);
    ticket->SetColor(isMissed ? Color(0.72f, 0.75f, 0.8f, 1)
                              : Color::white.WithAlpha(isCompleted ? completedAlpha : 1));
    chest->Owner().SetActive(nodeType == NodeType::Boosters);
    chest->SetSkinName(isMissed ? "Missed" : chestSkin);
    chest->PlayAnimation(0, isCompleted ? "open empty" : "closed cycle", true);
}

void DailyQuestNode::PresentClicked() {
    if (!isCompleted) RewardClicked.Raise(*this);
}

Routine DailyQuestNode::CrossOut() {
    const Handle<DailyQuestNode> self(this);
    cross->SetActive(true);
    co_yield FiberAnimation::ScaleTransform(cross, vec3(0.7f), vec3(1), crossAppear, 0);
    if (self) ShowPresent(QuestState::Missed);
}

Routine DailyQuestNode::OpenBox() {
    SoundDatabase::Instance().rewardChestOpen.Play();
    const auto opening = chest->PlayAnimation(0, "open", false);
    chest->AddAnimationInQueue(0, "open cycle", true);
    co_yield FiberHelper::Wait(opening->endTime * 0.6f);
}

// ---- What is in its present

void DailyQuestRewardBubble::Describe(Description<DailyQuestRewardBubble>& type) {
    type.Extends<Component>()
        .Field("rewardGrid", &DailyQuestRewardBubble::rewardGrid)
        .Field("frame", &DailyQuestRewardBubble::frame)
        .Field("tail", &DailyQuestRewardBubble::tail)
        .Field("rewardPopInCurve", &DailyQuestRewardBubble::rewardPopInCurve)
        .Field("rewardHideCurve", &DailyQuestRewardBubble::rewardHideCurve)
        .Field("widthOfReward", &DailyQuestRewardBubble::widthOfReward)
        .Field("margin", &DailyQuestRewardBubble::margin);
}

// The bubble's tail points at the present, and the bubble itself moves aside where it would leave the screen.
void DailyQuestRewardBubble::Show(const DailyQuestNode& node) {
    shown = &node;
    Owner().SetActive(true);
    vec3 place = node.Owner().Position();
    place.z = Owner().Position().z;
    Owner().SetPosition(place);
    const float width = widthOfReward * static_cast<float>(std::max<std::size_t>(node.Rewards().size(), 1)) + margin,
                edge = 310 - width / 2, x = Owner().LocalPosition().x;
    frame->SetSizeAndDoLayout({width, frame->Size().y});
    frame->SetLocalPosition({std::clamp(x, -edge, edge) - x, frame->LocalPosition().y});
    rewardGrid->Clear();
    rewardGrid->Initialize(node.Rewards(), true);
    Owner().SetLocalScale(0);
    fiber->Start(Scale(1, rewardPopInCurve));
}

void DailyQuestRewardBubble::Hide() {
    if (std::exchange(shown, nullptr)) fiber->Start(Scale(0, rewardHideCurve));
}

Routine DailyQuestRewardBubble::Scale(float target, Curve curve) {
    const Handle<DailyQuestRewardBubble> self(this);
    co_yield FiberAnimation::ScaleTransform(&Owner(), Owner().LocalScale(), vec3(target), curve, 0);
    if (self && target == 0) Owner().SetActive(false);
}
