#include "liveops/seasonpass/views/SeasonPassViews.h"

// season-track: fill these in.
Routine SeasonPassViews::ShowMainView(IViewPresenter*, EnumeratorResult<bool>) { return {}; }

namespace {

class SeasonPassMainViewPlacementRunnable final : public IPlacementRunnableCanBreak {
public:
    std::string ID() const override { return "SeasonPassMainView"; }
    Routine Run(std::shared_ptr<IPlacementViewMediator>, EnumeratorResult<bool>) override { return {}; }
};

}  // namespace

std::shared_ptr<IPlacementRunnable> MakeSeasonPassMainViewRunnable(SeasonPassServices,
                                                                   std::shared_ptr<SeasonPassScreens>,
                                                                   IPlayFlowEvents&) {
    return std::make_shared<SeasonPassMainViewPlacementRunnable>();
}
