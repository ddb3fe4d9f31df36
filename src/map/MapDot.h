#pragma once

#include <memory>
#include <string>
#include <vector>

#include "map/MapDotBase.h"
#include "presentation/SmallAnimations.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

// A dot that shows a level of some map.
class MapDot : public MapDotBase {
public:
    static void Describe(auto& type) { type.template Extends<MapDotBase>(); }

    bool IsUnlocked() const override { return Level().IsValid() && Level().IsUnlocked(); }
    bool IsCompleted() const override { return Level().IsValid() && Level().IsCompleted(); }
    LevelProxy Level() const;

    // Fifteen colours in turn, so that neighbours differ.
    static void ApplyDotColourSequence(UISprite& sprite, int dotIndex);

protected:
    void Enabled() override { UpdateUI(); }
};

// A level of the main map: its number and stars, whether it is hard, still locked, or the next one to play.
class LevelDot : public MapDot {
public:
    static void Describe(Description<LevelDot>& type);
    void UpdateUI() override;

protected:
    void Enabled() override;

private:
    void ShowComebackReward();

    std::vector<Handle<UILabel>> nameLabels;
    std::vector<Handle<SceneObject>> stars, hardObjects, normalObjects;
    std::vector<Handle<UISprite>> randomColourBubbleSprites;
    Handle<SceneObject> enabledRoot, disabledRoot, wonRoot, nextRoot;  // the last two lie in the first
    std::vector<Handle<ColorPulsator>> comebackPulsators;
    Subscription comebackActivated;
};

// A gate: shown as a gift, or as a plate with the keys that the player has got, until he has passed it.
class GateDot final : public MapDot {
public:
    static void Describe(Description<GateDot>& type);
    void UpdateUI() override;

private:
    Handle<SceneObject> enabledRoot, disabledRoot;
    Handle<SceneObject> gift, keyPlate;  // the plate takes the place of the gift when there are keys
    std::vector<Handle<SceneObject>> keys;
};

// The chest at the end of an event's way. It opens in a view of its own.
class ChestDot final : public MapDot {
public:
    static void Describe(auto& type) { type.template Extends<MapDot>(); }
    void UpdateUI() override {}
};

// Marks the dot where the player stands: it grows and fades, again and again.
class FlashAtCurrentLevel final : public Component {
public:
    static void Describe(Description<FlashAtCurrentLevel>& type);

protected:
    void Enabled() override { anim.Start(Flash()); }
    void Disabled() override { anim.Terminate(); }
    void Update() override { anim.Step(); }

private:
    Routine Flash();
    float growth = 1, duration = 1;
    Fiber anim{*this};
};

// Shows a part of the map once the player has come as far as a dot: the bridge behind a gate.
class MapProgressionEnabler final : public Component {
public:
    static void Describe(Description<MapProgressionEnabler>& type);
    int EnableAtDotIndex() const { return enableAtDotIndex; }
    void SetEnableAtDotIndex(int index);

protected:
    void Enabled() override { SetEnableAtDotIndex(enableAtDotIndex); }

private:
    Handle<SceneObject> component, before;  // shown from that dot on, and before it
    int enableAtDotIndex = 0;
};
