#include "inventory/rewards/AddToInventoryView.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/IUnlimitedItems.h"
#include "inventory/InventoryManager.h"
#include "inventory/bars/Arc.h"
#include "inventory/items/Amounts.h"
#include "platform/L.h"
#include "presentation/CommonCurves.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/UISetup.h"

namespace {

constexpr int maxPictures = 10;
constexpr float dimDuration = 0.4f, flightDuration = 0.5f;

bool IsTime(InventoryItem item) {
    const auto metaData = InventoryManager::Instance().GetMetaData(item);
    return metaData && metaData->quantityFormat == QuantityFormat::Seconds;
}

// How many pictures of an item fly. A time is a single thing, however long it is.
int CountPictures(const ItemAmount& item) { return std::clamp(item.Amount, 0, IsTime(item.ItemId) ? 1 : maxPictures); }

Routine Count(std::function<void(int)> show, int from, int to, float duration) {
    co_yield FiberAnimation::Animate(duration, [=](float t) {
        if (std::abs(to - from) > 1)
            show(static_cast<int>(std::nearbyint(FiberAnimation::LerpNoClamp<double>(from, to, std::min(t, 1.0f)))));
    });
    show(to);
}

}  // namespace

void AddToInventoryView::Describe(Description<AddToInventoryView>& type) {
    type.Extends<UIView>()
        .Field("flyingItemPrefab", &AddToInventoryView::flyingItemPrefab)
        .Field("flyCurve", &AddToInventoryView::flyCurve)
        .Field("itemHitCurve", &AddToInventoryView::itemHitCurve)
        .Field("dimmedBackground", &AddToInventoryView::dimmedBackground)
        .Field("defaultTarget", &AddToInventoryView::defaultTarget)
        .Field("slidingDuration", &AddToInventoryView::slidingDuration);
}

// ---- Life

void AddToInventoryView::Created() {
    UIView::Created();
    const auto panels = ManagerRepository::Find<RewardPanels>();
    for (const std::string& path : panels ? panels->templates : std::vector<std::string>()) {
        SceneObject* original = Resources::LoadTemplate(path);
        if (!original) continue;
        SceneObject& panel = SceneObject::Create(original->Name(), &Owner());
        panel.SetLocalPosition({0, 0, 20});
        panel.Add<UIElement>().SetSize(GetElementSize(*original));
        auto& instantiator = panel.Add<UIInstantiator>();
        instantiator.prefab = original;
        instantiator.CreateInstance();
        rewardTargets.push_back({&instantiator});
    }
}

void AddToInventoryView::ViewLoad(const ViewParameters&) {
    if (const Input* given = Parameter<Input>(0)) input = *given;
    dimmedBackground->Owner().SetActive(false);
}

void AddToInventoryView::ViewWillAppear() {
    heldInput.emplace();
    std::vector<ItemAmount> items;
    for (const Reward& reward : input.rewards) items.push_back(reward.item);
    bars = HeldBars(*this, items);
    HoldPanels(true);
    if (input.comesAlong) {
        input.comesAlong->SetParent(&Owner(), SceneObject::Keep::World);
        input.comesAlong->SetLayerOfTree(Owner().Layer());
    }
    underWay.clear();
    fiber->Start(Play(input.dimBackground));
}

// If the view is closed in the middle, the bars show the true amounts again.
void AddToInventoryView::ViewWillDisappear() {
    fiber->Terminate();
    bars = {};
    HoldPanels(false);
    heldInput.reset();
}

void AddToInventoryView::Destroyed() {
    fiber->Forget();
    heldInput.reset();
}

void AddToInventoryView::HoldPanels(bool areHeld) {
    const auto hold = [&](const InventoryRewardTarget& panel) {
        IRewardTarget* target = panel.Target();
        if (!target) return;
        panel.instantiator->Owner().SetActive(false);
        if (areHeld) {
            target->Initialize();
            target->DisableInventoryListeners();
        } else {
            target->ReEnableInventoryListeners();
        }
    };
    std::ranges::for_each(rewardTargets, hold);
    hold(defaultTarget);
}

