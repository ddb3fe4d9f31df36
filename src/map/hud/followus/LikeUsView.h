#pragma once

#include "inventory/SagaRewardGrid.h"
#include "map/LikeUsManager.h"
#include "map/SideMapButtons.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

// Beside the map, as long as a page is left.
class LikeUsSideButton final : public SideMapButton {
public:
    static void Describe(Description<LikeUsSideButton>& type);
    bool VisibilityChecker(const std::any& data) override;
    AreaSide Side() const override { return AreaSide::Right; }

private:
    void LikeUsClicked();
};

// The next page, and what it brings.
class LikeUsView final : public UIView {
public:
    enum class ClosingType : int { Closed = 0, Liked = 1 };
    static void Describe(Description<LikeUsView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void LikeClicked();
    void DismissClicked() { Close(static_cast<int>(ClosingType::Closed)); }

    Handle<UILabel> message;
    Handle<UISprite> networkIcon;
    Handle<UIInstantiator> rewardGrid;  // the block RewardGrid
};
