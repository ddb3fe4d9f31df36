#pragma once

#include <memory>
#include <string>
#include <vector>

#include "inventory/SagaRewardGrid.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

class HeldBars;

// What a good place among others has brought: (rank, items). The player has them already; they fly to their counters.
class TrophyRewardView final : public UIView {
public:
    static void Describe(Description<TrophyRewardView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ViewWillDisappear() override;

private:
    void ClaimClicked();
    Routine Claim();

    std::string rankText;
    Handle<UILabel> descriptionLabel;
    Handle<UISprite> trophy;
    std::vector<std::string> trophies;  // from the first rank on; lower ones see what the template shows
    Handle<UIInstantiator> rewardGrid, claimButton;
    std::vector<ItemAmount> rewards;
    std::shared_ptr<HeldBars> bars;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
