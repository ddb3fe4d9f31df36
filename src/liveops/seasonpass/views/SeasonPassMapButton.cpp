#include "liveops/seasonpass/views/SeasonPassViews.h"

namespace {

// season-views: fill these in.
class SeasonPassMapButtonTokensPlacement final : public ISeasonPassMapButtonTokensPlacement {
public:
    void UpdateLastKnownPoints() override {}
};

}  // namespace

std::shared_ptr<ISeasonPassMapButtonTokensPlacement> JoinSeasonPassMapButton(SeasonPassServices,
                                                                             std::shared_ptr<SeasonPassFlow>,
                                                                             ISideMapButtonControllerProviderRegistry&,
                                                                             ISideButtonsAreaLifecycleHandler&,
                                                                             IPlacementRunnableRegistry&) {
    return std::make_shared<SeasonPassMapButtonTokensPlacement>();
}
