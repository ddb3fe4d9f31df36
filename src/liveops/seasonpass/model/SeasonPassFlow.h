#pragma once

#include "liveops/seasonpass/SeasonPassActivation.h"
#include "liveops/seasonpass/model/SeasonPassScreens.h"

// What the player gets who asks for the season: the track, or a word that a newer game is needed for it.
class SeasonPassFlow final {
public:
    SeasonPassFlow(std::shared_ptr<SeasonPassActivation> activation, std::shared_ptr<SeasonPassScreens> screens)
        : activation(std::move(activation)), screens(std::move(screens)) {}
    Routine Run() const {
        return activation->SeasonPassRequiresClientUpdate() ? screens->ShowUpdateToPlay()
                                                            : screens->ShowMainView(nullptr, {});
    }

private:
    std::shared_ptr<SeasonPassActivation> activation;
    std::shared_ptr<SeasonPassScreens> screens;
};
