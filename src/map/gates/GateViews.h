#pragma once

#include <memory>
#include <vector>

#include "inventory/HeldBars.h"
#include "map/gates/GateScene.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

class GateManager;

// A gate that opens, and what lies behind it. It opens when this view covers the map, so that nothing changes there
// before the player's eyes. Closes with 0.
class GateRewardView : public UIView {
public:
    static void Describe(Description<GateRewardView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override;
    void ViewDidDisappear() override { fiber->Terminate(); }

private:
    void ClaimReward();
    Routine Open();
    Routine FlyRewards();

    Handle<UIInstantiator> scene, rewardGrid;
    Handle<SceneObject> claimButton;
    Handle<ClipAnimation> appear;  // of both, once the gate is open
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};

// The same for a gate that keys or coins have opened.
class GateUnlockedView final : public GateRewardView {
public:
    static void Describe(Description<GateUnlockedView>& type);
};

// The gate at which the player stands: the keys that are there, and how to come by more. A key that has just come is
// put in before the player's eyes.
class SagaGateView final : public UIView {
public:
    enum class Result : int { Dismiss = 0, PlayLevel = 1, CloseWithProgression = 2 };
    static void Describe(Description<SagaGateView>& type);
    static Routine ShowWithReward();  // ends when the player has taken what lay behind it, if it opens meanwhile

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ViewDidAppear() override;
    void ViewDidDisappear() override { fiber->Terminate(), bars = {}; }
    void Update() override;

private:
    void PlayButton();
    void QuestCooldownButton();
    void DismissButton();
    void FBButton();

    void UpdateUI(int keys);
    Routine AnimateKey();
    Routine LeadOn();
    void Finish(Result result) { Close(static_cast<int>(result)); }

    Handle<UIInstantiator> scene, buyButton;
    Handle<UILabel> description, cooldownCounter;
    Handle<SceneObject> playButton, playCooldownButton;
    Handle<SceneObject> facebookButton;  // hidden without a social network
    std::vector<Handle<SceneObject>> hideUntilAnimated;
    std::shared_ptr<GateManager> gates;
    HeldBars bars;  // without the reward, which the player sees afterwards
    bool canPlay = false;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