// ---- The run

// Sorts the rewards by where they fly: to the bars, the panels, or the shelf. So each panel comes in only once.
std::vector<AddToInventoryView::Flight> AddToInventoryView::PlanFlights() {
    std::vector<Flight> flights;
    for (const Reward& reward : input.rewards) {
        Flight flight{.reward = reward, .shownItem = reward.item.ItemId};
        if (!bars.Find(reward.item.ItemId)) FindPanel(flight);
        flights.push_back(std::move(flight));
    }
    const auto place = [&](const Flight& flight) {
        return !flight.panel ? -1 : flight.panel == &defaultTarget ? INT_MAX : flight.panel - rewardTargets.data();
    };
    std::ranges::stable_sort(flights, {}, place);
    for (std::size_t i = 0; i < flights.size(); ++i) {
        Flight& flight = flights[i];
        flight.isFirstOfPanel = i == 0 || flights[i - 1].panel != flight.panel;
        flight.isLastOfPanel = i + 1 == flights.size() || flights[i + 1].panel != flight.panel;
        ShowAmountBefore(flight);
    }
    return flights;
}

// A booster that is unlimited for a while flies to the booster.
void AddToInventoryView::FindPanel(Flight& flight) {
    const InventoryItem plain = UnlimitedItemsProvider().GetCorrespondingNonUnlimitedItem(flight.shownItem);
    for (InventoryRewardTarget& panel : rewardTargets) {
        if (!panel.Target() || !panel.Target()->TryGetTransformTarget(plain)) continue;
        flight.panel = &panel;
        flight.shownItem = plain;
        return;
    }
    flight.panel = &defaultTarget;
}

// Shows the amount that the player had before all of these rewards, also when several of them land on one label.
void AddToInventoryView::ShowAmountBefore(const Flight& flight) {
    const InventoryItem shown = flight.shownItem;
    const auto first = std::ranges::find(input.rewards, shown, [](const Reward& reward) { return reward.item.ItemId; });
    const int amount = first == input.rewards.end() ? InventoryManager::Instance().GetAmount(shown) : first->before;
    if (const auto bar = bars.Find(shown)) return bar->show(amount);
    IRewardTarget* target = flight.panel->Target();
    UILabel* label = target ? target->TryGetAmountLabel(shown) : nullptr;
    if (!label) return;
    label->SetText(IsTime(shown)
                       ? InventoryDisplayHelper(InventoryManager::Instance()).GetFormattedQuantity(flight.reward.item)
                       : L::FormatNumber(amount));
}

// Two rewards fly one after the other. More of them would take too long that way, so each starts while others are still
// flying.
Routine AddToInventoryView::Play(bool dimBackground) {
    std::vector<Flight> flights = PlanFlights();
    if (dimBackground)
        co_yield Dim(0, 0.5f);
    else
        co_yield FiberHelper::Wait(0.1f);

    const bool isInTurn = flights.size() <= 2;
    const float pause = isInTurn ? 0 : std::min(0.6f, 1.6f / static_cast<float>(flights.size() - 1));
    std::vector<Routine> routines;
    for (Flight& flight : flights)
        routines.push_back(Fly(std::move(flight), pause * static_cast<float>(routines.size())));
    co_yield isInTurn ? FiberHelper::RunSerial(std::move(routines)) : FiberHelper::RunParallel(std::move(routines));

    if (dimBackground) co_yield Dim(0.5f, 0);
    Close(0);
}

Routine AddToInventoryView::Dim(float from, float to) {
    return FiberAnimation::Animate(dimDuration, [=, this](float t) {
        const float alpha = from + (to - from) * std::min(t, 1.0f);
        dimmedBackground->SetAlpha(alpha);
        dimmedBackground->Owner().SetActive(alpha > 0.0001f);
    });
}

