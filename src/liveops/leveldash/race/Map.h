// The race on the main map: the faces of those who take part, and what comes up by itself.
#pragma once

#include <memory>
#include <vector>

#include "liveops/leveldash/race/Flows.h"
#include "map/MapContentController.h"
#include "map/MapFlow.h"
#include "platform/GameSessions.h"
#include "platform/MapPopupManager.h"

namespace LevelDash {

// Whoever is about to win a prize wears its cup.
class MapPlugin final : public IMapPlugin, public IMapRivals {
public:
    MapPlugin(std::shared_ptr<LevelDashManager> manager, std::shared_ptr<IMainProgression> progression);

    void ViewsCreated(MapContentController& content, MapFlow& flow) override;
    void ViewsDestroyed(MapContentController& content) override;
    std::vector<std::pair<CloudUser, int>> GetRivals() const override;

private:
    void HandOutTrophies();

    std::shared_ptr<LevelDashManager> manager;
    std::shared_ptr<IMainProgression> progression;
    MapContentController* map = nullptr;  // while the main map is there
    Subscription changed, avatarsChanged;
};

// "LevelDashStartPopup", "…StartSessionPopup", "…EndPopup" and "…PreviousEndPopup".
std::vector<std::shared_ptr<IMapPopup>> MakePopups(const std::shared_ptr<LevelDashManager>& manager,
                                                   const std::shared_ptr<Flows>& flows,
                                                   const std::shared_ptr<IGameSessionManager>& sessions);

}  // namespace LevelDash
