#pragma once

#include <vector>

#include "base/Curve.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "inventory/SagaRewardGrid.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

// A day of the quest: its present on a plate, and what has become of it.
class DailyQuestNode final : public Component {
public:
    enum class NodeType { Coins, Boosters, Tickets };  // what it pays: tickets count first, then boosters
    static NodeType DetermineNodeTypeFromRewards(const std::vector<ItemAmount>& rewards);
    static void Describe(Description<DailyQuestNode>& type);

    Event<DailyQuestNode&> RewardClicked;  // raised until the quest is completed

    // `chests` counts the chests along the way, which become more and more splendid.
    void Initialize(const DailyQuestInfo& quest, int& chests);
    void UpdateUI(DailyQuest::QuestState state, bool isNext);
    void ShowRewardsOf(const DailyQuestNode& other);
    NodeType Type() const { return nodeType; }
    const std::vector<ItemAmount>& Rewards() const { return rewards; }
    SceneObject& Chest() const { return chest->Owner(); }

    Routine CrossOut();
    Routine OpenBox();

private:
    void PresentClicked();
    void ShowPresent(DailyQuest::QuestState state);

    Handle<UISprite> plate, coins, ticket;
    Handle<SkeletalAnimation> chest;
    Handle<SceneObject> completed, cross, glow;
    Handle<UILabel> title;
    Curve crossAppear;
    NodeType nodeType = NodeType::Coins;
    std::string chestSkin;
    std::vector<ItemAmount> rewards;
    bool isCompleted = false;
};

// Tells what lies in the present of a day. There is one for all of them.
class DailyQuestRewardBubble final : public Component {
public:
    static void Describe(Description<DailyQuestRewardBubble>& type);

    void Show(const DailyQuestNode& node);
    void Hide();
    bool IsShownFor(const DailyQuestNode& node) const { return shown == &node; }
    SagaRewardGrid& Grid() const { return *rewardGrid; }

protected:
    void Created() override { Owner().SetActive(false); }

private:
    Routine Scale(float target, Curve curve);

    Handle<SagaRewardGrid> rewardGrid;
    Handle<UIElement> frame;
    Handle<SceneObject> tail;
    Curve rewardPopInCurve, rewardHideCurve;
    float widthOfReward = 0, margin = 0;
    const DailyQuestNode* shown = nullptr;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
