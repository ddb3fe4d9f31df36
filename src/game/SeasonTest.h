// The season of the gallery, on the schedule of a test's peer.
#pragma once

#include "ads/Placements.h"
#include "game/OnlineTest.h"
#include "liveops/seasonpass/SeasonPassActivation.h"

inline void PlanSeason(const OnlineTest& test, const std::string& id) {
    const Json seasons = Json::Parse(*Files::Read("assets/Resources/Gallery/SeasonPass.json"));
    Json season = *seasons.AsList()->begin();
    season.Set("id", id);
    SetAt(season, "meta.seasonId", "v1." + id);
    Files::Write(test.folder / "peer/features.json", Json(Json::List{season}).Write());
}

// Somebody who has come far enough hears of it on the map.
inline void BeginSeason(QuietGame& game) {
    game.AskForEvents();
    const auto first = game.Get<IPlacementRunnableRegistry>()
                           ->GetRunnables(PlacementIdentifier::PreAnimateAvatar, PlacementBehavior::Unskippable)
                           .at(0);
    const auto fiber = std::make_shared<Fiber>();  // it may say thanks, and wait for the player
    fiber->Start(std::dynamic_pointer_cast<IPlacementRunnableNoBreak>(first)->Run(nullptr));
    EXPECT_TRUE(game.Await([&] { return game.Get<SeasonPassActivation>()->IsSeasonRunning(); }));
}
