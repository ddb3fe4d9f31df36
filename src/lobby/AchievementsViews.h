#pragma once

#include <memory>
#include <vector>

#include "engine/particles/ParticleSystem.h"
#include "inventory/SagaRewardGrid.h"
#include "lobby/Achievements.h"
#include "runtime/Fiber.h"
#include "ui/UIListPanels.h"
#include "ui/UIModifiers.h"
#include "ui/UIView.h"

// A row of the list: the feat, how far it has come, and what it brings.
class AchievementItem final : public Component {
public:
    static void Describe(Description<AchievementItem>& type);

    Event<AchievementItem&> OnClaimClick;

    void Initialize(std::shared_ptr<AchievementAsset> shown);
    const std::shared_ptr<AchievementAsset>& Achievement() const { return achievement; }
    const AchievementReward& Reward() const { return reward; }

    Routine AnimateRewards();  // the reward flies away, and a tick is stamped in its place
    void ShowCheckMark();

protected:
    void Enabled() override { StampEffect->SetActive(false); }
    void Destroyed() override { checkMarkFiber->Terminate(); }

private:
    void ClaimClicked() { OnClaimClick.Raise(*this); }
    void ShowProgress(bool isCompleted);
    void ShowState(bool isCompleted, bool isClaimed);
    Routine AnimCheckMark();

    Handle<UILabel> title, description, progress, amountLabel;
    Handle<UIFillModifier> progressBar;
    Handle<SagaRewardGrid> rewardGrid;
    Handle<SceneObject> RewardPivot, ClaimButton, CheckMark, StampEffect;
    Handle<UISprite> paper, medal, icon;
    Curve stampCurve;

    std::shared_ptr<AchievementAsset> achievement;
    AchievementReward reward;
    std::shared_ptr<Fiber> checkMarkFiber = std::make_shared<Fiber>();
};

class AchievementsView final : public UIView {
public:
    static void Describe(Description<AchievementsView>& type);

protected:
    void ViewWillAppear() override { UpdateTable(); }
    void Destroyed() override { claimFiber->Terminate(); }

private:
    void UpdateTable();
    Routine ClaimReward(Handle<AchievementItem> item);

    Handle<SceneObject> elementPrefab;
    Handle<SceneObject> itemList;  // a block List
    std::vector<Subscription> claims;
    std::shared_ptr<Fiber> claimFiber = std::make_shared<Fiber>();
};

// Comes down over the counters at the top for four seconds, whatever is going on: (the achievement). It takes neither
// taps nor the focus.
class AchievementsNotificationView final : public UIView {
public:
    static void Describe(Description<AchievementsNotificationView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewUnload() override { animFiber->Terminate(); }
    void Destroyed() override { animFiber->Terminate(); }

private:
    Routine Timeline();
    static Routine CycleColors(Handle<UIWidget> widget, float duration);

    Handle<UILabel> title, subtitle;
    Handle<UISprite> icon;
    Handle<ParticleSystem> particles;
    std::shared_ptr<Fiber> animFiber = std::make_shared<Fiber>();
};