Routine AddToInventoryView::Fly(Flight flight, float delay) {
    if (flight.panel && !flight.panel->Target()) co_return;  // nowhere to fly to
    co_yield FiberHelper::Wait(delay);
    // Two flights of the same item at once would overwrite each other's number.
    co_yield FiberHelper::WaitUntil(
        [this, item = flight.shownItem] { return !IsAnyUnderWay(&Flight::shownItem, item); });
    underWay.push_back(flight);
    co_yield flight.panel ? FlyToPanel(flight) : FlyToBar(flight);
    std::erase_if(underWay, [&](const Flight& other) { return other.shownItem == flight.shownItem; });
    if (!flight.panel || !flight.isLastOfPanel) co_return;

    co_yield FiberHelper::WaitUntil([this, panel = flight.panel] { return !IsAnyUnderWay(&Flight::panel, panel); });
    co_yield FiberHelper::Wait(0.2f);
    co_yield Slide(flight.panel, false);
}

Routine AddToInventoryView::FlyToBar(Flight flight) {
    const auto& [item, picture, before] = flight.reward;
    const auto bar = bars.Find(item.ItemId);
    co_yield bar->animator->WaitForAnimationToComplete();
    if (!picture) co_return;  // the view that it was in has gone
    picture->Owner().SetActive(false);
    const int after = AddAmounts(before, item.Amount);
    const bool isTime = IsTime(item.ItemId);  // it doesn't count up: it is there once it has landed
    bar->animator->GiveCoins(picture->Owner().Position(), CountPictures(item), flightDuration, item.ItemId,
                             [isTime, after, show = bar->show] {
                                 if (isTime) show(after);
                             });
    co_yield FiberHelper::Wait(0.3f);  // until the first one is nearly there
    co_yield Count(bar->show, isTime ? after : before, after, flightDuration);
}

Routine AddToInventoryView::FlyToPanel(Flight flight) {
    const auto& [item, picture, before] = flight.reward;
    IRewardTarget* target = flight.panel->Target();
    if (flight.isFirstOfPanel) {
        co_yield Slide(flight.panel, true);
        co_yield FiberHelper::Wait(0.2f);
    }
    if (!picture) co_return;  // its view has gone
    picture->Owner().SetActive(false);
    std::vector<Routine> routines{SendPictures(flight.reward, target->TryGetTransformTarget(flight.shownItem))};
    if (UILabel* label = target->TryGetAmountLabel(flight.shownItem)) {
        routines.push_back(Pop(label->Owner().Parent()));
        if (!IsTime(item.ItemId)) routines.push_back(CountDelayed(label, before, AddAmounts(before, item.Amount)));
    }
    co_yield FiberHelper::RunParallel(std::move(routines));
}

Routine AddToInventoryView::CountDelayed(Handle<UILabel> label, int from, int to) {
    co_yield FiberHelper::Wait(0.1f);
    co_yield Count([label](int amount) { label->SetText(L::FormatNumber(amount)); }, from, to, 0.4f);
}

Routine AddToInventoryView::Pop(Handle<SceneObject> place) {
    co_yield FiberHelper::Wait(0.1f);
    co_yield FiberAnimation::ScaleTransform(place, vec3(0), place->LocalScale(), itemHitCurve, 0.9f);
}

// Sends all pictures from the place where the reward was seen, even if its view closes meanwhile.
Routine AddToInventoryView::SendPictures(Reward reward, Handle<SceneObject> target) {
    const vec3 from = reward.picture->Owner().Position();
    const float height = reward.picture->Size().y * reward.picture->Owner().Scale().y;
    const int count = CountPictures(reward.item);
    std::vector<Routine> pictures;
    for (int i = 0; i < count; ++i) pictures.push_back(SendPicture(reward.item.ItemId, from, height, target, i, count));
    co_yield FiberHelper::RunParallel(std::move(pictures));
    UISetup::Get().itemPutIntoInventory.Play();
    EffectPool::Instance().SpawnEffect("CollectEffect", target->Position(), Owner().Layer());
}

