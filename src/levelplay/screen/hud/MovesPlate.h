#pragma once

#include "base/Curve.h"
#include "levelplay/screen/LevelComponent.h"
#include "ui/UISprite.h"

// The plate with the number of balls that are left. Below a quarter of them it changes its colour, and at last it
// throbs.
class MovesPlate final : public LevelComponent {
public:
    static void Describe(Description<MovesPlate>& type);

    Handle<UISprite> plate;
    Color fewColor = Color::white, lastColor = Color::white;
    Curve throb;  // of its scale, again and again

protected:
    void LevelBegins() override;
    void Update() override;

private:
    static constexpr int last = 2;
    void Show();

    int shown = 0, few = last;
    float time = 0;  // since it throbs
};
