#include "inventory/CoinsAnimator.h"

#include "inventory/InventoryManager.h"
#include "inventory/bars/Arc.h"
#include "runtime/FiberHelper.h"
#include "ui/UISprite.h"

void CoinsAnimator::Describe(Description<CoinsAnimator>& type) {
    type.Extends<Component>()
        .Field("coinPrefab", &CoinsAnimator::coinPrefab)
        .Field("destination", &CoinsAnimator::destination)
        .Field("giveCoinsCurve", &CoinsAnimator::giveCoinsCurve)
        .Field("useCoinsCurve", &CoinsAnimator::useCoinsCurve);
}

void CoinsAnimator::GiveCoins(vec3 from, int visibleCoins, float duration, InventoryItem shownItem,
                              Callback allLanded) {
    if (!destination) return;
    const vec3 to(vec2(destination->Position()), Owner().Position().z);
    fiber.Start(FlyAll(
        {from, to, giveCoinsCurve, visibleCoins, duration, shownItem}, [this] { coinLanded.Raise(); },
        std::move(allLanded)));
}

void CoinsAnimator::UseCoins(vec3 to, int visibleCoins, float duration) {
    if (!destination) return;
    fiber.Start(FlyAll({destination->Position(), to, useCoinsCurve, visibleCoins, duration, {}}, {}, {}));
}

Routine CoinsAnimator::WaitForAnimationToComplete() {
    while (IsAnimating()) co_yield NextFrame{};
}

Routine CoinsAnimator::FlyAll(Flight flight, Callback landed, Callback allLanded) {
    std::vector<Routine> coins;
    for (int i = 0; i < flight.coins; ++i) coins.push_back(FlyOne(flight, i, landed));
    co_yield FiberHelper::RunParallel(std::move(coins));
    if (allLanded) allLanded();
}

Routine CoinsAnimator::FlyOne(Flight flight, int index, Callback landed) {
    co_yield Wait{0.5f * flight.duration / static_cast<float>(flight.coins) * static_cast<float>(index)};
    SceneObject& coin = SceneObject::Clone(*coinPrefab, &Owner());
    co_yield OnExit{[coin = Handle<SceneObject>(&coin)] {
        if (coin) coin->Destroy();
    }};
    coin.SetActive(true);
    coin.SetLayerOfTree(Owner().Layer());
    UISprite* sprite = coin.GetInTree<UISprite>();
    if (!flight.shownItem.IsAbsent() && sprite && InventoryManager::Exists())
        InventoryDisplayHelper(InventoryManager::Instance()).SetSpriteForItem(*sprite, flight.shownItem);
    co_yield FlyInArc(&coin, flight.from, flight.to, flight.curve, flight.duration, index);
    if (landed) landed();
}