Routine AddToInventoryView::SendPicture(InventoryItem item, vec3 from, float height, Handle<SceneObject> target,
                                        int index, int count) {
    co_yield FiberHelper::Wait(0.5f * flightDuration * static_cast<float>(index) / static_cast<float>(count));
    SceneObject& flying = SceneObject::Clone(flyingItemPrefab->Owner(), &Owner());
    co_yield OnExit{[flying = Handle<SceneObject>(&flying)] {
        if (flying) flying->Destroy();
    }};
    flying.SetActive(true);
    flying.SetLayerOfTree(Owner().Layer());
    auto& sprite = flying.Need<UISprite>();
    InventoryDisplayHelper(InventoryManager::Instance()).SetSpriteForItem(sprite, item);
    const vec3 front(0, 0, -10);
    co_yield FlyInArc(&flying, from + front, target->Position() + front, flyCurve, flightDuration, index,
                      height / sprite.Size().y);
}

// The height of the other panels that are already at the same edge.
float AddToInventoryView::HeightBelow(const InventoryRewardTarget& panel) const {
    float height = 0;
    const auto add = [&](const InventoryRewardTarget& other) {
        if (&other == &panel || other.screenLocation != panel.screenLocation || !other.Target()) return;
        const SceneObject& object = other.instantiator->Owner();
        if (object.IsActiveSelf()) height += GetElementSize(object).y;
    };
    std::ranges::for_each(rewardTargets, add);
    add(defaultTarget);
    return height;
}

Routine AddToInventoryView::Slide(const InventoryRewardTarget* panel, bool isIn) {
    SceneObject& object = panel->instantiator->Owner();
    object.SetActive(true);
    object.Need<UIElement>().DoLayout();  // it may show other things than last time
    const float height = GetElementSize(object).y, edge = Element().Size().y / 2,
                side = panel->screenLocation == InventoryRewardTarget::ScreenLocation::Top ? 1.0f : -1.0f;
    const vec3 out(0, side * (edge + height / 2), object.LocalPosition().z);
    const vec3 in = isIn ? vec3(0, side * (edge - height / 2 - HeightBelow(*panel)), out.z) : object.LocalPosition();
    co_yield FiberAnimation::MoveLocalTransform(&object, isIn ? out : in, isIn ? in : out,
                                                CommonCurves::Instance().easeInOut, slidingDuration);
    object.SetActive(isIn);
}

// ---- The shelf

void DefaultRewardTarget::Describe(Description<DefaultRewardTarget>& type) {
    type.Extends<Component>()
        .Field("placePrefab", &DefaultRewardTarget::placePrefab)
        .Field("places", &DefaultRewardTarget::places)
        .Field("rowHeight", &DefaultRewardTarget::rowHeight);
}

void DefaultRewardTarget::Initialize() {
    for (const auto& [item, place] : std::exchange(placeOfItem, {})) place->Owner().Destroy();
}

RewardItem& DefaultRewardTarget::PlaceOf(InventoryItem item) {
    for (const auto& [known, place] : placeOfItem) {
        if (known == item) return *place;
    }
    SceneObject& object = SceneObject::Clone(placePrefab->Owner(), &places->Owner());
    object.SetName(fmt::format("{:02}", placeOfItem.size()));
    object.SetLayerOfTree(Owner().Layer());
    object.SetActive(true);
    auto& place = object.Need<RewardItem>();
    place.Show({item, 0});
    placeOfItem.emplace_back(item, &place);
    const int count = static_cast<int>(placeOfItem.size()), rows = (count + 5) / 6;
    places->numColums = (count + rows - 1) / rows;
    if (UIElement* panel = Owner().Parent()->Get<UIElement>())
        panel->SetSize({panel->Size().x, rowHeight * static_cast<float>(rows)});
    places->Get<UIElement>()->MarkNeedsLayout();
    return place;
}
