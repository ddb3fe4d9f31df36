#pragma once

#include <functional>
#include <string>
#include <vector>

#include "inventory/SagaRewardGrid.h"
#include "map/SideMapButtons.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

class MapFeature;
struct UIEvent;

// What can be won in an event, and for how long: when it starts, when it reminds of itself, and from its chest. Closes
// with 1 when the player wants to go to its map.
class MapFeatureStartView final : public UIView {
public:
    struct Input {
        std::vector<ItemAmount> rewards;
        std::function<std::string()> timeLeft;
        bool isReminder;
    };
    static void Describe(Description<MapFeatureStartView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Update() override;

private:
    void ContinueClicked(UIEvent&) { Close(1); }

    Handle<UIInstantiator> dialog;
    Handle<SagaRewardGrid> rewardGrid;
    std::string reminderButton;  // in place of the title of the first time
    std::function<std::string()> timeLeft;
};

// Beside the main map, while the event is shown. Its template names the type.
class MapFeatureSideButton final : public SideMapButton {
public:
    static void Describe(Description<MapFeatureSideButton>& type);
    bool VisibilityChecker(const std::any& data) override;

protected:
    void UpdateOncePerSecond() override;

private:
    std::shared_ptr<MapFeature> Feature() const;  // null when nobody runs it
    void ButtonClicked(UIEvent&);

    std::string feature;
    Handle<UILabel> timerLabel;
};
