#pragma once

#include <vector>

#include "base/Curve.h"
#include "levelplay/screen/LevelComponent.h"
#include "ui/UISprite.h"

// The bar that fills towards the three stars of a level. A star pops up when its points are reached, and stays.
class StarMeter : public LevelComponent {
public:
    static void Describe(Description<StarMeter>& type);

    Handle<UIElement> m_BarFill;  // grows from its left edge
    float m_BarFill1Star = 0.22f, m_BarFill2Stars = 0.59f, m_BarFill3Stars = 1;
    std::vector<Handle<UISprite>> m_StarSprites;
    Curve m_StarPopCurve;

protected:
    void LevelBegins() override;
    void Update() override;

private:
    float FillOf(int points, int& stars) const;
    void SetFill(float amount);

    int currentNumStars = 0;
    float shownFill = 0;
    Rect fullBar;
};
