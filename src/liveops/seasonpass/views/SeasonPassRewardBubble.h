#pragma once

#include "inventory/SagaRewardGrid.h"
#include "runtime/Fiber.h"

// Says what is in a chest of the track. It stays within the screen, and points at the chest from the middle of the
// track.
class SeasonPassRewardBubble final : public Component {
public:
    static void Describe(Description<SeasonPassRewardBubble>& type);

    void Show(const std::vector<ItemAmount>& rewards, vec3 pointAt);
    void Hide();
    bool IsVisible() const { return isVisible; }

protected:
    void Disabled() override;

private:
    Routine Animate(bool isIn);

    Handle<UIElement> body;
    Handle<SagaRewardGrid> rewardGrid;
    Handle<SceneObject> tailUp, tailDown;
    bool isVisible = false;
    std::shared_ptr<Fiber> visibleFiber = std::make_shared<Fiber>();
};
