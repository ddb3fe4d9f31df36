#pragma once

#include <functional>
#include <vector>

#include "base/Curve.h"
#include "inventory/SagaRewardGrid.h"
#include "liveops/offers/HotStreakManager.h"
#include "map/SideMapButtons.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISpriteVariants.h"
#include "ui/UIView.h"

// One tier beside the jug: how many wins it takes, and what it brings.
class HotStreakTierCard final : public Component {
public:
    enum class State { Ahead, Current, Passed };
    static void Describe(Description<HotStreakTierCard>& type);

    void Show(int wins, const std::vector<ItemAmount>& bonuses, State state);
    Routine AnimateRewards(Curve curve);  // each grows to its full size

private:
    Handle<UILabel> number;
    Handle<SagaRewardGrid> rewardGrid;
    Handle<SceneObject> ahead, current, passed;  // what is seen in each state only
};

// How far the streak has come, and how long it still runs.
class HotStreakProgressView final : public UIView {
public:
    struct Input {
        HotStreakStanding standing;
        std::function<int()> secondsLeft;
    };
    static void Describe(Description<HotStreakProgressView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override;
    void ViewDidDisappear() override;

private:
    Routine UpdateTimer(Input input);

    Handle<UILabel> timerLabel;
    Handle<UIFilledSprite> progressBar;
    std::vector<Handle<UIInstantiator>> tiers;
    Handle<HotStreakTierCard> currentTier;
    Curve curve;  // how its rewards grow when they appear
    std::shared_ptr<Fiber> updateFiber = Fiber::Of(*this), animationFiber = Fiber::Of(*this);
};

// Beside the map while a streak runs.
class HotStreakMapButton final : public SideMapButton {
public:
    static void Describe(Description<HotStreakMapButton>& type);
    bool VisibilityChecker(const std::any& data) override;
    AreaSide Side() const override { return AreaSide::Left; }

protected:
    void Setup() override;
    void UpdateOncePerSecond() override;

private:
    void HotStreakButtonClicked();

    Handle<UILabel> timerLabel;
    std::vector<Handle<SceneObject>> tierPivots;  // one for each tier; only that of the reached tier is shown
};
