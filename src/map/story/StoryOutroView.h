#pragma once

#include <memory>

#include "engine/audio/AudioSource.h"
#include "map/MainMapFlow.h"
#include "runtime/Fiber.h"
#include "ui/UIView.h"

// Baron Puff flies off over the map, and the dots of the levels appear on his way. Then the map is the player's.
class StoryOutroView final : public UIView {
public:
    static void Describe(Description<StoryOutroView>& type);
    bool ShowBackfillQuad() const override { return false; }

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override { fiber.Start(ShowMap()); }
    void ViewDidDisappear() override;
    void Update() override { fiber.Step(); }

private:
    Routine ShowMap();
    Routine Fly();
    Routine Scroll();
    Routine RevealDots();
    Routine ShowButtons();
    Routine ShowPlayer();
    void HideMap();
    void GiveMapBack();
    MainMapFlow& Map() const { return *map.lock(); }

    Handle<SceneObject> baron, flightEnd, front;
    Handle<AudioSource> sound;
    std::weak_ptr<MainMapFlow> map;  // held weakly, because the flows own it and may end it before the scene
    Fiber fiber{*this};
};
