#pragma once

#include "liveops/seasonpass/model/SeasonPassModel.h"
#include "liveops/seasonpass/model/SeasonPassScreens.h"

// The track, or first the intro to it, whichever way the player comes. Where a newer game is needed for the season, he
// is told so.
class SeasonPassFlow final : public std::enable_shared_from_this<SeasonPassFlow> {
public:
    SeasonPassFlow(SeasonPassModel model, std::shared_ptr<SeasonPassScreens> screens)
        : model(std::move(model)), screens(std::move(screens)) {}
    Event<> Shown;

    Routine Run(IViewPresenter* views = nullptr, EnumeratorResult<bool> didBuy = {});

private:
    SeasonPassModel model;
    std::shared_ptr<SeasonPassScreens> screens;
};
