#pragma once

#include <memory>
#include <optional>

#include "levelplay/flow/ICorePlayFlow.h"
#include "liveops/tournaments/star/Flows.h"
#include "map/MapFlow.h"
#include "map/SideMapButtons.h"

namespace StarTournament {

// Counts what main levels gain, and lets it fly to the button when the map is back.
class PlayFlowListener final {
public:
    PlayFlowListener(std::shared_ptr<StarTournamentFeatureHandler> handler, std::shared_ptr<StarSubmitter> submitter,
                     IPlayFlowEvents& playFlows, ISideButtonsAreaLifecycleHandler& buttons);
    Routine ScreenChanged(std::shared_ptr<ChangeInfo> change);

private:
    struct Gain {
        int levelIndex = 0, stars = 0;
        bool isHard = false;
    };
    void Counts(const LevelProxy& level, int score);
    static Routine AnimateGain(Gain gain, Handle<SceneObject> button, const MapContentController* map);

    std::shared_ptr<StarTournamentFeatureHandler> handler;
    std::shared_ptr<StarSubmitter> submitter;
    std::optional<Gain> gain;  // that the player hasn't seen fly
    Handle<SceneObject> button;
    Subscription playFlowCreated, buttonCreated;
};

// Lets the stars fly from the level's dot into a row in the middle, and from there into the button one after another.
// The player can't tap meanwhile.
Routine AnimateStars(int count, bool isHard, vec3 dot, vec3 middle, Handle<SceneObject> button);

}  // namespace StarTournament
