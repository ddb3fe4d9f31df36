#pragma once

#include "cloud/sync/UserSettings.h"
#include "levelplay/boosters/BoosterLogic.h"
#include "levelplay/session/ExperienceSettings.h"

// The gift that a player buys, or gets for watching a video, before the first shot of a level. LevelVisuals lists what
// it can be.
namespace FreebieLogic {

Routine ResolveFreeGift(bool wasBought, Handle<GameView> screen, std::shared_ptr<IUserSettings> settings);
// The template of the gift that this player gets. `used` is how many he has had so far.
std::string Choose(LevelSession& session, int used);

}  // namespace FreebieLogic

class FreebieExtraMovesLogic final : public ExtraMovesLogic {
public:
    static constexpr int NUMBER_OF_EXTRA_MOVES_ADDED = 2;
    static void Describe(auto& type) { type.template Extends<ExtraMovesLogic>(); }

protected:
    int Amount() const override { return NUMBER_OF_EXTRA_MOVES_ADDED; }
};

// One of the level's cats is let loose, as if she had eaten enough.
class FreebieFeedCatInstantlyLogic final : public BoosterLogic {
public:
    static void Describe(auto& type) {
        type.template Extends<BoosterLogic>()
            .Field("title", &FreebieFeedCatInstantlyLogic::title)
            .Field("icon", &FreebieFeedCatInstantlyLogic::icon);
    }

protected:
    Routine Logic(std::shared_ptr<LevelSession> session) override;

private:
    Handle<UILabel> title;
    Handle<UISprite> icon;
};
