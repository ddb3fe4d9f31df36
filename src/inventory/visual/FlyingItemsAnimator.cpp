#include "inventory/visual/FlyingItemsAnimator.h"

#include "inventory/IInventoryManager.h"
#include "inventory/InventoryItemMetaData.h"
#include "inventory/bars/Arc.h"
#include "runtime/FiberHelper.h"
#include "ui/UISprite.h"

namespace {

constexpr float duration = 1;
constexpr vec2 pictureSize{80, 80};

}  // namespace

// Lets several pictures fly, but only one for a time, which is a single thing however long it is.
Routine FlyingItemsAnimator::AnimateFlyingItems(vec3 from, vec3 to, int visibleItems) {
    const auto metaData = inventory.GetMetaData(item);
    const bool isTime = metaData && metaData->quantityFormat == QuantityFormat::Seconds;
    const int count = std::clamp(visibleItems, 1, isTime ? 1 : maxItems);
    std::vector<Routine> flights;
    for (int i = 0; i < count; ++i) flights.push_back(FlyOne(from, to, i, count));
    co_yield FiberHelper::RunParallel(std::move(flights));
}

Routine FlyingItemsAnimator::FlyOne(vec3 from, vec3 to, int index, int count) {
    co_yield FiberHelper::Wait(duration / static_cast<float>(count) * 0.5f * static_cast<float>(index));
    if (!parent) co_return;
    SceneObject& picture = SceneObject::Create("flyingSprite", parent.Get());
    co_yield OnExit{[this, picture = Handle<SceneObject>(&picture),
                     landed = static_cast<float>(index + 1) / static_cast<float>(count)] {
        if (picture) picture->Destroy();
        progress = landed;
    }};
    picture.SetLayer(parent->Layer());
    picture.Add<UIElement>().SetSize(pictureSize);
    InventoryDisplayHelper(inventory).SetSpriteForItem(picture.Add<UISprite>(), item);
    co_yield FlyInArc(&picture, from, to, Curve::EaseInOut(0, 0, 1, 1), duration, index);
}
