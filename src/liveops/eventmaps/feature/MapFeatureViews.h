#pragma once

#include <functional>
#include <string>
#include <vector>

#include "inventory/SagaRewardGrid.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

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
    Handle<UIInstantiator> dialog;
    Handle<SagaRewardGrid> rewardGrid;
    std::string reminderButton;  // the title of the button when the view is a reminder
    std::function<std::string()> timeLeft;
};
