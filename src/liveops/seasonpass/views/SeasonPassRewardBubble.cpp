#include "liveops/seasonpass/views/SeasonPassRewardBubble.h"

#include <algorithm>

#include "runtime/FiberAnimation.h"
#include "ui/UISetup.h"

void SeasonPassRewardBubble::Describe(Description<SeasonPassRewardBubble>& type) {
    type.Extends<Component>()
        .Field("body", &SeasonPassRewardBubble::body)
        .Field("rewardGrid", &SeasonPassRewardBubble::rewardGrid)
        .Field("tailUp", &SeasonPassRewardBubble::tailUp)
        .Field("tailDown", &SeasonPassRewardBubble::tailDown);
}

void SeasonPassRewardBubble::Show(const std::vector<ItemAmount>& rewards, vec3 pointAt) {
    constexpr float margin = 12, tailMargin = 64;  // to the sides of the screen, and of the bubble
    const vec2 cell = rewardGrid->itemArea->maxElementSize;
    const int columns = std::min(4, static_cast<int>(rewards.size())),
              rows = (static_cast<int>(rewards.size()) + columns - 1) / columns;
    const vec2 inside = cell * vec2(columns, rows);
    body->SetSizeAndDoLayout(inside + vec2(28, 26));
    rewardGrid->itemArea->numColums = columns;
    rewardGrid->Clear();
    rewardGrid->Initialize(rewards, false);

    const vec3 target = Owner().Parent()->PointToLocal(pointAt);
    const float room = std::max(0.0f, (GetElementSize(*Owner().Parent()).x - body->Size().x) / 2 - margin);
    const bool pointsUp = target.y > Owner().LocalPosition().y;
    Owner().SetLocalPosition(
        {target.x, Owner().LocalPosition().y, Owner().LocalPosition().z});  // it grows out of its tip
    const float side = body->Size().x / 2 - tailMargin;
    const float shift = std::clamp(std::clamp(target.x, -room, room) - target.x, -side, side);
    body->SetLocalPosition({shift, 0});
    tailUp->SetActive(pointsUp);
    tailDown->SetActive(!pointsUp);
    for (const auto& tail : {tailUp, tailDown}) {
        const float edge = body->Size().y / 2 + 14;
        tail->SetLocalPosition({0, tail == tailUp ? edge : -edge, tail->LocalPosition().z});
    }
    isVisible = true;
    Owner().SetActive(true);
    visibleFiber->Start(Animate(true));
}

void SeasonPassRewardBubble::Hide() {
    if (std::exchange(isVisible, false)) visibleFiber->Start(Animate(false));
}

void SeasonPassRewardBubble::Disabled() {
    isVisible = false;
    visibleFiber->Terminate();
}

Routine SeasonPassRewardBubble::Animate(bool isIn) {
    const Handle<SceneObject> bubble(&Owner());
    if (isIn) {
        co_yield FiberAnimation::ScaleTransform(bubble, vec3(0), vec3(1), UISetup::Get().buttonWobblyScaleIn, 0);
    } else {
        co_yield FiberAnimation::ScaleTransform(bubble, vec3(1), vec3(0), {}, 0.12f);
        bubble->SetActive(false);
    }
}
