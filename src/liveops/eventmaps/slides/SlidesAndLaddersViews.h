// What is seen of slides and ladders: its wheel, its dots, and the ways between them.
#pragma once

#include <vector>

#include "inventory/EventRewardView.h"
#include "lobby/InfoView.h"
#include "map/EventMaps.h"
#include "map/MapAvatar.h"
#include "map/MapDot.h"
#include "runtime/SoundDefinition.h"
#include "runtime/Spline2.h"

struct WheelSlot;

// The ship's wheel. Where it stops was decided before it turns.
class SlidesAndLaddersWheel final : public Component {
public:
    static void Describe(Description<SlidesAndLaddersWheel>& type);

    Event<> Clicked;
    void SetReady(bool isReady);
    Routine TurnTo(int face);

protected:
    void Started() override;
    void Update() override;

private:
    void WheelClicked() { Clicked.Raise(); }

    Handle<SceneObject> disc, ready, unavailable;  // `ready` and `unavailable` are seen in these states only
    Handle<SceneObject> faceTemplate;
    Handle<UISprite> blur;
    Curve turning, blurring;  // over the whole spin, from 0 to 1
    SoundDefinition spinning, stopped;
    float angle = 0;  // of the disc, from 0 to 360
    bool isReady = false, isTurning = false;
};

// A number of steps, or an item.
class SlidesAndLaddersWheelFace final : public Component {
public:
    static void Describe(Description<SlidesAndLaddersWheelFace>& type);
    void Show(const WheelSlot& slot);

private:
    Handle<UILabel> steps;
    Handle<UISprite> item;
};

// Lies over the map, and is always as large as the map, because the wheel has its place below the island.
class SlidesAndLaddersMapButtonView final : public EventMapButtonsView {
public:
    static void Describe(auto& type) { type.template Extends<EventMapButtonsView>(); }
    vec2 CalculateViewSizeForScreen(vec2 screen) const override;
};

class SlidesAndLaddersLevelDot final : public MapDot {
public:
    static void Describe(Description<SlidesAndLaddersLevelDot>& type);
    void UpdateUI() override;

private:
    Handle<SceneObject> rewardRoot, normalLevel, slideLevel, ladderLevel, slideAndLadderLevel, completedLevel;
    Handle<SceneObject> current;  // marks the one to play
};

// A water slide or a rope ladder between two dots, and how it carries the player.
class SlidesAndLaddersWay final : public Component {
public:
    static void Describe(Description<SlidesAndLaddersWay>& type);

    void Lay(vec2 from, vec2 to);
    Routine Carry(Handle<MapAvatar> avatar);

private:
    bool isSlide = false;
    float speed = 150;  // units a second
    Handle<SceneObject> foot, splash;
    SoundDefinition sound, landing;
    Spline2 way;
};

// How to play.
class SlidesAndLaddersInfoView final : public InfoView {
public:
    static void Describe(auto& type) { type.template Extends<InfoView>(); }
};

// Lets an item from the wheel, which the player has already, fly to where he keeps it.
class SlidesAndLaddersWheelRewardView final : public EventRewardView {
public:
    static void Describe(auto& type) { type.template Extends<EventRewardView>(); }
};
