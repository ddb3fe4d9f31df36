#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "inventory/HeldBars.h"
#include "inventory/IRewardTarget.h"
#include "inventory/SagaRewardGrid.h"
#include "ui/HeldInput.h"
#include "ui/Instantiator.h"

// A panel of a reward target, which comes in from the edge of the screen while rewards fly to it.
struct InventoryRewardTarget {
    enum class ScreenLocation : int { Top = 0, Bottom = 1 };
    static void Describe(auto& type) {
        type.Field("instantiator", &InventoryRewardTarget::instantiator)
            .Field("screenLocation", &InventoryRewardTarget::screenLocation);
    }

    IRewardTarget* Target() const { return instantiator ? instantiator->GetInstance<IRewardTarget>() : nullptr; }

    Handle<UIInstantiator> instantiator;
    ScreenLocation screenLocation = ScreenLocation::Bottom;
};

// Lies above everything while the rewards of a grid fly to where the player keeps them: coins to their bar, other
// things to the panels that show them, the rest to a shelf. The inventory has them already. The view shows how much
// there was before, and counts up as they land. It is shown with an Input, and closes by itself.
class AddToInventoryView final : public UIView {
public:
    struct Reward {
        ItemAmount item;
        Handle<UIElement> picture;  // flies away, and is hidden then
        int before = 0;             // how many of them there were
    };
    struct Input {
        std::vector<Reward> rewards;
        Handle<SceneObject> comesAlong;  // what is taken out of its own view
        bool dimBackground = false;
    };
    static void Describe(Description<AddToInventoryView>& type);

protected:
    void Created() override;
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ViewWillDisappear() override;
    void Destroyed() override;

private:
    // A reward with the panel that it lands on; null when it flies to a bar.
    struct Flight {
        Reward reward;
        InventoryRewardTarget* panel = nullptr;
        InventoryItem shownItem;  // that of the panel
        bool isFirstOfPanel = false, isLastOfPanel = false;
    };

    std::vector<Flight> PlanFlights();
    void FindPanel(Flight& flight);
    void ShowAmountBefore(const Flight& flight);

    Routine Play(bool dimBackground);
    Routine Dim(float from, float to);
    Routine Fly(Flight flight, float delay);
    Routine FlyToBar(Flight flight);
    Routine FlyToPanel(Flight flight);
    Routine CountDelayed(Handle<UILabel> label, int from, int to);
    Routine Pop(Handle<SceneObject> place);
    Routine SendPictures(Reward reward, Handle<SceneObject> target);
    Routine SendPicture(InventoryItem item, vec3 from, float height, Handle<SceneObject> target, int index, int count);
    float HeightBelow(const InventoryRewardTarget& panel) const;
    Routine Slide(const InventoryRewardTarget* panel, bool isIn);
    void HoldPanels(bool areHeld);
    template <class Value>
    bool IsAnyUnderWay(Value Flight::* field, Value value) const {
        return std::ranges::find(underWay, value, field) != underWay.end();
    }

    Handle<UISprite> flyingItemPrefab, dimmedBackground;
    Curve flyCurve, itemHitCurve;
    InventoryRewardTarget defaultTarget;
    std::vector<InventoryRewardTarget> rewardTargets;
    float slidingDuration = 0.1f;

    Input input;
    HeldBars bars;
    std::vector<Flight> underWay;
    std::optional<HeldInput> heldInput;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

// The shelf for what has no place of its own on the screen: a place for each item, with how many there are.
class DefaultRewardTarget final : public Component, public IRewardTarget {
public:
    static void Describe(Description<DefaultRewardTarget>& type);

    void Initialize() override;
    SceneObject* TryGetTransformTarget(InventoryItem item) override { return &PlaceOf(item).icon->Owner(); }
    UILabel* TryGetAmountLabel(InventoryItem item) override { return PlaceOf(item).label.Get(); }
    void DisableInventoryListeners() override {}
    void ReEnableInventoryListeners() override {}

private:
    RewardItem& PlaceOf(InventoryItem item);

    Handle<RewardItem> placePrefab;
    Handle<UIGridLayout> places;
    float rowHeight = 0;
    std::vector<std::pair<InventoryItem, Handle<RewardItem>>> placeOfItem;
};
