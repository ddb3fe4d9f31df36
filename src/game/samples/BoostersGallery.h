#pragma once

#include "levelplay/screen/GameView.h"

// Every booster, used in a level one after the other: `./play --show Gallery/Boosters`. The level can be played
// meanwhile.
class BoostersGallery final : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>().Field("level", &BoostersGallery::level); }

protected:
    void ViewDidAppear() override { show->Start(Show()); }
    void Destroyed() override { show->Terminate(); }

private:
    Routine Show();
    Handle<GameView> Begin() const;

    int level = 0;  // its index on the main map
    std::shared_ptr<Fiber> show = std::make_shared<Fiber>();
};
